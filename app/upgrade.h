// The version of the app's files, and the import of the book list that an older reader has left on this
// device.
#pragma once

#include "app/globals.h"

namespace app {

// Imports the old list once. A user who was signed in to the old reader has to set a new password first.
void checkVersion();
// Continues the import if the user has set the new password. `result`: "success" or "failed".
void onUpgradeCallback(const std::string& result);

}  // namespace app
