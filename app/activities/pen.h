// The pen of the writing and painting games. It follows every finger over an area, and leaves its strokes in
// a layer above.
#pragma once

#include "app/activities/kit.h"

namespace app::activities {

class FingerPen {
 public:
  Pen pen;

  // Lays the layer on top of the game, or where `into` says.
  void begin(Run& run, double width, Colour colour);
  void follow(const Touch& touch);  // what the area's touches go to
  void wipe();
  int dots() const { return dots_; }  // since it was wiped
  Drawing strokes() const { return layer_; }

  // A button beside the area: nothing is drawn while it is pressed, and it acts at once.
  void button(const Object& picture, std::function<void()> pressed);

 private:
  struct Finger {
    double x, y, xStart, yStart;  // where it was last, and where it went down
  };
  Drawing layer_;
  std::map<int, Finger> fingers_;
  int dots_ = 0, buttonsDown_ = 0;
};

// Where the sketch kit has what is drawn: "capital", "small", "number", "object", "shapes" or "patterns".
std::string subjectFolder(const std::string& drawType);
Colour anyInk();  // by chance, and dark enough to be seen on paper

}  // namespace app::activities
