// The grid of the signed-in user's classes. A tap opens a class; a long press asks whether to leave or delete
// it.
#pragma once

#include "app/globals.h"

namespace app::classrooms {

void create();
void exit();

void redrawClassroomGrid();  // from the database; does nothing while another screen is shown
void userChanged();          // call when a user has signed in or out while the grid is shown
void noClassesFound();       // call when the service reports that the user has no classes

// Call when the service has replied to a request to leave or delete a class. `isGone`: whether it succeeded.
void afterLeaving(const std::string& classcode, bool isGone);

}  // namespace app::classrooms
