// Pictures that the child brings along: from the camera, or from the folder of the own pictures. They are
// turned upright, stored no larger than the app wants them, and no longer tell where they were taken.
#pragma once

#include "engine/files/files.h"

namespace engine {

enum class Photo { taken, cancelled, failed };

bool hasCamera();
bool hasPictureLibrary();

// The file is complete, or nothing has changed. `done` comes later, once.
void takePhoto(const Path& into, std::function<void(Photo)> done, int largestSide = 2048);  // in pixels
void choosePhoto(const Path& into, std::function<void(Photo)> done, int largestSide = 2048);

// ---- For the window and tests: who brings the pictures ----

// Answers once, with a picture file as it is, or with nothing when the child changed its mind.
using PhotoSource = std::function<void(std::function<void(std::optional<Bytes> file)> answer)>;
struct PhotoSources {
  PhotoSource camera{}, library{};        // none: there is no such thing
  std::function<bool()> cameraIsThere{};  // asked at first use, when it may also turn out to be missing
};
void setPhotoSources(PhotoSources sources);

PhotoSources devicePhotos();  // the real ones: a camera screen, and a chooser

}  // namespace engine
