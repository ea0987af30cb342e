// A teacher's list of an activity: what each pupil of the class has submitted, and the grades.
#pragma once

#include "app/globals.h"

namespace app::list_handler {

void init();  // opens the list on top of the topic's screen, for the topic's item number `course::index`
void close();

// The next three functions update an open list.

// The members of the class or the pupils of the school have changed. `isWholeClass`: the complete list of the
// class's members has arrived.
void membersChanged(bool isWholeClass = false);
void worksChanged();     // works have been submitted or returned
void worksNotFetched();  // the works could not be fetched, so the list can't tell who has submitted

}  // namespace app::list_handler
