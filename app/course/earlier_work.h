// Makes earlier works on this tablet visible again: those made in tutorials before anybody signed in, those
// under an account's old user name, and those for a course that the class no longer has.
#pragma once

#include "app/globals.h"

namespace app::course {

// Moves works to the account of their user, if they were made before the first sign-in or under an old user
// name. If the app ends before all of them are moved, the next call moves the others.
void moveEarlierWork();

// The class that the user has opened may have got a new course. If the new course lacks an activity on which
// the user has worked, copies this work to the user's own books.
void keepWorksOfOlderCourse();

}  // namespace app::course
