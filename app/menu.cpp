#include "app/menu.h"

#include <algorithm>

#include "app/Reader/parsehandler.h"
#include "app/classrooms.h"
#include "app/controls/overlay.h"
#include "app/course/grading.h"
#include "app/creator/parsehandler.h"
#include "app/databases.h"
#include "app/doors.h"
#include "app/editor/leaving.h"
#include "app/list_handler.h"
#include "app/look.h"
#include "app/main.h"
#include "app/parentalGate.h"
#include "app/parse/parsehandler.h"
#include "app/registration_handler.h"
#include "app/toast.h"
#include "app/usage.h"
#include "app/user.h"

namespace app::menu {
namespace {

Object background, createButton, readButton, reviewerButton, loadingPicture, logo, schoolLogo;
Group accountCorner, doors;
Text criticalError;

// Whoever signs in there after somebody else would go on in that user's folders.
bool showsOwnFiles(const std::string& screen) {
  constexpr std::string_view screens[]{"topic", "launch_activity", "Quiz.", "creator.",
                                       "reviewerModeHandler"};
  return std::ranges::any_of(screens, [&](auto begin) { return screen.starts_with(begin); });
}

// ---- What is asked of the service when the title page opens ----

void pollMessageToUser() {
  if (isOffline || user().name().empty() || textAt(gAppGlobalData, "userMsgPollFreqLastQueryTime").empty())
    return;
  const bool isOther = textAt(gAppGlobalData, "userMsgPolledFor") != user().name();
  if (!isOther && !isDue("userMsgPollFreq", "userMsgPollFreqLastQueryTime")) return;
  auto last = static_cast<std::int64_t>(numberAt(gAppGlobalData, "userMsgPollFreqLastQueryTime").value_or(0));
  constexpr std::int64_t lookBack = 6 * 3600;
  if (isOther || last > clockTime())
    last = lookBack;  // nobody has asked for this user, or the clock was wrong
  parseHandlerPBF->getMsg2UserSinceLast(usersessiondata, "updatedAt",
                                        timeText("%Y-%m-%dT%H:%M:%S.0000", last - lookBack));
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
  Text shown = text(name, {.size = 16, .width = nameWidth, .colour = look::ink, .bold = true});
  shown.anchor(left).at(canvasWidth - nameWidth - 5, fromTop).into(accountCorner);

  Object news;
  bool getsMessages = user().isAtHome() || !user().isStudent();
  if (!isOffline && getsMessages && parseHandlerPBF->getUserCommentsParams("status") == "false")
    news = picture("creator/notify.png").scale(-0.7, 0.7).at(icon.bounds().left, 20).into(accountCorner);
  for (Object part : {icon, Object(shown)})
    part.onRelease([=] {
      registration_handler::showUserInfoPage();  // where they are read
      news.remove();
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

bool mayReview() { return hasDoor("reviews") && user().isSignedIn() && !user().reviews().empty(); }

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

void opens(Object button, const std::function<void()>& open, bool needsAccount) {
  button.onTouch([=](const Touch& touch) {
    if (touch.began()) {
      touch.hold();
      if (!isOffline && user().isSignedIn() && user().name() != "offline") showButtons(false);
    } else if (touch.ended() && touch.held()) {
      touch.release();
      if (touch.phase == Phase::ended) whenAllowed(open, needsAccount);
      if (currentScreen() == "menu") showButtons(true);  // nothing has opened
    }
  });
}

struct Door {
  const char *name, *picture, *screen;
  bool needsAccount;
};
constexpr Door smallDoors[]{{"classrooms", "assets/door_classrooms.png", "classrooms", true},
                            {"learn", "assets/door_learn.png", "creator_option", false}};

void drawDoors() {
  doors = group();
  double y = 36;
  for (auto& door : smallDoors) {
    if (!hasDoor(door.name)) continue;
    mustBeMeant(picture(door.picture)).at(75, y).into(doors).onRelease([=] {
      whenAllowed([=] { goTo(door.screen); }, door.needsAccount);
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

  opens(createButton, openCreator, true);
  opens(readButton, openLibrary, deviceName == "Win32");
  opens(reviewerButton, openReviews, true);
  drawDoors();

  logo = picture("Reader/assets/logo.png").at(centreX, centreY - 40).scale(4);
  move(logo, {.x = 120, .y = canvasHeight - 90, .xScale = 0.5, .yScale = 0.5}, 600ms);
}

// ---- The version check, and the move from the older reader ----

const Path versionFile = caches / "version.txt";

void writeVersion() {
  if (!writeFile(versionFile, std::to_string(readerVersion))) print("The version could not be noted");
}

// False: the disk didn't let it, and the next start tries again.
bool moveOldBooks() {
  const Path oldLibrary = caches / "QZ_VYP_JubraReading_local_db.db";
  if (fileExists(oldLibrary)) {
    Database old = openDatabase(oldLibrary);
    Rows books = old.rows("SELECT ID, title, objectId, category, language, rating, status FROM Books");
    old.close();
    if (books.failed) return true;  // nothing is deleted that could not be read
    bool moved = StorymintGlobalDb.runAll([&] {
      for (auto& book : books) {
        auto known =
            StorymintGlobalDb.rows("SELECT ID FROM ReadBooksStatus WHERE objectId = ?", {book["objectId"]});
        if (!known.empty()) continue;
        // Without a number, or when another book has it by now, the book gets a new ID.
        auto taken = StorymintGlobalDb.rows("SELECT ID FROM ReadBooksStatus WHERE ID = ?", {book["ID"]});
        StorymintGlobalDb.run(
            "INSERT INTO ReadBooksStatus (rating, language, category, status, ID, title, objectId) "
            "VALUES (?, ?, ?, ?, ?, ?, ?)",
            {book["rating"], book["language"], book["category"], book["status"],
             textNumber(book["ID"]) && taken.empty() ? Value(book["ID"]) : Value(std::nullopt), book["title"],
             book["objectId"]});
      }
      return true;
    });
    if (!moved) return false;
  }
  // The next start goes on only while the old version and "userdata" are there.
  for (auto name : {"QZ_VYP_JubraReading_local_db.db", "QZ_VYP_JubraReading_Global_db.db", "status.txt",
                    "customAd.txt", "queryData.json", "userdata"})
    if (fileExists(caches / name) && !removeFile(caches / name)) return false;
  return true;
}

std::optional<double> storedVersion() {
  auto text = fileExists(versionFile) ? readFile(versionFile) : std::nullopt;
  if (!text) return std::nullopt;
  while (text->ends_with('\n') || text->ends_with('\r')) text->pop_back();
  return textNumber(text->substr(text->rfind('\n') + 1));
}

void checkVersion() {
  constexpr int lastOldVersion = 9;
  auto stored = storedVersion();
  if (!stored) return writeVersion();
  if (*stored > lastOldVersion) return;
  if (fileExists(caches / "userdata")) {
    Json old = parseHandler->init();
    if (isTrue(old, "isLoggedIn"))  // onUpgradeCallback goes on from there
      return registration_handler::showChangePasswordPageForUpgrade(textAt(old, "username"));
    if (!moveOldBooks()) return;
  }
  writeVersion();
}

}  // namespace

void load() {
  parseHandlerCreator = &creatorClient();
  parseHandler = &libraryClient();
  startUsage();
  booksCounter = 1;
  counters = {1, 1, 1};
}

bool loadRecords() {
  criticalError.remove();
  auto record = parseHandlerPBF->loadAppGlobalData();
  if (!record) {
    criticalError =
        text("Critical Error - should not happen. Something got completely wrong here....", {.size = 24})
            .at(500, 300);
    toast->show(makeRoom(startAgain), 6000ms);
    return false;
  }
  gAppGlobalData = *record;
  usersessiondata = parseHandlerPBF->init(textAt(gAppGlobalData, "lastloggedinuser"));
  return true;
}

void create() {
  if (fileExists(documents / "Assets")) removeFile(documents / "Assets");  // it would be in the way
  parseHandlerCreator->unpackBuiltInAssets();
  PBFGlobalDb = {};
  studentsOfSchool.reset();

  if (!loadRecords()) return;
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
                    Object(accountCorner), Object(doors), Object(criticalError)})
    part.remove();
}

void refreshSession() {
  editor::keepOpenBook();  // somebody else may have signed in over it
  const std::string before = user().name();
  PBFGlobalDb = {};
  userName = "";
  studentsOfSchool.reset();
  gAppGlobalData = parseHandlerPBF->loadAppGlobalData().value_or(gAppGlobalData);
  usersessiondata = parseHandlerPBF->init(textAt(gAppGlobalData, "lastloggedinuser"));

  if (user().isSignedIn()) openUserDatabase();
  if (user().isSignedIn() && user().isTeacher()) {
    userTable(StudentsOfSchoolTableName);
    Json students = Json::array();
    for (auto& row :
         PBFGlobalDb.rows("SELECT username, fullname, objectId FROM " + StudentsOfSchoolTableName))
      students.push_back(
          {{"username", row["username"]}, {"fullname", row["fullname"]}, {"objectId", row["objectId"]}});
    if (students.empty())
      parseHandlerPBF->getStudentssOfASchool(usersessiondata);
    else
      studentsOfSchool = students;
  }
  if (background.exists()) {
    buildAccountCorner();
    reviewerButton.visible(mayReview());
  }
  classrooms::changeUser();
  if (user().name() != before && showsOwnFiles(currentScreen())) goTo("menu");
}

void updateStudentsOfSchool(const Json& students) {
  studentsOfSchool = students;
  if (!PBFGlobalDb) return;  // the user has signed out in the meantime
  userTable(StudentsOfSchoolTableName);
  PBFGlobalDb.runAll([&] {  // one by one, a large school would take a minute
    for (auto& student : students) {
      std::string objectId = textAt(student, "objectId");
      if (isEntryExists(objectId, StudentsOfSchoolTableName, "global")) continue;
      PBFGlobalDb.run(
          "INSERT INTO " + StudentsOfSchoolTableName + " (username, fullname, objectId) VALUES (?, ?, ?)",
          {textAt(student, "username"), textAt(student, "fullname"), objectId});
    }
    return true;
  });
  list_handler::pupilsArrived();
}

std::optional<Json> getGlobalCoursesListFromDb() {
  if (!PBFGlobalDb) return std::nullopt;
  userTable("GlobalUserCourses");
  Json courses = Json::array();
  for (auto& row :
       PBFGlobalDb.rows("SELECT classcode, description, fullname, objectId FROM GlobalUserCourses"))
    courses.push_back({{"classcode", row["classcode"]},
                       {"description", row["description"]},
                       {"fullname", row["fullname"]},
                       {"objectId", row["objectId"]}});
  if (courses.empty()) return std::nullopt;
  return courses;
}

void onUpgradeCallback(const std::string& result) {
  if (result == "success" && moveOldBooks()) writeVersion();
}

}  // namespace app::menu
