#include "app/databases.h"

#include <array>

#include "app/toast.h"
#include "app/user.h"

namespace app {
namespace {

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

constexpr bool comesAgain = true;  // all that these databases hold can be had from the services

// A table with one unreadable block refuses every change, at every start. Without it the others go on, and it
// is made anew where it is needed. True: there was such damage.
bool leaveOutDamaged(Database& database, const Path& file) {
  const auto isWhole = [](const Rows& found) { return !found.empty() && found[0]["quick_check"] == "ok"; };
  const Rows found = database.rows("PRAGMA quick_check(1)");
  if (found.empty() || isWhole(found)) return false;  // or another process keeps everybody waiting
  database.run("PRAGMA writable_schema = ON");
  for (auto& table : database.rows("SELECT name FROM sqlite_schema WHERE type = 'table'"))
    if (!isWhole(database.rows("PRAGMA quick_check(" + table["name"] + ")")))
      database.run("DELETE FROM sqlite_schema WHERE tbl_name = ?", {table["name"]});
  database.run("PRAGMA writable_schema = RESET");

  // What is left goes into a new file: the old one keeps the block.
  const Path whole = temporary / "whole.db";
  removeFile(whole);
  if (database.run("VACUUM INTO ?", {onDisk(whole).value()})) {
    database.close();
    copyFile(whole, file);
    database = openDatabase(file, comesAgain);
  }
  removeFile(whole);
  return true;
}

// Begun from its seed among the resources. A damaged one is kept aside for a new one. When all of it or its
// main table is lost, the user reads that: the others come again by themselves.
Database openOwnDatabase(const std::string& name, const std::string& mainTable, const std::string& loss) {
  const Path file = documents / name, seed = resources / name;
  const bool isFirst = !fileExists(file);
  auto open = [&] {
    bool begun = fileExists(file) || !fileExists(seed) || copyFile(seed, file);
    return begun ? openDatabase(file, comesAgain) : Database();
  };
  Database database = open();
  if (database && leaveOutDamaged(database, file) &&
      database.rows("SELECT name FROM sqlite_schema WHERE name = ?", {mainTable}).empty())
    toast->show(loss, 6000ms);
  if (database) return database;
  database = open();
  if (!database || !isFirst) toast->show(database ? loss : makeRoom(startAgain), 6000ms);
  return database;
}

}  // namespace

void openAppDatabase() {
  StorymintGlobalDb = openOwnDatabase(isOffline ? "PBFGlobalDb.db" : "PBFGlobalDb_online.db", "MyLibrary",
                                      "The list of your books was damaged. Please download them again.");
  bool complete = StorymintGlobalDb.runAll([] {
    for (auto& table : tables) StorymintGlobalDb.run("CREATE TABLE IF NOT EXISTS "s + table);
    return true;
  });
  if (StorymintGlobalDb && !complete) toast->show(makeRoom(startAgain), 6000ms);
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
