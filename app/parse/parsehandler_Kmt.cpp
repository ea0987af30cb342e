// The older generation of the live client, in which school accounts can sign in by the record on the device.
#include "app/parse/generations.h"
#include "app/parse/parts.h"
#include "app/parse/review_lines.h"

namespace app {
namespace {

using News = ReviewNews;

const ReviewLine reviewLines[] = {
    {News::sync, News::notUnpacked, "unzipListener: Failed to unzip."},
    {News::reviewers, News::notEditor,
     "ReviewModequerySyncByEditor: This function can only be called for a user with editor role"},
    {News::assignment, News::notEditor,
     "ReviewModequeryNewUploadedBooksByEditor: This function can only be called for a user with editor role"},
};
void note(const News& news) {
  logReview(reviewLines, news);
  showSyncMessages(news);
}

// Screens of this client check roles, verdicts and comments themselves.
void tell(const News& news) {
  note(news);
  const bool isRefused = news.step == News::notEditor || news.step == News::notReviewer ||
                         news.step == News::noVerdict || news.step == News::wrongVerdict ||
                         (news.operation == News::verdict && news.step == News::input);
  if (!isRefused || news.operation == News::sync) endReviewDialog(news);
}

Json firstAppGlobal() {
  Json record = liveGeneration.newAppGlobal();
  if (deviceName != "Win32") record["booksPollFreqLastQueryTime"] = unixTime();
  record.update({{"lifeTimeDuration", 0}, {"appLaunchCounter", 0}, {"lifeTimeImpressions", 0}});
  return record;
}

}  // namespace

const ClientGeneration kmtGeneration{
    .newSession = {{"userObjectId", ""},
                   {"reviewrole", ""},
                   {"username", ""},
                   {"password", ""},
                   {"fullname", ""},
                   {"email", ""},
                   {"schoolObjectId", ""},
                   {"suffix", ""},
                   {"folder", ""},
                   {"folderurl", ""},
                   {"userrole", ""},
                   {"isLoggedIn", false},
                   {"isGlobalUser", true}},
    .newAppGlobal = firstAppGlobal,
    .globalsKeys = {{"usermsgPollFreq", "userMsgPollFreq"},
                    {"bookdbPollFreq", "bookmsgPollFreq"},
                    {"adDelayFreq", "admobAdPollFreq"}},
    .activateOnLoad = false,
    .roleFromServer = false,
    .ageRequired = true,
    .stampPassedRecord = true,
    .schoolSignUpToast = false,
    .storedSchoolSignIn = ClientGeneration::afterSignOut,
    .reportsRefusedCalls = false,
    .reviewListener = {tell, note},
    .logs = ClientGeneration::shortPaths,
};

CloudClient& parsehandler_Kmt() {
  static CloudClient client(kmtGeneration);
  return client;
}

}  // namespace app
