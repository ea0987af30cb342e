#include "app/upgrade.h"

#include "app/Reader/parsehandler.h"
#include "app/registration_handler.h"

namespace app {
namespace {

const Path versionFile = caches / "version.txt";

void writeVersion() {
  if (!writeFile(versionFile, std::to_string(readerVersion))) print("The version could not be saved");
}

// Returns false if a file or the database could not be changed; the app tries again when the title
// page opens the next time.
bool moveOldBooks() {
  const Path oldLibrary = caches / "QZ_VYP_JubraReading_local_db.db";
  if (fileExists(oldLibrary)) {
    Database old = openDatabase(oldLibrary);
    Rows books = old.rows("SELECT ID, title, objectId, category, language, rating, status FROM Books");
    old.close();
    if (books.failed) return true;  // never delete what could not be read
    bool moved = StorymintGlobalDb.runTransaction([&] {
      for (auto& book : books) {
        auto known =
            StorymintGlobalDb.rows("SELECT ID FROM ReadBooksStatus WHERE objectId = ?", {book["objectId"]});
        if (!known.empty()) continue;
        // A book gets a new ID if its own is missing or already taken.
        auto taken = StorymintGlobalDb.rows("SELECT ID FROM ReadBooksStatus WHERE ID = ?", {book["ID"]});
        StorymintGlobalDb.run(
            "INSERT INTO ReadBooksStatus (rating, language, category, status, ID, title, objectId) "
            "VALUES (?, ?, ?, ?, ?, ?, ?)",
            {book["rating"], book["language"], book["category"], book["status"],
             parseNumber(book["ID"]) && taken.empty() ? Value(book["ID"]) : Value(std::nullopt),
             book["title"], book["objectId"]});
      }
      return true;
    });
    if (!moved) return false;
  }
  // "userdata" is deleted last: the app tries again only while it exists.
  for (auto name : {"QZ_VYP_JubraReading_local_db.db", "QZ_VYP_JubraReading_Global_db.db", "status.txt",
                    "customAd.txt", "queryData.json", "userdata"})
    if (fileExists(caches / name) && !removeFile(caches / name)) return false;
  return true;
}

std::optional<double> storedVersion() {
  auto text = readFileIfExists(versionFile);
  if (!text) return std::nullopt;
  while (text->ends_with('\n') || text->ends_with('\r')) text->pop_back();
  return parseNumber(text->substr(text->rfind('\n') + 1));
}

}  // namespace

void checkVersion() {
  constexpr int lastOldVersion = 9;
  auto stored = storedVersion();
  if (!stored) return writeVersion();
  if (*stored > lastOldVersion) return;
  if (fileExists(caches / "userdata")) {
    Json old = parseHandler->init();
    // A signed-in user first has to change the password. Then `onUpgradeCallback` continues.
    if (isTrue(old, "isLoggedIn"))
      return registration_handler::showChangePasswordPageForUpgrade(textAt(old, "username"));
    if (!moveOldBooks()) return;
  }
  writeVersion();
}

void onUpgradeCallback(const std::string& result) {
  if (result == "success" && moveOldBooks()) writeVersion();
}

}  // namespace app
