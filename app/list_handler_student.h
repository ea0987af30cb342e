// A pupil's own work on an activity: its status, submitting it to the teacher and fetching the feedback.
#pragma once

#include "app/globals.h"

namespace app::list_handler_student {

// Opens a page about the pupil's work on one activity: item number `course::index` of the open topic. A user
// who belongs to no school is only asked whether to order a copy, and the order is then refused.
void init();
void close();

void workChanged();  // updates the page if it is open
// Call this when the services have a version of the pupil's work that this tablet doesn't know. The pupil has
// submitted it on another tablet, or the teacher has returned it. If the page is open, it is updated.
void foundElsewhere(const std::string& activity);

}  // namespace app::list_handler_student
