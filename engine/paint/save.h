// What stands on the stage, as a picture: in a file, among the user's own pictures, or on the stage again.
#pragma once

#include "engine/stage/object.h"

namespace engine {

struct Saving {
  std::optional<Box> area{};  // of the canvas; none: what the object covers
  bool sharp = false;         // two pixels a unit, else one
};

// With its masks and as it looks now, also when it is off the screen; an empty object is the whole screen. A
// name that ends in .jpg makes a JPEG on white ground, any other a PNG, clear where nothing stands. False:
// nothing was written, and the log says why.
[[nodiscard]] bool savePicture(const Object& object, const Path& file, Saving how = {});
[[nodiscard]] bool saveToLibrary(const Object& object, Saving how = {.sharp = true});

// The whole screen as it is now, as a new picture that covers it.
Object pictureOfScreen();

}  // namespace engine
