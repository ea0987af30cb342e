// Controls the app from within its own process: time, touches, keys, and a view of the stage. App (app.h)
// does this from outside. Tests of the engine call the functions in this file directly, which is shorter:
//
//   inApp([] {
//     bool rung = false;
//     after(2s, [&] { rung = true; });
//     inside::advance(2s);
//     EXPECT_TRUE(rung);
//   });
#pragma once

#include "engine/engine.h"
#include "engine/files/faults.h"

using Texts = std::vector<std::string>;

// A snapshot of an object on the stage.
struct ObjectSnapshot {
  std::string name;
  std::string content;  // a picture's path, a text, a field's placeholder, or the kind of object
  std::string text;     // the text in a field
  // `alpha` is the object's own alpha, multiplied by that of its groups.
  double x = 0, y = 0, xScale = 1, yScale = 1, rotation = 0, alpha = 0;
  double width = 0, height = 0;  // before scaling
  engine::Box bounds;            // on the canvas
  bool visible = false;          // false if one of its groups is hidden
  bool onScreen = false;  // `visible`, not transparent, and at least a part is on the canvas and not clipped
  bool covered = false;   // a touch on its centre reaches an object above it instead
  bool floating = false;  // above all screens
  int order = -1;         // the z-order, from the bottom up; floating objects are last
  explicit operator bool() const { return order >= 0; }  // whether it exists
};

namespace inside {

using engine::Ms;

// Advances the clock frame by frame. Background work only returns its results in `settle`.
void advance(Ms time);
void settle(Ms time = Ms(0));  // like `advance`, but also waits for all background work

void touch(double x, double y, int finger = 1);
void drag(const std::vector<std::pair<double, double>>& points, Ms time = Ms(200), int finger = 1);
void press(engine::Key key, std::string_view characters = {});  // presses and releases the key
void type(std::string_view text);

std::vector<ObjectSnapshot> allObjects();  // except unnamed groups, from the bottom up

// Returns and clears the exceptions that callbacks have thrown. Those that are left at the end fail the test.
Texts takeErrors();

// ---- For App ----
inline constexpr std::int64_t usualTime = 1'709'629'622;  // 5 March 2024, 09:07:02, in UTC
struct Setup {
  std::string folder;
  std::function<void()> script, beforeStart{};
  engine::Json settings = engine::Json::object();
  unsigned seed = 1;
  std::int64_t clock = usualTime;
  bool simulator = false;
};
void begin(const Setup& setup);
struct Record {
  Texts printed, openedAddresses;
  std::string clipboard;
  int diskOperations = 0;
};
Record record();
// The n-th change to the disk after this call gets the fault: it fails, or the process ends. `staysFull`: all
// later changes that need disk space get the fault, too.
void setFault(int n, engine::Fault fault, bool staysFull = false);

}  // namespace inside
