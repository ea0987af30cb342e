// A teacher's list of an activity: what each pupil of the class has submitted, and the grades.
#pragma once

#include "app/globals.h"

namespace app::list_handler {

// Opens the list for the activity that the teacher has just touched, above the topic's screen.
// `course::index` is the activity's number in the topic.
void init();
void close();

// The next three functions tell an open list about news from the services.

// Members of the class or pupils of the school have arrived from the services. `isWholeClass`: this was the
// complete list of the class's members.
void membersChanged(bool isWholeClass = false);
void worksChanged();     // works have been submitted, or the teacher has returned them
void worksNotFetched();  // the works could not be fetched, so the list can't tell who has submitted

}  // namespace app::list_handler
