// Work on this tablet that no list would show: from the tutorials before anybody signed in, from an account's
// old name, or for a course that its class doesn't have any more.
#pragma once

#include "app/globals.h"

namespace app::course {

// Moves earlier work to its account. If the app is terminated meanwhile, the next title page continues.
void moveEarlierWork();

// Copies works for an older course of the open class to the user's own books, if the new course lacks their
// activity.
void keepWorksOfOlderCourse();

}  // namespace app::course
