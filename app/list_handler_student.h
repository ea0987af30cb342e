// A pupil's own work on an activity: its status, submitting it to the teacher and fetching the feedback.
#pragma once

#include "app/globals.h"

namespace app::list_handler_student {

void init();  // opens the list over the topic, for its item `course::index`
void close();

void workChanged();  // updates an open list
// Call when the storage has a version of this activity that this tablet doesn't know: submitted on another
// tablet, or returned by the teacher.
void foundElsewhere(const std::string& activity);

}  // namespace app::list_handler_student
