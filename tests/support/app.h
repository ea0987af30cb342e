// Runs the real app for a test: the same library as in the shipped program, in a process of its own, with new
// folders. The test controls its clock and its random numbers.
//
//   Cloud cloud;
//   App anna({.cloud = &cloud}), ben({.cloud = &cloud});   // two devices
//   anna.touch("assets/read.png");
//   anna.advance(2s);                                      // advances her app's clock, without waiting
//   EXPECT_EQ(anna.screen(), "Reader.show_scene");
//   EXPECT_FALSE(ben.run([](std::string file) { return fileExists(documents / file); }, "note.txt"));
//
// An app that crashes or hangs fails the test, and so does an error in one of its callbacks or, with
// sanitizers, a memory leak.
#pragma once

#include <gtest/gtest.h>
#include <sys/types.h>

#include "tests/support/inside.h"
#include "tests/support/signature.h"

class Cloud;

struct AppOptions {
  std::function<void()> script{};       // replaces the app's own start, for tests of the engine
  std::function<void()> beforeStart{};  // sets build switches such as app::deviceName
  const Cloud* cloud = nullptr;         // null: the app finds no services
  engine::Json settings{};              // in addition to those of `cloud`
  unsigned seed = 1;
  std::int64_t clock = inside::usualTime;  // the Unix time at the first start
  bool simulator = false;
  std::string folder{};  // another app's folder, to continue with its data
};

class App {
 public:
  explicit App(AppOptions options = {});
  ~App();
  App(const App&) = delete;
  App& operator=(const App&) = delete;

  // ---- Start and end ----
  void end();    // ends the app with the exit event, as if the user closed it
  void kill();   // ends the process without any event, like a power cut
  void start();  // starts the app again on the same folders, an hour after its last start
  bool running() const { return process_ > 0; }
  void suspend();
  void resume();

  // ---- Time ----
  // Advances the app's clock frame by frame. Background work (requests, archives) only returns its results in
  // `settle`, so that a test runs the same way each time.
  void advance(engine::Ms time);
  // Waits for all background work. With a time, also advances the clock, and waits before each frame.
  void settle(engine::Ms time = engine::Ms(0));

  // ---- Input ----
  // Touches this point. An object that has only just appeared there may ignore the touch (accidental_taps.h).
  void touch(double x, double y);
  void touch(const ObjectSnapshot& seen);  // touches the centre of this object
  void touch(const std::string& target);   // touches what `find` returns, which must be visible
  void drag(const std::vector<std::pair<double, double>>& points, engine::Ms time = engine::Ms(200),
            int finger = 1);
  void finger(int id, engine::Phase phase, double x, double y);  // for several fingers at once
  void type(const std::string& text);
  void key(const engine::Key& key);  // presses and releases the key
  void key(const char* name) { key(engine::Key{.name = name}); }
  // Touches the field and replaces its text.
  void fill(const std::string& field, const std::string& text);

  // ---- What the user sees ----
  // Finds an object by name, picture path or text: the topmost on the screen, or else one that isn't shown.
  ObjectSnapshot find(const std::string& target);
  std::vector<ObjectSnapshot> findAll(const std::string& target = "");  // "": all objects
  bool shows(const std::string& target) { return find(target).onScreen; }
  Texts toasts();  // the texts of the open toasts, also of those that a newer toast hides
  Texts alerts();  // the messages of the open alert and of those in the queue
  void pressAlert(const std::string& button);
  std::string screen();
  Texts printed();  // all logged lines since the start
  bool printed(const std::string& part);
  // Returns and clears the exceptions that the app's callbacks have thrown. Those that are left at the end
  // fail the test.
  Texts errors();
  std::string clipboard();
  Texts openedAddresses();  // in the system's browser
  void saveScreen(const std::string& pngFile);

  // ---- Code in the app's process ----
  // Runs a function without captures in the app's own process. Arguments and the result are sent as JSON. The
  // function may contain expectations.
  template <class F, class... Args>
  requires std::is_class_v<F> &&(Signature<F>::arity == sizeof...(Args)) auto run(F, const Args&... args) {
    using Result = typename Signature<F>::Result;
    engine::Json result = call(Signature<F>::call, engine::Json::array({engine::Json(args)...}));
    if constexpr (!std::is_void_v<Result>) return result.is_null() ? Result() : result.get<Result>();
  }
  engine::Json run(engine::Json (*function)(const engine::Json&), const engine::Json& argument = {}) {
    return call(function, argument);
  }
  void run(void (*function)());

  // ---- The disk ----
  // Contains documents, caches, temporary, pictures, and settings.json.
  const std::string& folder() const { return folder_; }
  // These functions take a path in this folder, such as "documents/msgFromUser.txt". `read` returns "" if the
  // file doesn't exist.
  std::string read(const std::string& file) const;
  void write(const std::string& file, const std::string& bytes) const;
  bool has(const std::string& file) const;
  // An operation is a change to the disk. `n` counts from now on; 1 is the next one.
  int diskOperations();             // the number of operations since the start
  void failDiskOperation(int n);    // only the n-th operation fails, as if the disk were full
  void fillDiskAtOperation(int n);  // the n-th operation fails, and all later ones that need disk space
  void clearDiskFault() { failDiskOperation(0); }
  // The app dies at the n-th operation. After that, the functions that need the running app do nothing until
  // `start`.
  void dieAtDiskOperation(int n);

 private:
  engine::Json call(engine::Json (*function)(const engine::Json&), const engine::Json& arguments);
  engine::Json receiveResult();
  std::string waitForExit();

  AppOptions options_;
  std::string folder_;
  pid_t process_ = 0;
  int socket_ = -1;
  bool mayDie_ = false;
  Texts errors_;
};

// Waits until the condition is met. Returns false after a timeout of some minutes.
bool waitUntil(const std::function<bool()>& condition);

// Runs a test in an app with an empty stage (see inside.h).
inline void inApp(std::function<void()> test) { App app({.script = std::move(test)}); }

// Tests `act` with a fault at each of its changes to the disk. In the first run the first change fails, in
// the second run the second change, and so on, until `act` has no more changes. After that, the same runs are
// repeated, but the app dies at the change. Each run starts a new app, calls `prepare` and `act`, restarts
// the app, and calls `check`.
void withEveryDiskFault(const AppOptions& options, const std::function<void(App&)>& prepare,
                        const std::function<void(App&)>& act, const std::function<void(App&)>& check);
