// Drives the app from within its own process: its time, fingers and keys, and a look at its stage. App
// (app.h) does it from outside; tests of the engine are shorter within:
//
//   inApp([] {
//     bool rung = false;
//     after(2s, [&] { rung = true; });
//     inside::pass(2s);
//     EXPECT_TRUE(rung);
//   });
#pragma once

#include "engine/engine.h"
#include "engine/files/faults.h"

using Texts = std::vector<std::string>;

// Something on the stage, as it was when the test looked.
struct Seen {
  std::string name, what;  // `what`: a picture's path, a text, a field's placeholder, or the kind of thing
  std::string text;        // typed into a field
  double x = 0, y = 0, xScale = 1, yScale = 1, rotation = 0, alpha = 0;  // alpha: with that of all its groups
  double width = 0, height = 0;                                          // before scaling
  engine::Box bounds;                                                    // on the canvas
  bool visible = false;                                                  // with all its groups
  bool shows = false;     // can be seen: visible, not clear, on the canvas and not cut off
  bool covered = false;   // something above it gets a touch on its middle
  bool floating = false;  // above every screen
  int order = -1;         // from the bottom up; what floats comes last
  explicit operator bool() const { return order >= 0; }  // there at all
};

namespace inside {

using engine::Ms;

void pass(Ms time);            // frame by frame; what runs beside the app has to wait
void settle(Ms time = Ms(0));  // the same, but it gets done before each frame

void touch(double x, double y, int finger = 1);
void drag(const std::vector<std::pair<double, double>>& way, Ms time = Ms(200), int finger = 1);
void press(engine::Key key, std::string_view characters = {});  // and release
void type(std::string_view text);

std::vector<Seen> look();  // at everything but unnamed groups, from the bottom up

Texts takeErrors();  // what callbacks have thrown. A test fails for those that it doesn't take.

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
  Texts printed, opened;
  std::string copied;
  int diskOperations = 0;
};
Record record();
void setFault(int n, engine::Fault fault, bool lasts = false);  // of the n-th change to the disk from now on

}  // namespace inside
