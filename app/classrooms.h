// The grid of the signed-in user's classes. A tap opens a class; a long press asks whether to leave or delete
// it.
#pragma once

#include "app/globals.h"

namespace app::classrooms {

void create();
void exit();

void redrawClassroomGrid();  // from the database; does nothing while another screen is shown
void userChanged();          // if the grid is shown, loads it again for a user who has signed in or out
void noClassesFound();       // shows that the user has no classes, as the service has reported

// Shows the classes again after the service has replied to a request to leave or delete a class. If the
// request has succeeded (`isGone`), first removes the class from the database.
void afterLeaving(const std::string& classcode, bool isGone);

}  // namespace app::classrooms
