// The version of the app's files, and the move of the books that an older reader has left on this device.
#pragma once

#include "app/fields.h"

namespace app {

// Moves the old books once. When their reader was signed in, its user gives a new password first.
void checkVersion();
void onUpgradeCallback(const std::string& result);  // of that: "success" or "failed"

}  // namespace app
