// After an upgrade from an older reading app, imports the book list that the older app has left on this
// device. A file with a version number tells whether such an app was installed.
#pragma once

#include "app/globals.h"

namespace app {

// Imports the old list once. A user who was signed in to the older app has to set a new password first.
void checkVersion();
// Continues the import if the user has set the new password. `result`: "success" or "failed".
void onUpgradeCallback(const std::string& result);

}  // namespace app
