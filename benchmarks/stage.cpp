// Measures the time of a frame without painting, and the time of a touch, with 10,000 objects on the screen.
#include "benchmarks/support.h"
#include "engine/engine.h"

using namespace engine;

int main() {
  int touched = 0;
  std::vector<Object> objects;
  // A hundred groups of a hundred rectangles each. Those with an odd index listen to touches.
  for (int page = 0; page < 100; ++page) {
    Group inside = group();
    inside.at(page, page);
    for (int i = 0; i < 100; ++i) {
      objects.push_back(rectangle(40, 40).at(i * 10, page * 6).into(inside));
      if (i % 2) objects.back().onTouch([&] { ++touched; });
    }
  }
  // Every tenth object moves. The transitions last 60 seconds, but the 1000 frames below only 16,
  // so all of them are still running in the last measured frame.
  for (std::size_t i = 0; i < 1000; ++i)
    move(objects[i * 10], {.x = 500, .y = 300, .alpha = 0.5}, 60000ms, {.easing = sineInOut});

  std::vector<double> frames, touches;
  for (int i = 0; i < 1000; ++i) frames.push_back(timeOf([] { runFrame(16ms); }));
  for (int i = 0; i < 1000; ++i) {
    // Touches form a grid of 100 columns and 10 rows: touch 250 is at (505, 125).
    double x = i % 100 * 10 + 5, y = i / 100 * 60 + 5;
    touches.push_back(timeOf([&] { touchEvent(1, Phase::began, x, y); }));
    // Ends each touch outside the measured time, before the next one begins with the same number.
    touchEvent(1, Phase::ended, x, y);
  }
  // The first object started at x = 0 and is one of those that move, so a 0 here means that no
  // transition ran.
  if (touched == 0 || objects[0].x() == 0) {
    std::puts("Nothing has moved, or no touch has arrived.");
    return 1;
  }
  return printTable("10,000 objects on the stage",
                    {{"a frame with 1,000 transitions, not painted", median(frames), 2, "ms"},
                     {"a touch", median(touches), 0.2, "ms"}});
}
