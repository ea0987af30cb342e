// The pen of the writing and painting games. It follows every finger over an area, and leaves its strokes in
// a layer above.
#pragma once

#include "app/activities/parts.h"

namespace app::activities {

class FingerPen {
 public:
  Pen pen;
  bool slidesIn = true;  // a finger may come in from beside the area

  void begin(Run& run, double width, Colour colour);  // lays the layer on top of the game
  bool follow(const Touch& touch);                    // what the area's touches go to. True: it has drawn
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

// A pen with a button that lets the child choose its colour, and an eraser that wipes all away and brings a
// new colour by chance.
class Crayon : public FingerPen {
 public:
  void begin(
      Run& run, double width, const Object& colourButton, const Object& eraser,
      std::function<void(Colour)> recoloured = {});  // told of each colour by chance, the first one too

 private:
  void take(Colour colour);
  void takeAny();
  Object colourButton_;
  std::function<void(Colour)> recoloured_;
};

// Where the sketch kit has what is traced: "capital", "small", "number", "object", "shapes" or "patterns".
std::string subjectFolder(const std::string& drawType);

// A letter on its sheet of paper, cut out by its mask: what the group holds shows and is touched only within
// the letter. The author's tool shows it in the same place as the test.
Group layLetter(Run& run, const Effect& effect, const Path& letter, const Path& mask);
Object layPicture(Run& run, const Path& file);  // beside it
const Colour yellow{1, 252 / 255., 0};

// What an author has touched: a point stays there, and this is what a book says of it.
std::string markPoint(Run& run, const Touch& touch, Colour colour = yellow);

}  // namespace app::activities
