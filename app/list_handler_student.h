// A pupil's own work on an activity: how it stands, and the ways to the teacher and back.
#pragma once

#include "app/fields.h"

namespace app::list_handler_student {

void init();  // opens it over the topic, for its item `course::index`
void close();

void workChanged();  // an open list shows how it stands now
// The storage has another version of this activity than this tablet knows: from another one, or its answer.
void foundElsewhere(const std::string& activity);

}  // namespace app::list_handler_student
