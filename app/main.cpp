#include "app/main.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "app/EncryptionNDecryptionHandler.h"
#include "app/Reader/store_main.h"
#include "app/creator/xml.h"
#include "app/grading.h"
#include "app/modules.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"

namespace app {
namespace {

// As the system reports it for each build.
std::string platformName() {
  if (deviceName == "Win32") return "Win";
  return deviceName == "Apple" ? "iPhone OS" : "Android";
}

void writeFirstMessage() {
  const Path file = documents / "msgFromUser.txt";
  if (fileExists(file)) return;
  bool written = writeFile(file, messageStamp() + "\r\nFirst time file created on device: " + deviceName +
                                     " in StorymintChildrenBook.\r\n\r\n\r\n");
  if (!written) print("The message file could not be begun");
}

// In every table only ID has a type; the other columns hold texts as they were written.
constexpr std::array tables{
    "Assets (ID INTEGER PRIMARY KEY, assetPromoUrl, isUpdateAvailable, objectId, folderName, isFree, "
    "fullUrl, assetD1Url, assetD2Url, myVersion, storeVersion, status)",
    "Books (ID INTEGER PRIMARY KEY, downloadCount, isFeatured, title, objectId, username, bookType, "
    "category, language, description, isFree, bookVersion, minReaderVersion, rating, bookUrl, "
    "bookIconUrl, bookIconName)",
    "MyLibrary (ID INTEGER PRIMARY KEY, downloadCount, isFeatured, title, objectId, username, bookType, "
    "category, language, description, isFree, bookVersion, minReaderVersion, rating, bookUrl, "
    "bookIconUrl, bookIconName, status, isBookRated)",
    "ReadBooksStatus (rating, language, category, status, ID INTEGER PRIMARY KEY, title, objectId)",
    "CreatedBooksStats (ID INTEGER PRIMARY KEY, bpobjectId, objectId, message, downloads, hasSeen, "
    "rating, numUsersRated, status, title, editorRating, field1, field2, field3)",
    "user (ID INTEGER PRIMARY KEY, comment, hasSeen)",
    "competition (ID INTEGER PRIMARY KEY, startDate, endDate, compimgUrl, compbookUrl, resultimgUrl, "
    "resultwebUrl)",
};

void openAppDatabase() {
  StorymintGlobalDb = openOwnDatabase(isOffline ? "PBFGlobalDb.db" : "PBFGlobalDb_online.db",
                                      "The list of your books was damaged. Please download them again.");
  bool complete = StorymintGlobalDb.runAll([] {
    for (auto& table : tables) StorymintGlobalDb.run("CREATE TABLE IF NOT EXISTS "s + table);
    return true;
  });
  if (StorymintGlobalDb && !complete) toast->show(makeRoom(startAgain), 6000ms);
}

bool onKeyEvent1(const Key& key) {
  if (!key.down) return false;
  if (key.name == "back" || (platform().simulator && key.name == "b")) {
    alert("EXIT", "ARE YOU SURE?", {"NO", "YES"}, [](int pressed) {
      if (pressed == 1) quit();
    });
    return true;
  }
  if (deviceName == "Apple" && key.name == "enter") {
    endTyping();
    return true;
  }
  return false;
}

// An error may come back with every frame. Whoever has read it gets some time to leave the page that makes
// it.
void tellFailure(const Failure& failure) {
  static std::map<std::string, Ms> quietUntil;
  const std::string words = failure.message + " \nStackTrace: " + failure.trace;
  if (now() < quietUntil[words]) return;
  quietUntil[words] = Ms::max();
  alert("Alert", words, {"OK"}, [=](int) { quietUntil[words] = now() + 10s; });
}

std::vector<Object> stars;

}  // namespace

void startApp() {
  setPlatform({.name = platformName(), .simulator = platform().simulator});
  setModules(allModules());
  toast = &generalToast;
  ENDHandler = deviceName == "Win32" ? &desktopCipher : nullptr;

  auto loading = text("Loading....", {.size = 30}).at(centreX, canvasHeight - 150);
  localServerUrl = setting("localServerUrl");
  writeFirstMessage();
  parseHandlerPBF = &liveClient();
  openAppDatabase();
  loading.remove();

  goTo("menu");
  onKey(onKeyEvent1);
  onFailure(tellFailure);
}

Database openOwnDatabase(const std::string& name, const std::string& loss) {
  const Path file = documents / name, seed = resources / name;
  const bool isFirst = !fileExists(file);
  auto open = [&] {
    bool begun = fileExists(file) || !fileExists(seed) || copyFile(seed, file);
    return begun ? openDatabase(file) : Database();
  };
  Database database = open();
  if (database) return database;
  database = open();
  if (!database || !isFirst) toast->show(database ? loss : makeRoom(startAgain), 6000ms);
  return database;
}

std::string makeRoom(const std::string& then) {
  return (canWrite(documents) ? "Please free some space on this device and "
                              : "Please allow the app to save files on this device and ") +
         then;
}

std::string whyNotFetched(const HttpAnswer& answer, const std::string& otherwise) {
  return answer.error == fileNotWritten ? makeRoom() : otherwise;
}

std::string messageStamp() { return timeText("%Y-%m-%d  %H:%M:%S:-"); }

void stopStarEffect() {
  std::erase_if(stars, [](const Object& star) {
    if (star.alpha() > 0.1) return false;  // still falling
    star.remove();
    return true;
  });
}

void StarEffect() {
  stopStarEffect();
  every(20ms, 80, [](int) {
    auto star = picture("creator/star" + std::to_string(random(1, 4)) + ".png").at(random(250, 800), -50);
    move(star, {.y = 570, .alpha = 0}, Ms(random(1000, 1200)));
    stars.push_back(star);
  });
}

std::optional<bool> stringDelimiter(std::string_view text, std::string_view kind) {
  if (kind == "AlphaNumeric")
    return std::ranges::all_of(text, [](unsigned char c) { return c < 128 && std::isalnum(c); });
  if (kind != "Others") return std::nullopt;
  bool valid = text.find_first_of("\n\"&/\\<>;{}") == std::string_view::npos;
  if (!valid) print("Error Given string is not Valid");
  return valid;
}

std::string getPlotDataString() {
  // A child's copies of a course item lie in the item's own folder.
  const bool isCopy = toplevelPath.ends_with("/" + folderName + "/");
  const std::string& name = folderName.empty() || isCopy ? projectName : folderName;
  const std::string file = toplevelPath + name + "/" + name + ".xml";
  auto book = fileExists(documents / file) ? creator::loadXml(file) : std::nullopt;
  if (!book) return firstPlot;
  auto details = bookDetails(*book);
  return details.contains("plot") ? details["plot"] : firstPlot;
}

std::vector<std::string> split(std::string_view text, std::string_view separator) {
  std::vector<std::string> pieces;
  for (auto end = text.find(separator); end != text.npos; end = text.find(separator)) {
    pieces.emplace_back(text.substr(0, end));
    text.remove_prefix(end + separator.size());
  }
  pieces.emplace_back(text);
  return pieces;
}

std::optional<std::string> getFolderNameFromUrl(std::string_view url, std::string_view separators) {
  auto end = url.find_last_not_of(separators);
  if (end == std::string_view::npos) return std::nullopt;
  auto before = url.substr(0, end + 1).find_last_of(separators);
  std::string_view last = url.substr(0, end + 1).substr(before == std::string_view::npos ? 0 : before + 1);
  return std::string(last.substr(0, last.size() > 4 ? last.size() - 4 : 0));
}

void createDirectory(const std::string& name, const std::string& parentFolder, Base base) {
  const Path parent = base / parentFolder;
  if (folderExists(parent)) makeFolder(parent / name);
}

bool isEntryExists(const std::string& value, const std::string& table, std::string_view scope,
                   const std::string& username, const std::string& classcode) {
  if (scope == "global")
    return !PBFGlobalDb.rows("SELECT ID FROM " + table + " WHERE objectId = ?", {value}).empty();
  return !PBFGlobalDb
              .rows("SELECT ID FROM " + table + " WHERE activityfile = ? AND username = ? AND classcode = ?",
                    {value, username, classcode})
              .empty();
}

bool isDue(std::string_view period, std::string_view lastTime) {
  // The clock may have been set back, so what counts is how far away the last time lies, on either side.
  const double away = std::abs(clockTime() - numberAt(gAppGlobalData, lastTime).value_or(0));
  return away >= numberAt(gAppGlobalData, period).value_or(0) * 3600;
}

std::string withoutServer(const std::string& url) {
  for (auto name : {"webAddress", "secondWebAddress"})
    if (const std::string server = setting(name) + "/VYP/"; url.starts_with(server))
      return url.substr(server.size());
  return url;
}

std::string withServer(const std::string& url) {
  return isWebAddress(url) ? url : setting("webAddress") + "/VYP/" + url;
}

std::int64_t isoToEpoch(std::string_view text) {
  constexpr std::int64_t unknown = 10800;
  if (text.size() < 19) return unknown;
  auto number = [&](int at, int length) { return int(textNumber(text.substr(at, length)).value_or(0)); };
  std::tm time{.tm_sec = number(17, 2),
               .tm_min = number(14, 2),
               .tm_hour = number(11, 2),
               .tm_mday = number(8, 2),
               .tm_mon = number(5, 2) - 1,
               .tm_year = number(0, 4) - 1900,
               .tm_isdst = -1};
  return std::mktime(&time);
}

std::string nameOfUser() {
  return isTrue(usersessiondata, "isLoggedIn") ? textAt(usersessiondata, "fullname") : "Anonymous";
}

Object showSchoolLogo() {
  const std::string school = textAt(usersessiondata, "username").substr(0, 6);
  const Path logo = documents / (school + ".png");
  if (!isTrue(usersessiondata, "isLoggedIn") || school == "global" || !fileExists(logo)) return {};
  return picture(logo).anchor(bottom).at(centreX, canvasHeight);
}

bool isWaiting(std::string_view status) {
  return status == "DOWNLOAD" || status == "DOWNLOADING" || status == "NETWORK_ERR";
}

bool updateDatabase(const std::string& table, const std::string& value, const std::string& objectId,
                    const std::string& column) {
  bool isSet = StorymintGlobalDb.run("UPDATE " + table + " SET " + column + " = ? WHERE objectId = ?",
                                     {value, objectId});
  if (isSet) Reader::refreshAppDetails();
  return isSet;
}

}  // namespace app
