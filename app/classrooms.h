// The classes of whoever is signed in, a tile for each. A touch opens a class; a finger that stays on it is
// asked whether to leave the class, or to delete it.
#pragma once

#include "app/fields.h"

namespace app::classrooms {

void create();
void exit();

void redrawClassroomGrid();  // from the table; nothing on another screen
void changeUser();           // somebody has signed in or out over the grid
void hasNone();              // the services say so

// The client's answer about the class that has been taken from the grid.
void afterLeaving(const std::string& classcode, bool isGone);

}  // namespace app::classrooms
