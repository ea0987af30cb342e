// Both databases: the app-wide one (`StorymintGlobalDb`) tells of books and packs, the user's own one
// (`PBFGlobalDb`) of classrooms.
#pragma once

#include "app/fields.h"

namespace app {

inline const std::string activityColumns =  // of the user's own table "Activities"
    "classcode, username, activityfile, status, grade, feedback, etagvalue";

void openAppDatabase();
void openUserDatabase();  // of whoever is signed in
void closeDatabases();

// The user's own database, opened when it isn't yet, with this table in it.
Database& userTable(const std::string& table);

// Whether a table of the user's own database holds a row: with scope "global" by objectId, with "classroom"
// by activityfile, username and classcode.
bool isEntryExists(const std::string& value, const std::string& table, std::string_view scope,
                   const std::string& username = "", const std::string& classcode = "");
// Whether a class has this member.
bool isStudentEntryExists(const std::string& table, const std::string& studentObjectId,
                          const std::string& classcode);

// Sets a column of the app-wide database's rows with this objectId, and shows it. Table and column come only
// from code.
bool updateDatabase(const std::string& table, const std::string& value, const std::string& objectId,
                    const std::string& column);

inline std::function<void()> showChangedBook;  // filled by the page of a book's details

}  // namespace app
