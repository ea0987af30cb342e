// The camera screen: a mirrored preview, and a round button that takes the picture. It is a library
// of its own, which is loaded when it is first used.
#include <QBuffer>
#include <QCamera>
#include <QCameraDevice>
#include <QMediaCaptureSession>
#include <QMediaDevices>
#include <QVideoFrame>
#include <QVideoSink>

#include "engine/photos/dialog.h"

namespace engine {
namespace {

bool isGrey(const QCameraFormat& format) {
  const auto pixels = format.pixelFormat();
  return pixels == QVideoFrameFormat::Format_Y8 || pixels == QVideoFrameFormat::Format_Y16;
}

// Returns the format with the highest resolution of those with at most 2048 pixels on each side and at least
// 15 frames per second. Any format with colours is better than a grey one.
QCameraFormat bestFormat(const QCameraDevice& device) {
  auto quality = [](const QCameraFormat& format) {
    return std::tuple(!format.isNull(), !isGrey(format),
                      format.resolution().width() * format.resolution().height());
  };
  QCameraFormat best;
  for (auto& format : device.videoFormats()) {
    const QSize size = format.resolution();
    if (format.maxFrameRate() >= 15 && std::max(size.width(), size.height()) <= 2048 &&
        quality(format) > quality(best))
      best = format;
  }
  return best;
}

// Returns the first camera with colours, or else an infrared camera. Ignores a camera without any format that
// Qt can use, such as a virtual camera that is switched off.
QCameraDevice findCamera() {
  QCameraDevice grey;
  for (auto& device : QMediaDevices::videoInputs())
    for (auto& format : device.videoFormats()) {
      if (!isGrey(format)) return device;
      if (grey.isNull()) grey = device;
    }
  return grey;
}

class CameraScreen : public PhotoDialog {
 public:
  explicit CameraScreen(PhotoAnswer answer)
      : PhotoDialog("Smile!", std::move(answer)), camera_(findCamera()) {
    shutter_->setObjectName("shutter");
    shutter_->setEnabled(false);
    all->addWidget(mirror_, 1);
    all->addWidget(shutter_, 0, Qt::AlignCenter);
    connect(shutter_, &QPushButton::clicked, [this] {
      QBuffer file;
      file.open(QBuffer::WriteOnly);
      mirror_->frame().save(&file, "JPEG", 95);
      take(file.data().toStdString());
    });
    connect(&sink_, &QVideoSink::videoFrameChanged, [this](const QVideoFrame& frame) {
      mirror_->show(frame.toImage());
      shutter_->setEnabled(true);
    });
    connect(
        &camera_, &QCamera::errorOccurred, this,
        [this] {
          qWarning("The camera gives no picture: %s", qUtf8Printable(camera_.errorString()));
          findChild<QLabel*>()->setText("Another program may be using the camera.");
        },
        Qt::QueuedConnection);
    if (auto format = bestFormat(camera_.cameraDevice()); !format.isNull()) camera_.setCameraFormat(format);
    session_.setCamera(&camera_);
    session_.setVideoSink(&sink_);
    camera_.start();
    openOverApp();
  }

 private:
  VideoView* mirror_ = new VideoView(true);
  QPushButton* shutter_ = new QPushButton;
  QVideoSink sink_;
  QCamera camera_;
  QMediaCaptureSession session_;
};

}  // namespace
}  // namespace engine

extern "C" void fillCamera(engine::PhotoSources& sources) {
  qputenv("QT_MEDIA_BACKEND", "ffmpeg");  // the backend that needs no further packages
  sources.cameraIsThere = [] { return !engine::findCamera().isNull(); };
  sources.camera = [](engine::PhotoAnswer answer) { new engine::CameraScreen(std::move(answer)); };
}
