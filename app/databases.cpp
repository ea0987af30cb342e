#include "app/databases.h"

#include <array>

#include "app/toast.h"
#include "app/user.h"

namespace app {
namespace {

// Only ID has a type; all other columns store texts unchanged.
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

const std::string classroomColumns =
    "objectId, fullname, classcode, description, courseObjectId, teacherObjectId";

const std::map<std::string, std::string> userColumns{
    {ActivityTableName, activityColumns},
    {StudentsOfSchoolTableName, "username, fullname, objectId"},
    {StudentsTableName, "classcode, studentObjectId"},
    {GlobalDbTableName, classroomColumns},
    {"GlobalUserCourses", classroomColumns},
    {"user", "comment, hasSeen"},
};

constexpr bool isCache = true;  // nearly all data in these databases can be fetched again

// Removes damaged tables, since one unreadable block makes a table reject all changes, also after a restart.
// The other tables keep working, and missing ones are created again when needed. Returns true if there was
// damage.
bool removeDamagedTables(Database& database, const Path& file) {
  const auto isIntact = [](const Rows& found) { return !found.empty() && found[0]["quick_check"] == "ok"; };
  const Rows found = database.rows("PRAGMA quick_check(1)");
  if (found.empty() || isIntact(found)) return false;  // no result: another process has locked the database
  database.run("PRAGMA writable_schema = ON");
  for (auto& table : database.rows("SELECT name FROM sqlite_schema WHERE type = 'table'"))
    if (!isIntact(database.rows("PRAGMA quick_check(" + table["name"] + ")")))
      database.run("DELETE FROM sqlite_schema WHERE tbl_name = ?", {table["name"]});
  database.run("PRAGMA writable_schema = RESET");

  // Copies the remaining tables to a new file, since the old one still contains the unreadable block.
  const Path repaired = temporary / "whole.db";
  removeFile(repaired);
  if (database.run("VACUUM INTO ?", {fullPath(repaired).value()})) {
    database.close();
    copyFile(repaired, file);
    database = openDatabase(file, isCache);
  }
  removeFile(repaired);
  return true;
}

// Opens a database. If its file is missing, creates it: as a copy of the file with the same name in the
// resources, or empty if there is none. A damaged file is renamed and replaced by a new one. If all data or
// the main table is lost, the user sees the message `loss`.
Database openOwnDatabase(const std::string& name, const std::string& mainTable, const std::string& loss) {
  const Path file = documents / name, seed = resources / name, copy = documents / (name + ".new");
  const bool isFirst = !fileExists(file);
  auto open = [&] {
    // If the app was started twice, the other window may have created the file during the copying. It must
    // not be replaced, since SQLite refuses changes to a database whose file is gone.
    bool isReady = fileExists(file) || !fileExists(seed) ||
                   (copyFile(seed, copy) && (fileExists(file) || renamePath(copy, file)));
    return isReady ? openDatabase(file, isCache) : Database();
  };
  Database database = open();
  if (database && removeDamagedTables(database, file) &&
      database.rows("SELECT name FROM sqlite_schema WHERE name = ?", {mainTable}).empty())
    toast->show(loss, 6000ms);
  if (database) return database;
  database = open();
  if (!database || !isFirst) toast->show(database ? loss : freeSpaceHint(startAgain), 6000ms);
  return database;
}

}  // namespace

void openAppDatabase() {
  StorymintGlobalDb = openOwnDatabase(isOffline ? "PBFGlobalDb.db" : "PBFGlobalDb_online.db", "MyLibrary",
                                      "The list of your books was damaged. Please download them again.");
  bool complete = StorymintGlobalDb.runTransaction([] {
    for (auto& table : tables) StorymintGlobalDb.run("CREATE TABLE IF NOT EXISTS "s + table);
    return true;
  });
  if (StorymintGlobalDb && !complete) toast->show(freeSpaceHint(startAgain), 6000ms);
}

void openUserDatabase() {
  PBFGlobalDb = openOwnDatabase(user().name() + "_global.db", GlobalDbTableName,
                                "The list of your classrooms was damaged. It is being fetched again.");
}

void closeDatabases() {
  PBFGlobalDb.close();
  StorymintGlobalDb.close();
  PBFGlobalDb = StorymintGlobalDb = {};
}

Database& userTable(const std::string& table) {
  if (!PBFGlobalDb) openUserDatabase();
  PBFGlobalDb.run("CREATE TABLE IF NOT EXISTS " + table + " (ID INTEGER PRIMARY KEY, " +
                  userColumns.at(table) + ")");
  return PBFGlobalDb;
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

bool isStudentEntryExists(const std::string& table, const std::string& studentObjectId,
                          const std::string& classcode) {
  return !userTable(table)
              .rows("SELECT ID FROM " + table + " WHERE studentObjectId = ? AND classcode = ?",
                    {studentObjectId, classcode})
              .empty();
}

bool updateDatabase(const std::string& table, const std::string& value, const std::string& objectId,
                    const std::string& column) {
  bool isSet = StorymintGlobalDb.run("UPDATE " + table + " SET " + column + " = ? WHERE objectId = ?",
                                     {value, objectId});
  if (isSet && showChangedBook) showChangedBook();
  return isSet;
}

}  // namespace app
