// The title page and hub of the app.
#pragma once

#include "app/globals.h"

namespace app::menu {

void load();
void create();
void exit();

// Call after every sign-in, sign-up and sign-out. Loads the current user's data, and updates the title page
// if it is open. If another user has signed in, closes a screen that shows the previous user's files.
void refreshSession();

}  // namespace app::menu
