// The pen of the writing and painting games. It tracks all fingers on an area, and draws their strokes into a
// layer above it.
#pragma once

#include "app/activities/parts.h"

namespace app::activities {

class FingerPen {
 public:
  Pen pen;
  bool canStartOutside = true;  // a stroke may start with a finger that comes from outside the area

  void begin(Run& run, double width, Colour colour);  // adds the layer on top of the game
  bool follow(const Touch& touch);                    // handles a touch on the area; true if it drew
  void wipe();
  int dots() const { return dots_; }  // drawn since the last `wipe`
  Drawing strokes() const { return layer_; }

  // Makes the picture a button that calls `pressed` on touch down. The pen doesn't draw while a finger holds
  // the button.
  void button(const Object& picture, std::function<void()> pressed);

 private:
  struct Finger {
    double x, y, xStart, yStart;  // the last position, and where the touch began
  };
  Drawing layer_;
  std::map<int, Finger> fingers_;
  int dots_ = 0, buttonsDown_ = 0;
};

// A pen with a button that opens a colour picker, and an eraser that clears the drawing and selects a random
// colour.
class Crayon : public FingerPen {
 public:
  // `recoloured` is called with each random colour, also with the first one.
  void begin(Run& run, double width, const Object& colourButton, const Object& eraser,
             std::function<void(Colour)> recoloured = {});

 private:
  void setColour(Colour colour);
  void setRandomColour();
  Object colourButton_;
  std::function<void(Colour)> recoloured_;
};

// Returns the subfolder of `sketchKit` that has the pictures for a `drawType`. The possible values of
// `drawType` are "capital", "small", "number", "object", "shapes" and "patterns".
std::string subjectFolder(const std::string& drawType);

// Shows the background and a letter, and returns a group that is masked by the letter: its content is only
// visible and touchable inside the letter. The trace test and the tool that records its points both use this
// function, so that the points fit.
Group addLetter(Run& run, const Effect& effect, const Path& letter, const Path& mask);
Object addPicture(Run& run, const Path& file);  // beside the letter
const Colour yellow{1, 252 / 255., 0};

// Marks the point that an author has touched, and returns its XML element for the book.
std::string markPoint(Run& run, const Touch& touch, Colour colour = yellow);

}  // namespace app::activities
