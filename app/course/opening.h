// How a course's book opens in the creator: what may be done with it, and by what it is graded.
#pragma once

#include "app/course/pack.h"

namespace app::course {

struct Work {
  std::string root;    // the folder that it lies in, ending in "/"
  std::string folder;  // "": the user's own books
  bool toWorkOn = false;
  bool toGrade = false;
  std::string type = "singlepanel";
};

// Sets what the creator opens with (creator/opening.h).
void prepareProject(const Item& item, const Work& work);

void openProject(const Item& item, const Work& work);  // and enters the creator, 50 ms later

// What was made before the battery ran out belongs to the work, too. False: there is no room for it, which
// the user knows.
bool takeUnsavedWork(const std::string& activity);

}  // namespace app::course
