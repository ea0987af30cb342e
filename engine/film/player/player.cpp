// The film player: the film, and below it a button to pause it and a bar for the position.
#include <QAudioDevice>
#include <QAudioOutput>
#include <QMediaDevices>
#include <QMediaPlayer>
#include <QSlider>
#include <QUrl>
#include <QVideoFrame>
#include <QVideoSink>

#include "engine/photos/dialog.h"

namespace engine {
namespace {

class FilmWindow : public PhotoDialog {
 public:
  FilmWindow(const std::string& file, std::function<void()> closed)
      : PhotoDialog("Watch and learn", [closed = std::move(closed)](auto) { closed(); }) {
    findChild<QPushButton*>("cancel")->setText("Close");
    all->addWidget(screen_, 1);
    auto* controls = new QHBoxLayout;
    controls->addWidget(button_);
    controls->addWidget(bar_, 1);
    all->addLayout(controls);
    button_->setMinimumWidth(150);

    // Without an audio device, an audio output would crash the program as soon as a film has sound.
    if (auto device = QMediaDevices::defaultAudioOutput(); !device.isNull())
      player_.setAudioOutput(new QAudioOutput(device, this));
    player_.setVideoSink(&sink_);
    connect(&sink_, &QVideoSink::videoFrameChanged,
            [this](const QVideoFrame& frame) { screen_->show(frame.toImage()); });
    connect(&player_, &QMediaPlayer::durationChanged,
            [this](qint64 length) { bar_->setMaximum(int(length)); });
    connect(&player_, &QMediaPlayer::positionChanged, [this](qint64 position) {
      if (!bar_->isSliderDown()) bar_->setValue(int(position));
    });
    connect(&player_, &QMediaPlayer::playbackStateChanged,
            [this](auto state) { button_->setText(state == QMediaPlayer::PlayingState ? "Pause" : "Play"); });
    connect(button_, &QPushButton::clicked, [this] {
      player_.playbackState() == QMediaPlayer::PlayingState ? player_.pause() : player_.play();
    });
    connect(bar_, &QSlider::sliderMoved, [this](int position) { player_.setPosition(position); });
    connect(
        &player_, &QMediaPlayer::errorOccurred, this,
        [this](auto, const QString& why) {
          qWarning("The film can't be played: %s", qUtf8Printable(why));
          findChild<QLabel*>()->setText("This film can't be shown.");
        },
        Qt::QueuedConnection);
    player_.setSource(QUrl::fromLocalFile(QString::fromStdString(file)));
    player_.play();
    openOverApp();
  }

 private:
  VideoView* screen_ = new VideoView;
  QPushButton* button_ = new QPushButton("Pause");
  QSlider* bar_ = new QSlider(Qt::Horizontal);
  QVideoSink sink_;
  QMediaPlayer player_;
};

}  // namespace
}  // namespace engine

extern "C" void playFilmFile(const std::string& file, std::function<void()> closed) {
  qputenv("QT_MEDIA_BACKEND", "ffmpeg");  // the backend that needs no further packages
  new engine::FilmWindow(file, std::move(closed));
}
