// The version of the app's files, and the import of books that an older reader has left on this device.
#pragma once

#include "app/globals.h"

namespace app {

// Imports the old books once. A user who was signed in to the old reader has to set a new password first.
void checkVersion();
void onUpgradeCallback(const std::string& result);  // result of the new password: "success" or "failed"

}  // namespace app
