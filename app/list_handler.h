// A teacher's list of an activity: what each pupil of the class has handed in, and what it got for it.
#pragma once

#include "app/fields.h"

namespace app::list_handler {

void init();  // opens it over the topic, for its item `course::index`
void close();

void pupilsArrived();  // the class or the school has others than before: an open list shows them

}  // namespace app::list_handler
