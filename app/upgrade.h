// After an update from a very old version of the app, imports the book list that the old version has left on
// this device. The version of the app is stored in a file.
#pragma once

#include "app/globals.h"

namespace app {

// Imports the old list once. A user who was signed in to the old version has to set a new password first.
void checkVersion();
// Continues the import if the user has set the new password. `result`: "success" or "failed".
void onUpgradeCallback(const std::string& result);

}  // namespace app
