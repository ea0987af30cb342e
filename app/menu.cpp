#include "app/menu.h"

#include <algorithm>

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/Reader/parsehandler.h"
#include "app/classrooms.h"
#include "app/controls/colorPick.h"
#include "app/controls/overlay.h"
#include "app/course/earlier_work.h"
#include "app/creator/parsehandler.h"
#include "app/databases.h"
#include "app/editor/leaving.h"
#include "app/features.h"
#include "app/look.h"
#include "app/main.h"
#include "app/parentalGate.h"
#include "app/parse/parsehandler.h"
#include "app/registration_handler.h"
#include "app/session.h"
#include "app/toast.h"
#include "app/upgrade.h"
#include "app/usage.h"
#include "app/user.h"

namespace app::menu {
namespace {

Object background, createButton, readButton, reviewerButton, loadingPicture, logo, schoolLogo;
Group accountCorner, featureCorner;
Text criticalError;

// Whether a screen uses the signed-in user's folders. If so, it is closed when another user signs in.
bool showsUserFiles(const std::string& screen) {
  constexpr std::string_view screens[]{"topic", "launch_activity", "Quiz.", "creator.",
                                       "reviewerModeHandler"};
  return std::ranges::any_of(screens, [&](auto begin) { return screen.starts_with(begin); });
}

// ---- Polling the service when the title page opens ----

void pollMessageToUser() {
  if (isOffline || user().name().empty() || textAt(gAppGlobalData, "userMsgPollFreqLastQueryTime").empty())
    return;
  const bool isOtherUser = textAt(gAppGlobalData, "userMsgPolledFor") != user().name();
  if (!isOtherUser && !isDue("userMsgPollFreq", "userMsgPollFreqLastQueryTime")) return;
  const auto last =
      static_cast<std::int64_t>(numberAt(gAppGlobalData, "userMsgPollFreqLastQueryTime").value_or(0));
  // The queried period begins six hours before the previous query. So no message is missed if this device's
  // clock was up to six hours fast.
  constexpr std::int64_t overlap = 6 * 3600;
  // Messages of any age are fetched if the previous query was for another user, or if its time is in the
  // future, because the clock was wrong.
  const std::int64_t since = isOtherUser || last > unixTime() ? 0 : last - overlap;
  parseHandlerPBF->getMsg2UserSinceLast(usersessiondata, "updatedAt",
                                        formatTime("%Y-%m-%dT%H:%M:%S.0000", since));
}

void pollGlobalSettings() {
  bool always = textAt(gAppGlobalData, "globalsAndBgAdPollFreq").empty();
  if (!always && !isDue("globalsAndBgAdPollFreq", "globalsAndBgAdPollFreqLastQueryTime")) return;
  std::string store = deviceName == "Android" ? "PlayStore" : deviceName == "Apple" ? "iOS" : deviceName;
  parseHandlerPBF->queryGlobals("com.tallowin.MintChildrenBook", store);
}

// ---- The account corner ----

void showAccount(const std::string& name) {
  constexpr double fromTop = 25, nameWidth = 160;
  Object icon = picture("assets/registration/user_icon.png").into(accountCorner);
  icon.at(canvasWidth - nameWidth - 15 - icon.width() / 2, fromTop);
  Text label = text(name, {.size = 16, .width = nameWidth, .colour = look::ink, .bold = true});
  label.anchor(left).at(canvasWidth - nameWidth - 5, fromTop).into(accountCorner);

  Object newMessageIcon;
  bool getsMessages = user().hasIndividualAccount() || !user().isStudent();
  if (!isOffline && getsMessages && parseHandlerPBF->getUserCommentsParams("status") == "false")
    newMessageIcon =
        picture("creator/notify.png").scale(-0.7, 0.7).at(icon.bounds().left, 20).into(accountCorner);
  for (Object part : {icon, Object(label)})
    part.onRelease([=] {
      registration_handler::showUserInfoPage();  // which shows the messages
      newMessageIcon.remove();
    });
}

void buildAccountCorner() {
  accountCorner.remove();
  accountCorner = group();
  if (!user().isSignedIn() || (!isOffline && user().name() == "offline")) {
    Object signIn = picture("assets/registration/signin.png").into(accountCorner);
    signIn.at(canvasWidth - 5 - signIn.width() / 2, 5 + signIn.height() / 2);
    signIn.onRelease([] { creatorGate.initialize("MainRegistration"); });
  } else {
    showAccount(withoutPrefix(user().name()));
  }
}

// ---- The big buttons ----

bool mayReview() {
  return isFeatureEnabled("reviews") && user().isSignedIn() && !user().reviewRole().empty();
}

void showButtons(bool show) {
  loadingPicture.visible(!show);
  createButton.visible(show);
  readButton.visible(show);
  reviewerButton.visible(show && mayReview());
}

void openLibrary() {
  course::output = wholeLibrary;
  goTo("Reader.ReaderMain");
}

void openReviews() {
  isCallingReviewModeFromMenu = true;
  goTo("reviewerModeHandler");
}

void setAction(Object button, const std::function<void()>& open, Account account) {
  button.onTouch([=](const Touch& touch) {
    if (touch.began()) {
      touch.capture();
      if (!isOffline && user().isSignedIn() && user().name() != "offline") showButtons(false);
    } else if (touch.ended() && touch.isCaptured()) {
      touch.release();
      if (touch.phase == Phase::ended) openIfAllowed(open, account);
      if (currentScreen() == "menu") showButtons(true);  // no other screen has opened
    }
  });
}

// The small buttons for features that can be disabled. `name`: see `isFeatureEnabled`.
struct FeatureButton {
  const char *name, *picture, *screen;
  Account account;
};
constexpr FeatureButton featureButtons[]{
    {"classrooms", "assets/door_classrooms.png", "classrooms", Account::required},
    {"learn", "assets/door_learn.png", "creator_option", Account::optional}};

void drawFeatureButtons() {
  featureCorner = group();
  double y = 36;
  for (auto& button : featureButtons) {
    if (!isFeatureEnabled(button.name)) continue;
    ignoreAccidentalTaps(picture(button.picture)).at(75, y).into(featureCorner).onRelease([=] {
      openIfAllowed([=] { goTo(button.screen); }, button.account);
    });
    y += 68;
  }
}

void drawTitlePage() {
  background = picture("assets/title_page.png").at(centreX, centreY);
  if (!background.loaded()) toast->show(filesMissing);
  createButton = picture("assets/create.png").at(centreX + 230, centreY + 50);
  readButton = picture("assets/read.png").at(centreX - 250, centreY + 50);
  reviewerButton = picture("assets/reviewer_btn.png").at(centreX, centreY + 230).hide();
  loadingPicture = picture("assets/loading.png").at(centreX, centreY + 250).hide();

  setAction(createButton, openCreator, Account::required);
  setAction(readButton, openLibrary, deviceName == "Win32" ? Account::required : Account::optional);
  setAction(reviewerButton, openReviews, Account::required);
  drawFeatureButtons();

  logo = picture("Reader/assets/logo.png").at(centreX, centreY - 40).scale(4);
  move(logo, {.x = 120, .y = canvasHeight - 90, .xScale = 0.5, .yScale = 0.5}, 600ms);
}

void showCriticalError() {
  criticalError = text("Critical Error - should not happen. Something got completely wrong here....",
                       {.size = 24, .colour = look::ink})
                      .at(500, 300);
}

}  // namespace

void load() {
  parseHandlerCreator = &creatorClient();
  parseHandler = &libraryClient();
  startUsage();
  booksCounter = 1;
  counters = {1, 1, 1};
}

void create() {
  // Close everything that is still open over the previous screen. It may belong to another child than the one
  // who is signed in now.
  closeOverlays();
  closeColourPicker();
  PlotGenerator::close();

  // A file with the name "Assets" would keep the app from creating the folder "Assets".
  if (fileExists(documents / "Assets")) removeFile(documents / "Assets");
  parseHandlerCreator->unpackBuiltInAssets();
  PBFGlobalDb = {};
  studentsOfSchool.reset();

  if (!loadRecords()) return showCriticalError();
  const Json stored = gAppGlobalData;
  for (auto counter : {"lifeTimeDuration", "appLaunchCounter", "lifeTimeImpressions"})
    if (!gAppGlobalData.contains(counter)) gAppGlobalData[counter] = 0;
  if (gAppGlobalData != stored) parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
  if (user().isSignedIn()) {
    openUserDatabase();
    pollMessageToUser();
  }
  ClassRoomsOffset = 1;
  pollGlobalSettings();
  if (!isOffline) parseHandlerCreator->rescheduleDownloads();
  doUpgrade = false;

  drawTitlePage();
  if (!isOffline) refreshSession();
  schoolLogo = showSchoolLogo();
  loadingPicture.toFront();
  assetDownloadProgTextBg.toFront();
  assetDownloadProgText.toFront();
  checkVersion();
}

void exit() {
  for (auto part : {background, createButton, readButton, reviewerButton, loadingPicture, logo, schoolLogo,
                    Object(accountCorner), Object(featureCorner), Object(criticalError)})
    part.remove();
}

void refreshSession() {
  // If another user has signed in, the open book is closed below, so its changes are saved first.
  editor::autosaveOpenBook();
  const std::string before = user().name();
  reloadSession();
  if (background.exists()) {
    buildAccountCorner();
    reviewerButton.visible(mayReview());
  }
  classrooms::userChanged();
  if (user().name() != before && showsUserFiles(currentScreen()))
    return goTo("menu");  // which calls this function again
  course::moveEarlierWork();
}

}  // namespace app::menu
