// The session of the signed-in user: its records, and the lists in the user's database.
#pragma once

#include "app/globals.h"

namespace app {

// Reads the app-global record and the session from their files. Returns false if there is no record and none
// can be created; the user has been told.
bool loadRecords();

// Call after a sign-in or sign-out. Reads the records again and opens the user's database. For a teacher, it
// also loads the pupils of the school, from the service if they aren't stored yet.
void reloadSession();

void updateStudentsOfSchool(const Json& students);  // each {username, fullname, objectId}
std::optional<Json> getGlobalCoursesListFromDb();   // the open courses; nullopt if none are stored

}  // namespace app
