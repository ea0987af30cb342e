// The title page and hub of the app.
#pragma once

#include "app/fields.h"

namespace app::menu {

void load();
void create();
void exit();

// Reads the app-global record and the session from their files. False: there is no record and none can be
// made, which the screen says.
bool loadRecords();

// After every sign-in, sign-up and sign-out: reloads the records and rebuilds the account corner.
void refreshSession();

void updateStudentsOfSchool(const Json& students);  // each {username, fullname, objectId}
std::optional<Json> getGlobalCoursesListFromDb();
void onUpgradeCallback(const std::string& result);  // "success" or "failed"

}  // namespace app::menu
