// The base class of three dialogs: the picture chooser, the camera screen and the film player. It gives them
// the same style, and a window that covers the app's window.
#pragma once

#include <QBoxLayout>
#include <QDialog>
#include <QGuiApplication>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QWindow>

#include "engine/photos/photos.h"

namespace engine {

using PhotoAnswer = std::function<void(std::optional<Bytes>)>;

// Shows the latest frame of a video as large as it fits; `mirrored` flips it, as in a mirror.
class VideoView : public QWidget {
 public:
  explicit VideoView(bool mirrored = false) : mirrored_(mirrored) {}
  void show(const QImage& frame) {
    frame_ = frame;
    update();
  }
  const QImage& frame() const { return frame_; }

 protected:
  void paintEvent(QPaintEvent*) override {
    if (frame_.isNull()) return;
    QRect target({}, frame_.size().scaled(size(), Qt::KeepAspectRatio));
    target.moveCenter(rect().center());
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    if (mirrored_) {
      painter.translate(width(), 0);
      painter.scale(-1, 1);
    }
    painter.drawImage(target, frame_);
  }

 private:
  bool mirrored_;
  QImage frame_;
};

// A dialog with a title, a "Cancel" button, and room for more below. If it is closed without a picture, it
// calls `answer` with `std::nullopt`.
class PhotoDialog : public QDialog {
 public:
  PhotoDialog(const QString& title, PhotoAnswer answer) : top(new QGridLayout), all(new QVBoxLayout(this)) {
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(title);
    setStyleSheet(look);
    auto* cancel = new QPushButton("Cancel");
    cancel->setObjectName("cancel");
    cancel->setAutoDefault(false);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
    top->addWidget(new QLabel(title), 0, 1);
    top->addWidget(cancel, 0, 2, Qt::AlignRight);
    top->setColumnStretch(0, 1);
    top->setColumnStretch(2, 1);
    all->setContentsMargins(20, 16, 20, 20);
    all->setSpacing(14);
    all->addLayout(top);
    connect(this, &QDialog::finished, [this, answer = std::move(answer)] { answer(std::move(picture)); });
  }

  void openOverApp() {
    resize(1024, 684);
    winId();
    if (QWindow* app = QGuiApplication::focusWindow()) {
      windowHandle()->setTransientParent(app);
      setGeometry(app->geometry());
      // If the app is in full screen, the dialog has to be, too. Otherwise it would get a title bar, which
      // would push its buttons off the screen.
      setWindowState(app->windowStates());
    }
    open();
  }

  void take(Bytes file) {
    picture = std::move(file);
    accept();
  }

 protected:
  QGridLayout* top;
  QVBoxLayout* all;

 private:
  std::optional<Bytes> picture;

  static constexpr auto look = R"(
    QDialog { background: #fff8e8; }
    * { font-family: Andika; font-size: 20px; color: #3b3424; }
    QLabel { font-size: 28px; font-weight: bold; }
    QPushButton { border-radius: 22px; padding: 8px 28px; min-height: 30px; font-weight: bold; color: white;
                  background: #2f7fc1; }
    QPushButton:disabled { background: #fff8e8; color: #fff8e8; }
    #cancel { background: #cf3f32; }
    #shutter { background: #cf3f32; border: 8px solid white; border-radius: 40px; padding: 0;
               min-width: 64px; min-height: 64px; }
    #shutter:disabled { background: #f0d9a0; }
    QListView { background: white; border: 3px solid #f0d9a0; border-radius: 18px; padding: 10px; font-size: 15px; }
    QListView::item { border-radius: 12px; padding: 6px; }
    QListView::item:hover { background: #fff1cc; }
    QListView::item:selected { background: #ffd966; color: #3b3424; }
    QScrollBar { background: transparent; width: 14px; }
    QScrollBar::handle { background: #f0d9a0; border-radius: 7px; min-height: 60px; }
    QScrollBar::add-line, QScrollBar::sub-line { height: 0; })";
};

}  // namespace engine
