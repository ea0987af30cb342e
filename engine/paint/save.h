// Pictures of the stage: saved to a file or to the user's picture library, or shown on the stage.
#pragma once

#include "engine/stage/object.h"

namespace engine {

struct SaveOptions {
  std::optional<Box> area{};  // in canvas units; none: the whole object
  bool sharp = false;         // two pixels per unit instead of one
};

// Saves a picture of an object as it looks now, with its masks, even if it is off the screen. An empty object
// means the whole screen. A file name that ends in .jpg or .jpeg makes a JPEG, any other a PNG. The
// background is white in a JPEG, transparent in a PNG, and the app's own for the whole screen. Returns false
// if nothing was written; the log says why.
[[nodiscard]] bool savePicture(const Object& object, const Path& file, SaveOptions options = {});
[[nodiscard]] bool saveToLibrary(const Object& object, SaveOptions options = {.sharp = true});

// Creates a picture that shows the whole screen as it is now, and covers it.
Object pictureOfScreen();

}  // namespace engine
