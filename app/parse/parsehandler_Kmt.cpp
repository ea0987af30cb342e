// An older version of the cloud client, which no screen uses (generations.h). With it, school accounts can
// sign in without the services, if the device has stored a record of their last session.
#include "app/parse/generations.h"
#include "app/parse/parts.h"
#include "app/parse/review_lines.h"

namespace app {
namespace {

using Operation = ReviewOperation;
using Result = ReviewResult;
using Progress = ReviewProgress;

const ReviewLine reviewLines[] = {
    {Operation::sync, Progress::notUnpacked, "unzipListener: Failed to unzip."},
    {Operation::reviewers, Result::notEditor,
     "ReviewModequerySyncByEditor: This function can only be called for a user with editor role"},
    {Operation::assignment, Result::notEditor,
     "ReviewModequeryNewUploadedBooksByEditor: This function can only be called for a user with editor role"},
};
void note(const Progress& progress) {
  logReview(reviewLines, progress);
  showSyncMessages(progress);
}

// Refused operations don't end the busy dialog, except for a sync. A screen that used this client would have
// to check the user's role, the verdict and the comments itself.
void end(const Result& result) {
  logReview(reviewLines, result);
  const bool isRefused = result.code == Result::notEditor || result.code == Result::notReviewer ||
                         result.code == Result::noVerdict || result.code == Result::wrongVerdict ||
                         (result.operation == Operation::verdict && result.code == Result::invalidInput);
  if (!isRefused || result.operation == Operation::sync) endReviewDialog(result);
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
    .updatesPassedRecord = true,
    .schoolSignUpToast = false,
    .storedSchoolSignIn = ClientGeneration::afterSignOut,
    .reportsRefusedCalls = false,
    .reviewListener = {end, note},
    .logs = ClientGeneration::shortPaths,
};

CloudClient& parsehandler_Kmt() {
  static CloudClient client(kmtGeneration);
  return client;
}

}  // namespace app
