// What children make in the tutorials before the tablet has an account.
#pragma once

#include "app/fields.h"

namespace app::course {

// It moves into the account that was opened first, with all that has come with the tutorials. Whatever ends
// the app on the way, the next title page goes on.
void takeEarlierWork();

}  // namespace app::course
