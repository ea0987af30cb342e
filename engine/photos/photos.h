// Pictures from the camera or from the user's picture folder. They are turned upright, scaled down to the
// size that the app wants, and stored without metadata such as the location.
#pragma once

#include "engine/files/files.h"

namespace engine {

enum class PhotoResult { taken, cancelled, failed };

bool hasCamera();
bool hasPictureLibrary();

// Lets the child take or choose a picture, and writes it to `into` atomically. `done` is called later, once.
void takePhoto(const Path& into, std::function<void(PhotoResult)> done, int largestSide = 2048);  // in pixels
void choosePhoto(const Path& into, std::function<void(PhotoResult)> done, int largestSide = 2048);

// ---- For the window and tests: the sources of pictures ----

// Calls `answer` once, with the original picture file, or with nothing if the child has cancelled.
using PhotoSource = std::function<void(std::function<void(std::optional<Bytes> file)> answer)>;
struct PhotoSources {
  PhotoSource camera{}, library{};        // empty if not available
  std::function<bool()> cameraIsThere{};  // if empty, a camera is always connected
};
void setPhotoSources(PhotoSources sources);

PhotoSources devicePhotos();  // the device's sources: a camera screen and a chooser

}  // namespace engine
