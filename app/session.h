// The session of the signed-in user, and two lists in the user's database: the pupils of the school, if the
// user is a teacher, and the courses for individual accounts.
#pragma once

#include "app/globals.h"

namespace app {

// Reads two files: the record that all users of this device share, and the session of the last user. If the
// shared record is missing and can't be created, shows the user a message and returns false.
bool loadRecords();

// Call after a sign-in or sign-out. Reads the records again and opens the user's database. For a teacher, it
// also loads the pupils of the school, from the service if they aren't stored yet.
void reloadSession();

void updateStudentsOfSchool(const Json& students);  // each {username, fullname, objectId}

// Returns the stored list of the courses that everybody with an individual account can join, or nullopt if
// none are stored.
std::optional<Json> getGlobalCoursesListFromDb();

}  // namespace app
