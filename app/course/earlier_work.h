// What its maker has on this tablet under another name: what a child made in the tutorials before anybody had
// signed in, and the books of an account that has got a new name since.
#pragma once

#include "app/fields.h"

namespace app::course {

// It moves to the account that it belongs to. Whatever ends the app on the way, the next title page goes on.
void takeEarlierWork();

// What the user has made for an older course of the open class, where the new one lacks it, becomes a book of
// her own, too.
void keepWorksOfOlderCourse();

}  // namespace app::course
