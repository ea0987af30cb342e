// The real app in the hands of a test: made from the same library as the shipped program, in a process of its
// own, with fresh folders, and with the clock and chance in the test's hands.
//
//   Cloud cloud;
//   App anna({.cloud = &cloud}), ben({.cloud = &cloud});   // two devices
//   anna.touch("assets/read.png");
//   anna.pass(2s);                                         // two seconds of the app's time, in a moment
//   EXPECT_EQ(anna.toasts(), Texts{"Sign-up successful. "});
//   EXPECT_EQ(ben.run([](std::string book) { return app::starsOf(book); }, "Lion"), 5);
//
// An app that crashes, hangs or leaks fails the test, and so does an error in one of its callbacks.
#pragma once

#include <gtest/gtest.h>
#include <sys/types.h>

#include "tests/support/inside.h"
#include "tests/support/signature.h"

class Cloud;

struct AppOptions {
  std::function<void()> script{};       // in place of the app's own start script, for tests of the engine
  std::function<void()> beforeStart{};  // sets build switches such as app::deviceName
  const Cloud* cloud = nullptr;         // none: the app finds no services
  engine::Json settings{};              // more settings
  unsigned seed = 1;
  std::int64_t clock = inside::usualTime;  // the time of day at the start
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
  void start();  // once more on the same folders, an hour later
  bool running() const { return process_ > 0; }
  void suspend();
  void resume();

  // ---- Time ----
  // What runs beside the app (requests, archives) answers in `settle` alone, so that a test goes the same way
  // each time.
  void pass(engine::Ms time);
  // Until nothing runs beside any more; with a time, all through it.
  void settle(engine::Ms time = engine::Ms(0));

  // ---- Hands ----
  void touch(double x, double y);
  void touch(const Seen& seen);           // its middle, at once
  void touch(const std::string& target);  // the middle of what `find` finds; it has to be visible
  void drag(const std::vector<std::pair<double, double>>& way, engine::Ms time = engine::Ms(200),
            int finger = 1);
  void finger(int id, engine::Phase phase, double x, double y);  // for several at once
  void type(const std::string& text);
  void key(const engine::Key& key);  // pressed and released
  void key(const char* name) { key(engine::Key{.name = name}); }
  // Touches the field and replaces what stands in it.
  void fill(const std::string& field, const std::string& text);

  // ---- Eyes ----
  Seen find(const std::string& target);  // by name, path or text; the topmost that shows, else any
  std::vector<Seen> all(const std::string& target = "");
  bool shows(const std::string& target) { return find(target).shows; }
  Texts toasts();  // that can be read now
  Texts alerts();  // the messages, the open one first
  void pressAlert(const std::string& button);
  std::string screen();
  Texts printed();  // all lines since the start
  bool printed(const std::string& part);
  Texts errors();        // what callbacks have thrown; takes them, so that they don't fail the test
  std::string copied();  // in the clipboard
  Texts opened();        // addresses given to the system's browser
  void saveScreen(const std::string& pngFile);

  // ---- Inside ----
  // Runs a function without captures in the app's own process. What it takes and gives back travels as JSON;
  // expectations may stand in it.
  template <class F, class... Args>
  requires std::is_class_v<F> &&(Signature<F>::arity == sizeof...(Args)) auto run(F, const Args&... args) {
    using Result = typename Signature<F>::Result;
    engine::Json answer = ask(Signature<F>::call, engine::Json::array({engine::Json(args)...}));
    if constexpr (!std::is_void_v<Result>) return answer.is_null() ? Result() : answer.get<Result>();
  }
  engine::Json run(engine::Json (*act)(const engine::Json& in), const engine::Json& in = {}) {
    return ask(act, in);
  }
  void run(void (*act)());

  // ---- The disk ----
  // With documents, caches, temporary, and settings.json.
  const std::string& folder() const { return folder_; }
  std::string read(const std::string& file) const;  // "documents/msgFromUser.txt"; "" when there is none
  void write(const std::string& file, const std::string& bytes) const;
  bool has(const std::string& file) const;
  int diskOperations();        // so far, since the start
  void failOperation(int n);   // the n-th from now on fails, as on a full disk
  void fillDisk(int n);        // from the n-th from now on; `failOperation(0)` makes room again
  void dieAtOperation(int n);  // the app ends right there; calls do nothing from then on until `start`

 private:
  engine::Json ask(engine::Json (*act)(const engine::Json& in), const engine::Json& in);
  engine::Json hear();
  std::string ended();

  AppOptions options_;
  std::string folder_;
  pid_t process_ = 0;
  int socket_ = -1;
  bool mayDie_ = false;
  Texts errors_;
};

// Looks until it is so; false when it hasn't come about after minutes.
bool comesTrue(const std::function<bool()>& isSo);

// Runs a test within an app that has an empty stage (see inside.h).
inline void inApp(std::function<void()> test) { App app({.script = std::move(test)}); }

// Lets every single change to the disk that `act` leads to fail, one after the other, and then lets the app
// end there, until `act` gets through without meeting the fault. Each time `prepare` sets the scene in a
// fresh app, and `check` looks at it when it has been started again.
void withEveryFault(const AppOptions& options, const std::function<void(App&)>& prepare,
                    const std::function<void(App&)>& act, const std::function<void(App&)>& check);
