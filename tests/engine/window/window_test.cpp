// Tests of the real window, on a virtual display.
#include "engine/window/window.h"

#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QtGui/qtestsupport_gui.h>
#include <QAbstractItemModel>
#include <QAccessible>
#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPixmap>
#include <QPointingDevice>
#include <QScreen>
#include <QTimer>
#include <QWindow>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/base/events.h"
#include "engine/paint/surface.h"
#include "engine/text/field.h"

using namespace engine;

extern "C" void __lsan_disable() __attribute__((weak));
extern "C" void __lsan_enable() __attribute__((weak));

// Runs the app until it quits, and returns its exit code. At the end Qt unloads its platform plugin, but
// doesn't free all of the plugin's memory. The leak check would report this, so it is disabled while the app
// runs.
int runUntilQuit(std::function<void()> start) {
  if (__lsan_disable) __lsan_disable();
  const int code = runApp({.title = "Test", .start = std::move(start)});
  if (__lsan_enable) __lsan_enable();
  return code;
}

// Sends the window a tap. `time` is the display server's timestamp in ms, by which the app recognizes double
// taps.
void tap(quint64 time) {
  for (auto kind : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
    const bool down = kind == QEvent::MouseButtonPress;
    const QPointF at(100, 100);
    auto* event =
        new QMouseEvent(kind, at, at, Qt::LeftButton, down ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
    event->setTimestamp(time);
    QCoreApplication::postEvent(QGuiApplication::topLevelWindows().front(), event);
  }
}

// Returns whether the display shows the window with this width, and with the blue strip at its right edge.
bool showsAll(int width) {
  QWindow* window = QGuiApplication::topLevelWindows().front();
  const QImage seen = window->screen()->grabWindow(window->winId()).toImage();
  return seen.width() == width && seen.pixelColor(width - 2, seen.height() / 2) == QColor(0, 0, 255);
}

struct Window : testing::Test {
  void SetUp() override {
    int answer[2];
    ASSERT_EQ(pipe(answer), 0);
    server = fork();
    if (server == 0) {
      prctl(PR_SET_PDEATHSIG, SIGTERM);  // Xvfb ends when the test ends or crashes
      execlp("Xvfb", "Xvfb", "-displayfd", std::to_string(answer[1]).c_str(), "-screen", "0", "1280x800x24",
             nullptr);
      _exit(127);
    }
    close(answer[1]);
    std::string display = ":";
    for (char digit; read(answer[0], &digit, 1) == 1 && digit != '\n';) display += digit;
    ASSERT_GT(display.size(), 1u) << "Xvfb doesn't start";
    home = testing::TempDir() + "storymint-window-" + std::to_string(getpid());
    setenv("DISPLAY", display.c_str(), 1);
    setenv("XDG_DATA_HOME", (home + "/data").c_str(), 1);
    // Everyone can read this folder until the app protects it.
    std::filesystem::create_directories(home + "/data/storymint");
    setenv("XDG_CONFIG_HOME", home.c_str(), 1);
  }
  void TearDown() override {
    kill(server, SIGTERM);
    waitpid(server, nullptr, 0);
    std::filesystem::remove_all(home);
  }

  pid_t server = 0;
  std::string home;
};

TEST_F(Window, OpensPaintsAndQuits) {
  std::vector<SystemEvent> events;
  Pixels painted;
  std::unique_ptr<QWindow> desktop;  // resizes the window from outside
  int height = 0;
  bool fits = false;
  std::vector<std::string> pressed;
  auto screen = [&](std::string name, std::string next) {
    return Module{.path = name, .create = [&pressed, name, next] {
                    rectangle(canvasWidth, canvasHeight)
                        .at(centreX, centreY)
                        .fill(Colour{1, 0, 0})
                        .onPress([=, &pressed] {
                          pressed.push_back(name);
                          goTo(next);
                        });
                    rectangle(40, canvasHeight).at(canvasWidth - 20, centreY).fill(Colour{0, 0, 1});
                  }};
  };
  setModules({screen("door", "room"), screen("room", "door")});
  const int code = runUntilQuit([&] {
    onSystem([&](SystemEvent event) { events.push_back(event); });
    goTo("door");
    after(100ms, [] {
      constexpr quint64 fiftyDays = 1ull << 32;  // then the timestamps wrap around
      tap(fiftyDays - 600);
      tap(fiftyDays - 480);
      tap(400);
    });
    after(300ms, [&] {
      painted = screenPixels();
      height = QGuiApplication::topLevelWindows().front()->height();
      desktop.reset(QWindow::fromWinId(QGuiApplication::topLevelWindows().front()->winId()));
      desktop->resize(600, 400);
    });
    every(50ms, [&, tries = 0](int) mutable {
      fits = showsAll(600);
      if (!fits && ++tries != 1000) return;
      desktop.reset();
      // The app exits when Qt prints this message.
      std::thread([] { qWarning("The Wayland connection broke."); }).detach();
    });
  });
  // The app has already ended, so this second message must have no effect.
  qWarning("The Wayland connection broke.");
  EXPECT_EQ(code, 0);
  EXPECT_EQ(events, (std::vector{SystemEvent::start, SystemEvent::suspend, SystemEvent::exit}));
  EXPECT_EQ(painted.rgba.at(5000), 0xff0000ff) << "the window's painter paints in memory too";
  EXPECT_EQ(height, 720) << "the window opens nearly as high as the screen";
  EXPECT_TRUE(fits) << "a window that has shrunk still shows all";
  EXPECT_EQ(pressed, (std::vector<std::string>{"door", "room"}))
      << "the second tap of a double tap is ignored on the next screen, a later tap isn't";
  EXPECT_TRUE(std::filesystem::exists(home + "/storymint/settings.json"));
  EXPECT_EQ(std::filesystem::status(home + "/data/storymint").permissions(),
            std::filesystem::perms::owner_all);
}

TEST_F(Window, CancelsTouchesThatTheDesktopTakesOver) {
  std::vector<Phase> heard, meanwhile;
  bool isTyping = false, isTypingAgain = false, isTypingBelowAlert = false, opensAlert = false;
  auto swipe = [] {
    const QPointingDevice glass;
    const QPointF at(100, 100);
    QTouchEvent touched(QEvent::TouchBegin, &glass, {}, {{1, QEventPoint::Pressed, at, at}});
    QTouchEvent taken(QEvent::TouchCancel, &glass);
    for (auto* event : {&touched, &taken})
      QCoreApplication::sendEvent(QGuiApplication::topLevelWindows().front(), event);
  };
  runUntilQuit([&] {
    rectangle(canvasWidth, canvasHeight)
        .at(centreX, centreY)
        .fill(Colour{1, 0, 0})
        .onTouch([&](const Touch& touch) {
          heard.push_back(touch.phase);
          if (opensAlert) alert("", "", {"OK"});
        });
    Field name = field().at(centreX, centreY);
    name.focus();
    after(100ms, swipe);
    after(300ms, [&, name] {
      meanwhile = heard;
      isTyping = name.focused();
      endTyping();
      Blocking ignoresTouches;
      QTimer::singleShot(0, swipe);
    });
    after(500ms, [&, name] {
      isTypingAgain = name.focused();
      name.focus();
      opensAlert = true;
      swipe();
    });
    after(700ms, [&, name] {
      isTypingBelowAlert = name.focused();
      raise(SIGTERM);
    });
  });
  EXPECT_EQ(meanwhile, (std::vector{Phase::began, Phase::cancelled}));
  EXPECT_TRUE(isTyping) << "the swipe that opens an on-screen keyboard leaves the focus in the field";
  EXPECT_FALSE(isTypingAgain) << "a field that the user has left doesn't get the focus back";
  EXPECT_FALSE(isTypingBelowAlert);
}

// The virtual display has no on-screen keyboard. This replaces Qt's function.
static bool isKeyboardOpen = false;
bool QInputMethod::isVisible() const { return isKeyboardOpen; }

// KDE resizes the window when an on-screen keyboard opens or closes. During a touch, this would select lines,
// and move a button away from the finger.
TEST_F(Window, OpensAndClosesTheKeyboardAfterTheTouch) {
  std::string typed;
  int presses = 0;
  runUntilQuit([&] {
    Field story = field({.width = 600, .height = 200, .multiLine = true});
    story.at(centreX, 200);
    story.text("one\ntwo\nthree\nfour\nfive");
    rectangle(200, 60).at(centreX, 500).fill(Colour{1, 0, 0}).onRelease([&] { ++presses; });
    QWindow* window = QGuiApplication::topLevelWindows().front();
    auto openKeyboard = [=](bool isOpen) {
      isKeyboardOpen = isOpen;
      window->resize(window->width(), isOpen ? 400 : 700);
    };
    static bool isTyping;
    QObject::connect(window, &QWindow::focusObjectChanged,
                     [=](QObject* focus) { openKeyboard(isTyping = focus != window); });
    auto touch = [=, glass = QTest::createTouchDevice()](double y) {
      const QPointF at(window->width() / 2, window->height() * y / canvasHeight);
      auto send = [=](QEventPoint::State state) {
        qt_handleTouchEvent(window, glass, {QEventPoint(1, state, at, window->mapToGlobal(at))});
      };
      send(QEventPoint::Pressed);
      after(300ms, [=] {
        send(QEventPoint::Updated);
        send(QEventPoint::Released);
      });
    };
    after(300ms, [=] { touch(150); });
    after(1000ms, [=] {
      QKeyEvent key(QEvent::KeyPress, Qt::Key_X, {}, "x");
      QCoreApplication::sendEvent(window, &key);
      touch(500);
    });
    after(1600ms, [=] { touch(150); });
    after(2100ms, [=] { openKeyboard(false); });  // by the user
    after(2300ms, [=] { touch(500); });
    after(2500ms, [=] { openKeyboard(isTyping); });  // by KDE, since the press has finished a word
    after(2900ms, [&, story] {
      typed = story.text();
      quit();
    });
  });
  EXPECT_EQ(typed.size(), 24u) << typed;
  EXPECT_EQ(presses, 2);
}

// A pen slips a little during a tap. It must not select a letter, since typing would replace it.
TEST_F(Window, LetsAPenSlip) {
  std::string typed;
  runUntilQuit([&] {
    Field name = field({.width = 600, .height = 60, .size = 16});
    name.at(centreX, centreY);
    name.text(std::string(60, 'i'));  // each narrower than the slip
    after(300ms, [&, name] {
      QWindow* window = QGuiApplication::topLevelWindows().front();
      const QPointingDevice pen("pen", 1, QInputDevice::DeviceType::Stylus, QPointingDevice::PointerType::Pen,
                                {}, 1, 1);
      const QPointF down(window->width() * 0.3, window->height() * 0.5);
      for (auto [type, slip] : {std::pair(QEvent::MouseButtonPress, 0),
                                {QEvent::MouseMove, 6},
                                {QEvent::MouseButtonRelease, 6}}) {
        const QPointF at = down + QPointF(slip, 0);
        QMouseEvent slips(type, at, at, Qt::LeftButton, Qt::LeftButton, {}, &pen);
        QCoreApplication::sendEvent(window, &slips);
      }
      QKeyEvent key(QEvent::KeyPress, Qt::Key_X, {}, "x");
      QCoreApplication::sendEvent(window, &key);
    });
    after(600ms, [&, name] {
      typed = name.text();
      quit();
    });
  });
  EXPECT_EQ(std::ranges::count(typed, 'i'), 60) << typed;
  EXPECT_EQ(typed.size(), 61u) << typed;
}

// On Wayland, Qt also reports a window as hidden while the desktop is busy for a moment.
TEST_F(Window, IsOnlySuspendedIfItStaysHidden) {
  std::string happened;
  runUntilQuit([&] {
    onSystem([&](SystemEvent event) {
      if (event != SystemEvent::suspend) return;
      happened += "suspended";
      quit();
    });
    QWindow* window = QGuiApplication::topLevelWindows().front();
    after(300ms, [=] {
      window->hide();
      window->show();
    });
    after(1500ms, [&, window] {
      happened += "hidden, ";
      window->hide();
    });
    after(10s, [&] {
      happened += "still awake, ";
      quit();
    });
  });
  EXPECT_EQ(happened, "hidden, suspended");
}

// When a finger scrolls the user's pictures, the one under it must not be chosen.
TEST_F(Window, ScrollsThePictureChooserByTouch) {
  std::ofstream(home + "/user-dirs.dirs") << "XDG_PICTURES_DIR=\"" + home + "/data\"";
  for (int i = 0; i < 40; ++i) std::ofstream(home + "/data/" + std::to_string(i) + ".png");
  auto touch = [](QEventPoint::State state, int y) {
    static const QPointingDevice* glass = QTest::createTouchDevice();
    for (QWindow* window : QGuiApplication::topLevelWindows()) {
      const QPointF at(200, y), onScreen = window->mapToGlobal(at);
      if (window->title() == "Choose a picture")
        qt_handleTouchEvent(window, glass, {QEventPoint(1, state, at, onScreen)});
    }
  };
  int chosen = 0, chosenByScrolling = 0;
  runUntilQuit([&] {
    choosePhoto(documents / "photo.jpg", [&](PhotoResult) { ++chosen; });
    after(1000ms, [=] {
      touch(QEventPoint::Pressed, 600);
      every(20ms, 20, [=](int step) { touch(QEventPoint::Updated, 600 - 20 * step); });
    });
    after(1800ms, [=] { touch(QEventPoint::Released, 200); });
    after(2300ms, [&, touch] {
      chosenByScrolling = chosen;
      touch(QEventPoint::Pressed, 300);
    });
    after(2400ms, [=] { touch(QEventPoint::Released, 300); });
    after(3000ms, [] { raise(SIGTERM); });
  });
  EXPECT_EQ(chosenByScrolling, 0);
  EXPECT_EQ(chosen, 1) << "a tap chooses a picture";
}

// The pictures that are painted last are the visible ones. A large display shows more than a hundred.
TEST_F(Window, ShowsTheVisiblePicturesFirst) {
  std::ofstream(home + "/user-dirs.dirs") << "XDG_PICTURES_DIR=\"" + home + "/pictures\"";
  std::filesystem::create_directory(home + "/pictures");
  for (int i = 0; i < 150; ++i) std::ofstream(home + "/pictures/" + std::to_string(i) + ".png");
  std::vector<int> read;
  runUntilQuit([&] {
    choosePhoto(documents / "photo.jpg", [](PhotoResult) {});
    for (QWindow* window : QGuiApplication::topLevelWindows()) {
      if (window->title() != "Choose a picture") continue;
      auto* album = window->accessibleRoot()->object()->findChild<QAbstractItemModel*>();
      QObject::connect(album, &QAbstractItemModel::dataChanged,
                       [&](const QModelIndex& index) { read.push_back(index.row()); });
      for (int i = 0; i < 150; ++i) album->data(album->index(i, 0), Qt::DecorationRole);
    }
    every(100ms, 100, [&](int step) {
      if (read.size() >= 150 || step == 100) raise(SIGTERM);
    });
  });
  EXPECT_EQ(read.size(), 150u);
  EXPECT_LT(std::ranges::find(read, 149) - read.begin(), 50);  // the visible ones may come first
}

TEST_F(Window, RestartsWithSoftwareRenderingIfOpenGLIsTooOld) {
  setenv("MESA_GL_VERSION_OVERRIDE", "2.1", 1);
  std::string arguments[] = {"sh", "-c", "exit $((40 + LIBGL_ALWAYS_SOFTWARE))"};
  char* again[] = {arguments[0].data(), arguments[1].data(), arguments[2].data(), nullptr};
  EXPECT_EXIT(runApp({.title = "Test", .arguments = again}), testing::ExitedWithCode(41), "");
}

TEST_F(Window, ExitsIfTheDisplayIsLost) {
  static Listener saving;
  EXPECT_EXIT(runApp({.title = "Test",
                      .start =
                          [] {
                            saving = onSystem([](SystemEvent event) {
                              if (event == SystemEvent::exit) std::cerr << "all is saved";
                            });
                            after(0ms, [] { qWarning("The Wayland connection broke."); });
                          }}),
              testing::ExitedWithCode(1), "all is saved$");
}
