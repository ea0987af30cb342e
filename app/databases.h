// The two databases: `StorymintGlobalDb` (shared by all users) stores books and packs, `PBFGlobalDb` (one for
// each user) stores classes and works.
#pragma once

#include "app/globals.h"

namespace app {

inline const std::string activityColumns =  // of the table "Activities" in the user's database
    "classcode, username, activityfile, status, grade, feedback, etagvalue";

void openAppDatabase();
void openUserDatabase();  // of the signed-in user
void closeDatabases();

// Returns the user's database. Opens it and creates this table if needed.
Database& userTable(const std::string& table);

// Returns whether a table of the user's database has a row with this value. If `scope` is "global", the value
// is an objectId. If it is "classroom", the value is an activityfile, and the row must also have this
// username and classcode.
bool isEntryExists(const std::string& value, const std::string& table, std::string_view scope,
                   const std::string& username = "", const std::string& classcode = "");
// Whether a pupil is a member of a class.
bool isStudentEntryExists(const std::string& table, const std::string& studentObjectId,
                          const std::string& classcode);

// Sets a column in the rows of an app-wide table that have this objectId, and updates the book details page.
// Table and column names are not escaped: pass constants only.
bool updateDatabase(const std::string& table, const std::string& value, const std::string& objectId,
                    const std::string& column);

inline std::function<void()> showChangedBook;  // set by the book details page

}  // namespace app
