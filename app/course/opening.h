// Opens a course's book in the creator. The book's `Item` in the course defines some of the creator's
// options, and the template for the grades.
#pragma once

#include "app/course/pack.h"
#include "app/creator/opening.h"

namespace app::course {

// Sets the creator's options. `work` says which book to open, and whether it can be changed or graded. The
// other options are those of the item.
void prepareProject(const Item& item, creator::CreatorOptions work);

// The same, and opens the creator 50 ms later.
void openProject(const Item& item, const creator::CreatorOptions& work);

// Restores the autosaved changes of an activity, for example after the battery ran out. Returns false if the
// disk is full, after a message to the user.
bool restoreUnsavedWork(const std::string& activity);

}  // namespace app::course
