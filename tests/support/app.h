// The real app in the hands of a test: made from the same library as the shipped program, in a process of its
// own, with fresh folders, and with the clock and chance in the test's hands.
//
//   Cloud cloud;
//   App anna({.cloud = &cloud}), ben({.cloud = &cloud});   // two devices
//   anna.touch("assets/read.png");
//   anna.pass(2s);                                         // two seconds of the app's time, in a moment
//   EXPECT_EQ(anna.toasts(), Texts{"Sign-up successful. "});
//
// An app that crashes, hangs or leaks fails the test.
#pragma once

#include <sys/types.h>

#include "engine/engine.h"

class Cloud;
using Texts = std::vector<std::string>;

// Something on the stage, as the app had it when it was asked.
struct Seen {
  std::string name, what;  // `what`: a picture's path, a text, a field's placeholder, or the kind of shape
  std::string text;        // typed into a field
  double x = 0, y = 0, xScale = 1, yScale = 1, rotation = 0, alpha = 0;  // alpha: with that of all its groups
  engine::Box bounds;                                                    // on the canvas
  bool visible = false;                                                  // with all its groups
  int order = -1;                                        // from the bottom up; what floats comes last
  explicit operator bool() const { return order >= 0; }  // there at all
};

struct AppOptions {
  std::function<void()> script{};       // in place of the app's own start script, for tests of the engine
  std::function<void()> beforeStart{};  // sets build switches such as app::deviceName
  const Cloud* cloud = nullptr;         // none: the app finds no services
  engine::Json settings{};              // more settings
  unsigned seed = 1;
  std::int64_t clock = 1'709'629'622;  // the time of day at the start: 5 March 2024, 09:07:02
  bool simulator = false;
  std::string folder{};  // of another app, to go on with what it has kept
};

class App {
 public:
  explicit App(AppOptions options = {});
  ~App();
  App(const App&) = delete;
  App& operator=(const App&) = delete;

  // ---- Its life ----
  void end();    // as by the user: the exit event comes first
  void kill();   // as by a power cut
  void start();  // once more on the same folders
  bool running() const { return process_ > 0; }
  void suspend();
  void resume();

  // ---- Time ----
  void pass(engine::Ms time);
  void settle();  // until nothing runs beside any more: requests, archives

  // ---- Hands ----
  void touch(double x, double y);
  void touch(
      const std::string& target);  // the middle of what `find` finds; a test failure when it isn't to be seen
  void drag(std::vector<std::pair<double, double>> way, engine::Ms time = std::chrono::milliseconds(200));
  void finger(int id, engine::Phase phase, double x, double y);  // for several at once
  void type(const std::string& text);
  void key(const std::string& name);  // pressed and released
  void fill(const std::string& field,
            const std::string& text);  // touches the field, replaces what stands in it

  // ---- Eyes ----
  Seen find(const std::string& target);  // by name, path or text; the topmost that is visible, else any
  std::vector<Seen> all(const std::string& target = "");
  bool shows(const std::string& target);  // visible, and not clear
  Texts toasts();                         // that can be read now
  Texts alerts();                         // the messages, the open one first
  void pressAlert(const std::string& button);
  std::string screen();
  Texts printed();  // all lines since the start
  bool printed(const std::string& part);
  std::string copied();  // in the clipboard
  Texts opened();        // addresses given to the system's browser
  void saveScreen(const std::string& pngFile);

  // ---- Inside ----
  // Runs a function in the app's own process. Without captures: only `in` gets there.
  engine::Json run(engine::Json (*act)(const engine::Json& in), const engine::Json& in = {});
  void run(void (*act)());

  // ---- The disk ----
  const std::string& folder() const {
    return folder_;
  }                                                 // with documents, caches, temporary, and settings.json
  std::string read(const std::string& file) const;  // "documents/msgFromUser.txt"; "" when there is none
  void write(const std::string& file, const std::string& bytes) const;
  bool has(const std::string& file) const;
  int diskOperations();       // so far, since the start
  void failOperation(int n);  // the n-th from now on fails, as on a full disk
  void dieAtOperation(int n);

 private:
  engine::Json ask(const char* what, engine::Json arguments = {});
  void gone(const std::string& during);

  AppOptions options_;
  std::string folder_;
  bool ownsFolder_;
  pid_t process_ = 0;
  int socket_ = -1;
  bool mayDie_ = false;
};
