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
#include "engine/stage/ground.h"
#include "engine/stage/node.h"
#include "engine/text/font.h"
#include "engine/text/typing.h"
#include "engine/time/time.h"
#include "engine/touch/touch.h"

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;

// Everything that happens to the app comes through `handle`, one after the other, and ends in `rest`, which
// says when to wake up next. While nothing moves and nothing is due, nothing wakes it.
class Window : public QWindow {
 public:
  Window() {
    setSurfaceType(OpenGLSurface);
    QSurfaceFormat format;
    format.setVersion(3, 1);  // on Wayland, who asks for more than there is gets none
    format.setProfile(QSurfaceFormat::CoreProfile);
    format.setDepthBufferSize(0);
    format.setStencilBufferSize(0);
    setFormat(format);
    QSize room = screen()->availableSize() * 0.95;
    resize(QSize(int(canvasWidth), int(canvasHeight))
               .boundedTo(QSize(int(canvasWidth), int(canvasHeight)).scaled(room, Qt::KeepAspectRatio)));
    setMinimumSize({320, 214});
    frame_.setSingleShot(true);
    frame_.setTimerType(Qt::PreciseTimer);
    QObject::connect(&frame_, &QTimer::timeout, [this] {
      frameAt_ = Clock::now();
      handle([this] { paint(); }, true);
    });
  }

  ~Window() override {
    setLoopHooks({});
    setPainter(nullptr);
  }

  // False: there is no OpenGL, or one that knows too little.
  bool open() {
    create();
    context_.setFormat(requestedFormat());
    if (!context_.create() || !context_.makeCurrent(this)) return false;
    if (context_.format().version() < std::pair(3, 1)) return false;
    setPainter(openGlPainter([this] { context_.makeCurrent(this); }));
    setLoopHooks({.wake =
                      [this] {
                        if (!woken_.exchange(true))
                          QCoreApplication::postEvent(this, new QEvent(QEvent::User));
                      },
                  .beforeBlocking = [this] { paint(); },
                  .afterBlocking = [this] { deaf_ = true; },
                  .failed = callbackFailed});
    show();
    clockAt_ = Clock::now();
    return true;
  }

  void handle(const std::function<void()>& act, bool isFrame = false) {
    if (handling_)
      return waiting_.push_back(act);  // from the event loop of a dialog that a callback has opened
    handling_ = true;
    passTime(isFrame);
    act();
    for (; !waiting_.empty(); waiting_.pop_front()) waiting_.front()();
    handling_ = false;
    rest();
  }

  void paint() {
    changed_ |= takeChanged();
    if (!changed_ || !isExposed()) return;
    QSize pixels = size() * devicePixelRatio();
    auto& painter = engine::painter();
    painter.begin({.framebuffer = context_.defaultFramebufferObject(),
                   .width = pixels.width(),
                   .height = pixels.height(),
                   .toPixels = {pixels.width() / canvasWidth, 0, 0, pixels.height() / canvasHeight, 0, 0},
                   .ground = groundColour(),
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
        woken_ = false;
        handle([] { runPosted(); });
        return true;
      case QEvent::TouchBegin:
      case QEvent::TouchUpdate:
      case QEvent::TouchEnd:
      case QEvent::TouchCancel:
        fingers(*static_cast<QTouchEvent*>(event));
        return true;
      case QEvent::WindowStateChange:
      case QEvent::Resize:  // a window that has shrunk need not be exposed anew
      case QEvent::Expose: {
        bool done = QWindow::event(event);
        changed_ = true;
        if (handling_)
          paint();
        else
          handle([this] {
            sleepOrWake();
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
    constexpr double unitsADegree = 4;  // a notch of 15 degrees is two lines
    QPointF at = event->position(), turned = -QPointF(event->angleDelta()) / 8 * unitsADegree;
    handle([=, this] {
      engine::wheelEvent(at.x() * canvasWidth / width(), at.y() * canvasHeight / height(), turned.x(),
                         turned.y());
    });
  }

  void keyPressEvent(QKeyEvent* event) override { key(*event, true); }
  void keyReleaseEvent(QKeyEvent* event) override { key(*event, false); }

 private:
  // The clock follows real time, except that a callback that took long leaves at most one frame behind it.
  void passTime(bool isFrame) {
    Ms passed = Clock::now() - clockAt_;
    if (asleep_ || (!isFrame && passed < frameTime())) return;
    // What is due wakes the app: when that is long past, the process itself has stood still.
    if (auto due = untilDue()) passed = std::min(passed, *due + longestFrame);
    clockAt_ = Clock::now();
    for (; passed > longestFrame; passed -= longestFrame) passFrame(longestFrame);
    passFrame(passed);
  }

  void rest() {
    clockAt_ = std::max(clockAt_, Clock::now() - longestFrame);
    // Touches that began while a call was blocking come in only now.
    if (std::exchange(deaf_, false)) deafUntil_ = Clock::now() + 20ms;
    if (quitting()) return QCoreApplication::quit();
    if (QObject* field = typingTarget(); field != typedInto_) {
      typedInto_ = field;
      Q_EMIT focusObjectChanged(focusObject());
    }
    changed_ |= takeChanged();
    std::optional<Ms> due = untilDue();
    if (changed_ && isExposed()) due = 0ms;
    if (!due || asleep_) return frame_.stop();
    Ms wait = clockAt_ + *due - Clock::now(), next = frameAt_ + frameTime() - Clock::now();
    frame_.start(
        std::chrono::milliseconds(int(std::ceil(std::clamp(std::max(wait, next), Ms(0), Ms(24h)).count()))));
  }

  // 60 frames a second, or what comes next to it on the screen's own rhythm, which ends the wait exactly.
  Ms frameTime() const {
    double perSecond = std::max(30.0, screen()->refreshRate());
    return Ms(1000 * std::max(1.0, std::round(perSecond / 60)) / perSecond - 1);
  }

  void sleepOrWake() {
    bool hidden = windowStates() & Qt::WindowMinimized || (wasSeen_ && !isExposed());
    wasSeen_ |= isExposed();
    if (hidden == asleep_) return;
    if (hidden) systemEvent(SystemEvent::suspend);
    asleep_ = hidden;
    useSoundDevice(!hidden);
    clockAt_ = Clock::now();
    if (!hidden) systemEvent(SystemEvent::resume);
  }

  // When it happened, however late the app comes to it.
  static Ms timeOf(const QInputEvent& event) {
    return event.timestamp() ? Ms(double(event.timestamp())) : Ms(Clock::now().time_since_epoch());
  }
  // The second tap of a double tap isn't for the screen that the first one has opened.
  bool isMeant(Ms time) {
    // Displays count in 32 bits: after fifty days they begin again.
    const bool isQuick = std::chrono::abs(time - pressedAt_) < quickTap;
    if (Clock::now() < deafUntil_ || (isQuick && pressedOn_ != currentScreen())) return false;
    pressedAt_ = time;
    pressedOn_ = currentScreen();
    return true;
  }
  void touch(const QInputEvent& event, int id, Phase phase, QPointF at) {
    handle([=, this, time = timeOf(event)] {
      if (phase == Phase::began && !isMeant(time)) return;
      engine::touchEvent(id, phase, at.x() * canvasWidth / width(), at.y() * canvasHeight / height());
    });
  }
  void mouse(const QMouseEvent& event, Phase phase) {
    bool left = phase == Phase::moved ? event.buttons() & Qt::LeftButton : event.button() == Qt::LeftButton;
    if (left) touch(event, 0, phase, event.position());
  }
  void fingers(const QTouchEvent& event) {
    // The desktop takes all fingers for a gesture of its own: Qt names none then.
    if (event.type() == QEvent::TouchCancel) return handle(dropTouches);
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
    if (event.isAutoRepeat() && !typingTarget()) return;  // only what is typed repeats
    Key key{keyName(event.key()), down, bool(event.modifiers() & Qt::ShiftModifier),
            bool(event.modifiers() & Qt::ControlModifier), bool(event.modifiers() & Qt::AltModifier)};
    handle([key, text = event.text().toStdString()] { typeKey(key, text); });
  }

  QOpenGLContext context_;
  QTimer frame_;
  Clock::time_point clockAt_ = Clock::now(), frameAt_{}, deafUntil_{};
  Ms pressedAt_{-500};
  std::string pressedOn_;
  bool handling_ = false, deaf_ = false, changed_ = true, asleep_ = false, wasSeen_ = false;
  std::atomic<bool> woken_ = false;
  std::deque<std::function<void()>> waiting_;
  QObject* typedInto_ = nullptr;
};

Window* theWindow = nullptr;

// Qt ends the process when it finds no display, and says so in a paragraph.
void endWithoutDisplay(QtMsgType kind, const QMessageLogContext&, const QString&) {
  if (kind != QtFatalMsg) return;
  print("There is no display to open the window on.");
  std::_Exit(1);
}

// Logging out, a service manager or Ctrl+C ask the process to end by a signal.
int signalled[2];
void endBySignals(Window& window) {
  signal(SIGPIPE, SIG_IGN);  // when nobody reads the log any more
  if (pipe(signalled) != 0) return;
  for (int number : {SIGTERM, SIGINT, SIGHUP})
    signal(number, [](int) {
      if (write(signalled[1], "", 1) < 0) std::_Exit(1);
    });
  auto* heard = new QSocketNotifier(signalled[0], QSocketNotifier::Read, &window);
  QObject::connect(heard, &QSocketNotifier::activated, [&window] { window.handle(quit); });
}

void openFolders() {
  std::string own = dataHome();
  // What children write is nobody else's on this machine.
  std::error_code failed;
  std::filesystem::create_directories(own, failed);
  if (!failed) std::filesystem::permissions(own, std::filesystem::perms::owner_all, failed);
  if (failed) print("Can't protect " + own + ": " + failed.message());
  setFolders({.resources = QCoreApplication::applicationDirPath().toStdString() + "/resources",
              .documents = own + "/documents",
              .caches = own + "/caches",
              .temporary = own + "/temporary",
              .pictures = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation).toStdString()});
}

std::latch ended(1);
void exitOnce() {
  static bool done = false;
  if (std::exchange(done, true)) return;
  systemEvent(SystemEvent::exit);
  ended.count_down();
}

// When Wayland's display is taken away, as by logging out, Qt says so and then ends the process on the spot.
// On some desktops it looks for another one first, and there the window would never show again.
QtMessageHandler usualMessages;
void endBeforeQt(QtMsgType kind, const QMessageLogContext& where, const QString& text) {
  usualMessages(kind, where, text);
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
  QCoreApplication::setAttribute(Qt::AA_CompressHighFrequencyEvents, false);  // every move of a finger counts
  usualMessages = qInstallMessageHandler(endWithoutDisplay);
  int count = 1;
  char name[] = "storymint";
  char* words[] = {name, nullptr};
  QApplication qt(count, words);
  qInstallMessageHandler(endBeforeQt);

  Window window;
  theWindow = &window;
  window.setTitle(QString::fromStdString(setup.title));
  openFolders();
  std::vector<Prepared> prepared;
  auto preparing = std::async(std::launch::async, [&, isSharp = window.devicePixelRatio() > 1] {
    for (auto& [file, isEnlarged] : setup.pictures)
      prepared.push_back(preparePicture(file, isEnlarged || isSharp));
    letterFont();  // the first ones cost a look at all fonts
  });
  if (!setup.icon.empty()) window.setIcon(QIcon(QString::fromStdString(onDisk(setup.icon).value_or(""))));
  if (!window.open()) {
    // Small and old computers' graphics know less. There the processor paints, when told at the start.
    if (setup.words && !std::getenv("LIBGL_ALWAYS_SOFTWARE") && setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1) == 0)
      execvp(setup.words[0], setup.words);
    print("There is no OpenGL 3.1 to paint the window with.");
    return 1;
  }
  setNeighbours({.openAddress =
                     [](const std::string& address) {
                       return QDesktopServices::openUrl(QUrl(QString::fromStdString(address)));
                     },
                 .copyText =
                     [](const std::string& text) {
                       QGuiApplication::clipboard()->setText(QString::fromStdString(text));
                     },
                 .copiedText = [] { return QGuiApplication::clipboard()->text().toStdString(); }});
  setPhotoSources(devicePhotos());
  useSoundDevice(true);
  endBySignals(window);
  if (!openSettings(usualSettingsFile())) print("The app runs without its settings.");
  preparing.get();
  window.handle([&] {
    guarded(setup.start);
    systemEvent(SystemEvent::start);
  });
  prepared.clear();  // the screen has them
  // A display that is taken away ends the process from within Qt. What belongs to a thread ends before what
  // the app's modules keep.
  struct AtEnd {
    ~AtEnd() { exitOnce(); }
  };
  [[maybe_unused]] static thread_local AtEnd atEnd;
  // The first screen shows before exec() looks for the desktop's reading aids.
  if (!quitting()) QCoreApplication::processEvents();
  if (!quitting()) QApplication::exec();
  exitOnce();
  qInstallMessageHandler(usualMessages);  // Qt may lose its display while it is taken down itself
  useSoundDevice(false);
  theWindow = nullptr;
  return 0;
}

void paintWindow() {
  if (theWindow) theWindow->paint();
}

}  // namespace engine
