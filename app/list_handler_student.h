// A pupil's own work on an activity: its status, submitting it to the teacher and fetching the feedback.
#pragma once

#include "app/globals.h"

namespace app::list_handler_student {

void init();  // opens the list over the topic, for its item `course::index`
void close();

void workChanged();  // updates an open list
// Shows in an open list that the storage has a version of this activity that is unknown to this tablet: the
// pupil has submitted it on another tablet, or the teacher has returned it.
void foundElsewhere(const std::string& activity);

}  // namespace app::list_handler_student
