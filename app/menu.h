// The title page and hub of the app.
#pragma once

#include "app/globals.h"

namespace app::menu {

void load();
void create();
void exit();

// Call after every sign-in, sign-up and sign-out: reloads the records and rebuilds the account corner.
void refreshSession();

}  // namespace app::menu
