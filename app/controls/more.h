// A sign at the lower edge of a list that it goes on below. A touch on it leads on.
#pragma once

#include "app/fields.h"

namespace app {

void showMore(const Scroll& list);  // once its rows stand, and again when there are others

}  // namespace app
