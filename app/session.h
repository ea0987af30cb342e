// The session of whoever is signed in: its records, and the lists that the user's own database keeps.
#pragma once

#include "app/fields.h"

namespace app {

// Reads the app-global record and the session from their files. False: there is no record and none can be
// made, which the user knows.
bool loadRecords();

// Somebody has signed in or out: reads the records again, opens the user's own database, and for a teacher
// the list of the school's students, which the service sends when it isn't known yet.
void reloadSession();

void updateStudentsOfSchool(const Json& students);  // each {username, fullname, objectId}
std::optional<Json> getGlobalCoursesListFromDb();

}  // namespace app
