// Pictures that the child brings along: from the camera, or from the folder of the own pictures. They are
// turned upright and stored no larger than 2048 pixels a side.
#pragma once

#include "engine/files/files.h"

namespace engine {

enum class Photo { taken, cancelled, failed };

bool hasCamera();
bool hasPictureLibrary();
void takePhoto(const Path& into, std::function<void(Photo)> done);
void choosePhoto(const Path& into, std::function<void(Photo)> done);

}  // namespace engine
