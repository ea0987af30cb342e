// How a course's book opens in the creator: what may be done with it, and by what it is graded.
#pragma once

#include "app/course/pack.h"
#include "app/creator/opening.h"

namespace app::course {

// Sets what the creator opens with: `work`, and what the item says of it.
void prepareProject(const Item& item, creator::Opening work);

void openProject(const Item& item, const creator::Opening& work);  // and enters the creator, 50 ms later

// What was made before the battery ran out belongs to the work, too. False: there is no room for it, which
// the user knows.
bool takeUnsavedWork(const std::string& activity);

}  // namespace app::course
