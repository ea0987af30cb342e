// The ways between the halves of the app, and which of them stand open on this device.
#pragma once

#include "app/fields.h"

namespace app {

inline const std::string filesMissing =
    "ERROR - Failed to find all the required files. Please reinstall the app.";

inline bool allDoors = false;  // whatever the settings say

// Whether the setting "doors" names it: "classrooms", "learn", "reviews", "publish". Schools get them from
// cloud/program.cpp.
bool hasDoor(std::string_view name);

// Runs `open` when the user may go on; else says what is missing, or asks a grown-up to sign in.
void whenAllowed(const std::function<void()>& open, bool needsAccount = true);

void openCreator();  // for the user's own books

}  // namespace app
