// A teacher's list of an activity: what each pupil of the class has handed in, and what it got for it.
#pragma once

#include "app/fields.h"

namespace app::list_handler {

void init();  // opens it over the topic, for its item `course::index`
void close();

// An open list shows what has changed:
void pupilsArrived(bool isWholeClass = false);  // the class or the school has others than before
void worksChanged();                            // some have come, or gone back
void worksNotFetched();                         // who has handed in isn't known

}  // namespace app::list_handler
