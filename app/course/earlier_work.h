// What somebody has made on this tablet, and no list would show: in the tutorials before anybody had signed
// in, with an account that has got a new name since, or for a course that its class has no more.
#pragma once

#include "app/fields.h"

namespace app::course {

// It moves to the account that it belongs to. Whatever ends the app on the way, the next title page goes on.
void takeEarlierWork();

// What the user has made for an older course of the open class, where the new one lacks it, becomes a book of
// her own, too.
void keepWorksOfOlderCourse();

}  // namespace app::course
