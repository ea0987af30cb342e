// The grid of the user's classes. A tap opens a class; a long press asks whether to leave or delete it.
#pragma once

#include "app/globals.h"

namespace app::classrooms {

void create();
void exit();

void redrawClassroomGrid();  // from the database; does nothing while another screen is shown
void userChanged();          // if the grid is shown, loads it again for a user who has signed in or out
void noClassesFound();       // shows that the user has no classes, as the service has reported

// Has to be called when an attempt to leave or delete a class has ended. The tile of the class was hidden
// during the attempt. `isGone`: the user doesn't have the class any more, so it is deleted from this device's
// database. Otherwise its tile is shown again.
void afterLeaving(const std::string& classcode, bool isGone);

}  // namespace app::classrooms
