// Opens a course's book in the creator, with the options and the grading template of its item.
#pragma once

#include "app/course/pack.h"
#include "app/creator/opening.h"

namespace app::course {

// Sets the creator's options: `work`, and the options of the item.
void prepareProject(const Item& item, creator::CreatorOptions work);

// The same, and opens the creator 50 ms later.
void openProject(const Item& item, const creator::CreatorOptions& work);

// Restores the autosaved changes of an activity, for example after the battery ran out. Returns false if the
// disk is full, after a message to the user.
bool restoreUnsavedWork(const std::string& activity);

}  // namespace app::course
