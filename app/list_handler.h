// A teacher's list of an activity: what each pupil of the class has submitted, and the grades.
#pragma once

#include "app/globals.h"

namespace app::list_handler {

void init();  // opens the list over the topic, for its item `course::index`
void close();

// These functions update an open list:
void membersChanged(bool isWholeClass = false);  // the members of the class or the school have changed
void worksChanged();                             // works have been submitted or returned
void worksNotFetched();                          // it is unknown who has submitted

}  // namespace app::list_handler
