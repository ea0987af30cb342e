#include "engine/window/window.h"

#include <signal.h>
#include <unistd.h>

#include <QApplication>
#include <QClipboard>
#include <QDesktopServices>
#include <QKeyEvent>
#include <QOpenGLContext>
#include <QScreen>
#include <QSocketNotifier>
#include <QStandardPaths>
#include <QThread>
#include <QTimer>
#include <QUrl>
#include <QWindow>
#include <atomic>
#include <cmath>
#include <deque>
#include <filesystem>
#include <future>
#include <latch>

#include "engine/base/events.h"
#include "engine/data/settings.h"
#include "engine/files/files.h"
#include "engine/paint/surface.h"
#include "engine/photos/photos.h"
#include "engine/screens/screens.h"
#include "engine/screens/system.h"
#include "engine/sound/sound.h"
#include "engine/stage/background.h"
#include "engine/stage/node.h"
#include "engine/text/field.h"
#include "engine/text/font.h"
#include "engine/text/typing.h"
#include "engine/time/time.h"
#include "engine/touch/hit_test.h"
#include "engine/touch/touch.h"

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;

// `handle` processes the events, one after the other. It ends with `scheduleNext`, which sets the timer for
// the next frame. While nothing moves and nothing is due, the process sleeps.
class Window : public QWindow {
 public:
  Window() {
    setSurfaceType(OpenGLSurface);
    QSurfaceFormat format;
    // Requests only the version that the app needs. On Wayland, a request for an unsupported version fails.
    format.setVersion(3, 1);
    format.setProfile(QSurfaceFormat::CoreProfile);
    format.setDepthBufferSize(0);
    format.setStencilBufferSize(0);
    setFormat(format);
    // Leaves room for the window's title bar and, on Wayland, for the desktop's panel.
    resize(QSize(int(canvasWidth), int(canvasHeight))
               .scaled(screen()->availableSize() * 0.9, Qt::KeepAspectRatio));
    setMinimumSize({320, 214});
    frameTimer_.setSingleShot(true);
    frameTimer_.setTimerType(Qt::PreciseTimer);
    QObject::connect(&frameTimer_, &QTimer::timeout, [this] {
      frameAt_ = Clock::now();
      handle([this] { paint(); }, true);
    });
    hiddenTimer_.setSingleShot(true);
    QObject::connect(&hiddenTimer_, &QTimer::timeout, [this] {
      // After a blocking call, this timer is due before Qt reports that the window has been seen again. So it
      // runs a second time, for a moment.
      if (hiddenTimer_.intervalAsDuration() > 100ms) return hiddenTimer_.start(100ms);
      handle([this] { setSuspended(true); });
    });
  }

  ~Window() override {
    setLoopHooks({});
    setPainter(nullptr);
  }

  // Returns false if there is no OpenGL, or only a version before 3.1.
  bool open() {
    create();
    context_.setFormat(requestedFormat());
    if (!context_.create() || !context_.makeCurrent(this)) return false;
    if (context_.format().version() < std::pair(3, 1)) return false;
    setPainter(makeGlPainter([this] { context_.makeCurrent(this); }));
    setLoopHooks({.wake =
                      [this] {
                        if (!wakePosted_.exchange(true))
                          QCoreApplication::postEvent(this, new QEvent(QEvent::User));
                      },
                  .beforeBlocking = [this] { paint(); },
                  .afterBlocking = [this] { dropsNewTouches_ = true; },
                  .failed = callbackFailed});
    show();
    clockAt_ = Clock::now();
    return true;
  }

  void handle(const std::function<void()>& act, bool isFrame = false) {
    if (handling_) return pendingActs_.push_back(act);  // called from the nested event loop of a dialog
    handling_ = true;
    advanceClock(isFrame);
    act();
    for (; !pendingActs_.empty(); pendingActs_.pop_front()) pendingActs_.front()();
    handling_ = false;
    scheduleNext();
  }

  void paint() {
    changed_ |= takeChanged();
    if (!changed_ || !isExposed()) return;
    QSize pixels = size() * devicePixelRatio();
    pixelsPerUnit = pixels.width() / canvasWidth;
    auto& painter = engine::painter();
    painter.begin({.framebuffer = context_.defaultFramebufferObject(),
                   .width = pixels.width(),
                   .height = pixels.height(),
                   .toPixels = {pixels.width() / canvasWidth, 0, 0, pixels.height() / canvasHeight, 0, 0},
                   .background = backgroundColour(),
                   .fromTop = false,
                   .still = false});
    paintStage(painter);
    changed_ = painter.end();
    context_.swapBuffers(this);
  }

 protected:
  QObject* focusObject() const override {
    QObject* field = typingTarget();
    return field ? field : QWindow::focusObject();
  }

  bool event(QEvent* event) override {
    switch (event->type()) {
      case QEvent::User:
        wakePosted_ = false;
        handle([] { runPosted(); });
        return true;
      case QEvent::TouchBegin:
      case QEvent::TouchUpdate:
      case QEvent::TouchEnd:
      case QEvent::TouchCancel:
        touchPoints(*static_cast<QTouchEvent*>(event));
        return true;
      case QEvent::WindowStateChange:
      case QEvent::Resize:  // a smaller window may get no Expose event
      case QEvent::Expose: {
        bool done = QWindow::event(event);
        changed_ = true;
        if (handling_)
          paint();
        else
          handle([this] {
            updateSuspension();
            paint();
          });
        return done;
      }
      default:
        return QWindow::event(event);
    }
  }

  void mousePressEvent(QMouseEvent* event) override { mouse(*event, Phase::began); }
  void mouseMoveEvent(QMouseEvent* event) override { mouse(*event, Phase::moved); }
  void mouseReleaseEvent(QMouseEvent* event) override { mouse(*event, Phase::ended); }

  void wheelEvent(QWheelEvent* event) override {
    constexpr double unitsPerDegree = 4;  // a notch of 15 degrees scrolls two lines
    QPointF position = event->position(), turned = -QPointF(event->angleDelta()) / 8 * unitsPerDegree;
    handle([=, this] {
      engine::wheelEvent(position.x() * canvasWidth / width(), position.y() * canvasHeight / height(),
                         turned.x(), turned.y());
    });
  }

  void keyPressEvent(QKeyEvent* event) override { key(*event, true); }
  void keyReleaseEvent(QKeyEvent* event) override { key(*event, false); }

 private:
  // Advances the app's clock to real time. Of the time that a long callback took, at most `longestFrame`
  // counts.
  void advanceClock(bool isFrame) {
    Ms passed = Clock::now() - clockAt_;
    if (isSuspended_ || (!isFrame && passed < frameTime())) return;
    // The app wakes up when something is due. If that was long ago, the whole process was stopped in the
    // meantime, for example by a debugger. That time doesn't count.
    if (auto due = timeUntilDue()) passed = std::min(passed, *due + longestFrame);
    clockAt_ = Clock::now();
    for (; passed > longestFrame; passed -= longestFrame) runFrame(longestFrame);
    runFrame(passed);
  }

  void scheduleNext() {
    clockAt_ = std::max(clockAt_, Clock::now() - longestFrame);
    // Touches that began during a blocking call arrive only now. They are dropped.
    if (std::exchange(dropsNewTouches_, false)) dropsTouchesUntil_ = Clock::now() + 20ms;
    if (quitting()) return QCoreApplication::quit();
    // An on-screen keyboard only opens or closes after the touch. KDE then resizes the window, which would
    // move everything under the finger. If the user has closed the keyboard, the end of typing is reported at
    // once, since KDE would open the keyboard again.
    QObject* field = typingTarget();
    const bool mustWait = isTouched_ && (field || QGuiApplication::inputMethod()->isVisible());
    if (field != typingTarget_ && !mustWait) {
      typingTarget_ = field;
      Q_EMIT focusObjectChanged(focusObject());
      // Otherwise KDE may leave the window as small as the on-screen keyboard has made it. When an alert over
      // the field has closed, the keyboard has to be shown again.
      if (!field)
        QGuiApplication::inputMethod()->hide();
      else if (canBeTypedInto(focusedField()))
        QGuiApplication::inputMethod()->show();
    }
    changed_ |= takeChanged();
    std::optional<Ms> due = timeUntilDue();
    if (changed_ && isExposed()) due = 0ms;
    if (!due || isSuspended_) return frameTimer_.stop();
    Ms wait = clockAt_ + *due - Clock::now(), next = frameAt_ + frameTime() - Clock::now();
    frameTimer_.start(
        std::chrono::milliseconds(int(std::ceil(std::clamp(std::max(wait, next), Ms(0), Ms(24h)).count()))));
  }

  // Returns the shortest time between frames: for 60 per second, or the closest rate that fits the display's
  // refresh rate. The result is 1 ms shorter than that, because each frame also waits for the display's
  // vertical sync.
  Ms frameTime() const {
    double perSecond = std::max(30.0, screen()->refreshRate());
    return Ms(1000 * std::max(1.0, std::round(perSecond / 60)) / perSecond - 1);
  }

  // The app is suspended if the window stays hidden for a second. On Wayland, Qt also reports it as hidden if
  // the desktop takes more than 100 ms for a frame.
  void updateSuspension() {
    const bool isHidden = windowStates() & Qt::WindowMinimized || (wasSeen_ && !isExposed());
    wasSeen_ |= isExposed();
    if (!isHidden) {
      hiddenTimer_.stop();
      setSuspended(false);
    } else if (!hiddenTimer_.isActive()) {
      hiddenTimer_.start(900ms);
    }
  }
  void setSuspended(bool suspended) {
    if (suspended == isSuspended_) return;
    if (suspended) systemEvent(SystemEvent::suspend);
    isSuspended_ = suspended;
    useSoundDevice(!suspended);
    clockAt_ = Clock::now();
    if (!suspended) systemEvent(SystemEvent::resume);
  }

  // Returns the time at which the event happened, not at which it is handled.
  static Ms timeOf(const QInputEvent& event) {
    return event.timestamp() ? Ms(double(event.timestamp())) : Ms(Clock::now().time_since_epoch());
  }
  // Returns false for touches that began during a blocking call, and for the second tap of a double tap if
  // the first one has opened another screen.
  bool isIntended(Ms time) {
    // The display server's timestamps have 32 bits and wrap around after fifty days, so the difference can be
    // negative.
    const bool isQuick = std::chrono::abs(time - pressedAt_) < quickTap;
    if (Clock::now() < dropsTouchesUntil_ || (isQuick && pressedOn_ != currentScreen())) return false;
    pressedAt_ = time;
    pressedOn_ = currentScreen();
    return true;
  }
  void touch(const QInputEvent& event, int id, Phase phase, QPointF position) {
    handle([=, this, time = timeOf(event)] {
      // Movements don't count, because a thumb may rest on the edge of the screen all the time.
      if (phase != Phase::moved) isTouched_ = id && phase == Phase::began;
      if (phase == Phase::began) fieldBeforeTouch_ = focusedField();
      if (phase == Phase::began && !isIntended(time)) return;
      engine::touchEvent(id, phase, position.x() * canvasWidth / width(),
                         position.y() * canvasHeight / height());
    });
  }
  void mouse(const QMouseEvent& event, Phase phase) {
    bool left = phase == Phase::moved ? event.buttons() & Qt::LeftButton : event.button() == Qt::LeftButton;
    const bool isPen = event.deviceType() == QInputDevice::DeviceType::Stylus;
    if (left) touch(event, isPen ? -1 : 0, phase, event.position());
  }
  void touchPoints(const QTouchEvent& event) {
    // The desktop has taken all touches for a gesture of its own. This event contains no touch points.
    if (event.type() == QEvent::TouchCancel)
      return handle([this] {
        isTouched_ = false;
        cancelTouches();
        // On GNOME, a swipe from the bottom edge opens the on-screen keyboard. The field must keep the focus,
        // unless the touch has opened an alert or something else that covers the field.
        if (isReachable(fieldBeforeTouch_, centreX, centreY)) fieldBeforeTouch_.focus();
      });
    for (auto& point : event.points()) {
      if (point.state() == QEventPoint::Stationary) continue;
      Phase phase = point.state() == QEventPoint::Pressed    ? Phase::began
                    : point.state() == QEventPoint::Released ? Phase::ended
                                                             : Phase::moved;
      touch(event, point.id() + 1, phase, point.position());
    }
  }

  void key(const QKeyEvent& event, bool down) {
    if (event.key() == Qt::Key_F11) {
      if (!down || event.isAutoRepeat()) return;
      if (windowStates() & Qt::WindowFullScreen) return showNormal();
      return showFullScreen();
    }
    if (event.isAutoRepeat() && !typingTarget()) return;  // keys only repeat in text fields
    Key key{keyName(event.key()), down, bool(event.modifiers() & Qt::ShiftModifier),
            bool(event.modifiers() & Qt::ControlModifier), bool(event.modifiers() & Qt::AltModifier)};
    handle([key, text = event.text().toStdString()] { typeKey(key, text); });
  }

  QOpenGLContext context_;
  QTimer frameTimer_, hiddenTimer_;
  Clock::time_point clockAt_ = Clock::now(), frameAt_{}, dropsTouchesUntil_{};
  Ms pressedAt_{-500};
  std::string pressedOn_;
  bool handling_ = false, dropsNewTouches_ = false, changed_ = true, isSuspended_ = false, wasSeen_ = false,
       isTouched_ = false;
  std::atomic<bool> wakePosted_ = false;
  std::deque<std::function<void()>> pendingActs_;
  QObject* typingTarget_ = nullptr;
  Field fieldBeforeTouch_;
};

Window* theWindow = nullptr;

// If there is no display, Qt prints a long message and aborts. This prints a short one and exits instead.
void exitWithoutDisplay(QtMsgType kind, const QMessageLogContext&, const QString&) {
  if (kind != QtFatalMsg) return;
  print("There is no display to open the window on.");
  std::_Exit(1);
}

// Quits properly on the signals that logging out, a service manager or Ctrl+C send.
int signalPipe[2];
void quitOnSignals(Window& window) {
  signal(SIGPIPE, SIG_IGN);  // sent when the reader of the log has exited
  if (pipe(signalPipe) != 0) return;
  for (int number : {SIGTERM, SIGINT, SIGHUP})
    signal(number, [](int) {
      if (write(signalPipe[1], "", 1) < 0) std::_Exit(1);
    });
  auto* notifier = new QSocketNotifier(signalPipe[0], QSocketNotifier::Read, &window);
  QObject::connect(notifier, &QSocketNotifier::activated, [&window] { window.handle(quit); });
}

SystemFunctions desktopFunctions() {
  return {.openAddress =
              [](const std::string& address) {
                return QDesktopServices::openUrl(QUrl(QString::fromStdString(address)));
              },
          .copyText =
              [](const std::string& text) {
                QGuiApplication::clipboard()->setText(QString::fromStdString(text));
              },
          .copiedText = [] { return QGuiApplication::clipboard()->text().toStdString(); }};
}

void prepareFolders() {
  std::string folder = dataHome();
  // Other users of this machine must not read what children write.
  std::error_code failed;
  std::filesystem::create_directories(folder, failed);
  if (!failed) std::filesystem::permissions(folder, std::filesystem::perms::owner_all, failed);
  if (failed) print("Can't protect " + folder + ": " + failed.message());
  setFolders({.resources = QCoreApplication::applicationDirPath().toStdString() + "/resources",
              .documents = folder + "/documents",
              .caches = folder + "/caches",
              .temporary = folder + "/temporary",
              .pictures = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation).toStdString()});
}

std::latch ended(1);
void exitOnce() {
  static bool done = false;
  if (std::exchange(done, true)) return;
  systemEvent(SystemEvent::exit);
  ended.count_down();
}

// Exits properly when Qt prints that the Wayland connection is lost, for example because the user logs out.
// Otherwise Qt would end the process immediately or, on some desktops, reconnect without ever showing the
// window again.
QtMessageHandler defaultHandler;
void exitOnLostDisplay(QtMsgType kind, const QMessageLogContext& where, const QString& text) {
  defaultHandler(kind, where, text);
  if (!text.startsWith("The Wayland connection")) return;
  if (QThread::currentThread() == qApp->thread()) {
    exitOnce();
    std::_Exit(1);
  }
  raise(SIGTERM);
  ended.wait();
}

}  // namespace

int runApp(AppSetup setup) {
  QCoreApplication::setAttribute(Qt::AA_CompressHighFrequencyEvents, false);  // report every touch movement
  // On GNOME, Qt would otherwise load GTK, which ends the process without saving if the display is lost.
  QGuiApplication::setDesktopSettingsAware(false);
  defaultHandler = qInstallMessageHandler(exitWithoutDisplay);
  int count = 1;
  char name[] = "storymint";
  char* arguments[] = {name, nullptr};
  QApplication qt(count, arguments);
  qInstallMessageHandler(exitOnLostDisplay);

  Window window;
  theWindow = &window;
  window.setTitle(QString::fromStdString(setup.title));
  prepareFolders();
  std::vector<PreloadedPicture> preloaded;
  pixelsPerUnit = window.width() * window.devicePixelRatio() / canvasWidth;
  auto preloading = std::async(std::launch::async, [&] {
    for (auto& [file, isEnlarged] : setup.pictures) preloaded.push_back(preloadPicture(file, isEnlarged));
    letterFont();  // the first call scans all fonts
  });
  if (!setup.icon.empty()) window.setIcon(QIcon(QString::fromStdString(fullPath(setup.icon).value_or(""))));
  if (!window.open()) {
    // Some GPUs lack OpenGL 3.1. Restart with software rendering, which has to be selected before the start.
    if (setup.arguments && !std::getenv("LIBGL_ALWAYS_SOFTWARE") &&
        setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1) == 0)
      execvp(setup.arguments[0], setup.arguments);
    print("The window can't be opened, since OpenGL 3.1 is missing.");
    return 1;
  }
  setSystemFunctions(desktopFunctions());
  setPhotoSources(devicePhotos());
  useSoundDevice(true);
  quitOnSignals(window);
  if (!openSettings(defaultSettingsFile())) print("The app runs without its settings.");
  preloading.get();
  window.handle([&] {
    guarded(setup.start);
    systemEvent(SystemEvent::start);
  });
  preloaded.clear();  // the screen uses them now
  // When the connection to an X11 display is lost, Qt calls exit(). This object then still sends
  // SystemEvent::exit. It is thread-local, so that this happens before the static objects of the app's
  // modules are destroyed.
  struct AtEnd {
    ~AtEnd() { exitOnce(); }
  };
  [[maybe_unused]] static thread_local AtEnd atEnd;
  // Shows the first screen before exec() searches for the desktop's accessibility services.
  if (!quitting()) QCoreApplication::processEvents();
  if (!quitting()) QApplication::exec();
  exitOnce();
  // The app has ended. If Qt loses the display during its own shutdown, this is no longer an error.
  qInstallMessageHandler(defaultHandler);
  useSoundDevice(false);
  theWindow = nullptr;
  return 0;
}

void paintWindow() {
  if (theWindow) theWindow->paint();
}

}  // namespace engine
