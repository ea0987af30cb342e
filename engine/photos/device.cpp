// The device's sources of pictures: the camera and the picture folder. The camera's libraries are many and
// large, so they are loaded only when the app first uses the camera or asks whether there is one.
#include <QCoreApplication>
#include <QLibrary>

#include "engine/photos/photos.h"

namespace engine {

void choosePicture(std::function<void(std::optional<Bytes>)> answer);  // chooser.cpp

namespace {

const PhotoSources& camera() {
  static PhotoSources sources = [] {
    PhotoSources camera;
    QLibrary library(QCoreApplication::applicationDirPath() + "/storymint_camera");
    if (auto fill = reinterpret_cast<void (*)(PhotoSources&)>(library.resolve("fillCamera")))
      fill(camera);
    else
      print("The camera can't be used: " + library.errorString().toStdString());
    return camera;
  }();
  return sources;
}

}  // namespace

PhotoSources devicePhotos() {
  return {.camera = [](auto answer) { camera().camera(std::move(answer)); },
          .library = choosePicture,
          .cameraIsThere = [] { return camera().cameraIsThere && camera().cameraIsThere(); }};
}

}  // namespace engine
