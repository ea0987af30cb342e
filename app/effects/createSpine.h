// A skeletal character on a page, in a workspace or in a preview: a figure with named animations, in a group
// whose origin is at its feet.
#pragma once

#include "app/fields.h"

namespace app {

struct SpineConfig {
  std::string jsonPath;    // the skeleton, ending in ".json"; it lies there enciphered, without the ending
  std::string assetsPath;  // the folder of its pictures
  Base sourcePath = documents;
  std::optional<Base> assetsSourcePath{};  // the pictures' base folder, where it is another one
  double x = centreX, y = centreY, xScale = 1, yScale = 1, alpha = 1;
  bool flipX = false, flipY = false;
  std::string animation;  // "": it stands in its first pose
  bool loop = true;
  // Paths count from the open book's folder, and a delayed move brings a paused character to life.
  bool inBook = false;
};

// A move from one pose to another. What is left out stays as it is.
struct SpineMove {
  std::optional<double> startX{}, startY{}, endX{}, endY{};
  std::optional<double> xScaleStart{}, yScaleStart{}, xScaleEnd{}, yScaleEnd{};
  std::optional<double> startAlpha{}, endAlpha{};
  Ms transitTime{0}, delay{0};
  bool flipX = false, flipY = false;  // in a book: mirrored from this move on
};

struct SpineStatus {
  double x, y, xScale, yScale, alpha;
  std::string anim;  // "": it stands in its first pose
};

// A handle: copies are the same character, and after removal every call does nothing.
class Spine {
 public:
  explicit operator bool() const;  // made, and not yet removed
  Group getInstance() const;       // place, cut and touch it here; remove the character through removeIt
  void playAnimation(const std::string& name, bool loop = true) const;  // wakes a paused one
  void pauseAnimation() const;                                          // it freezes in its pose
  void transition(const SpineMove& cue) const;
  void clearTransition() const;
  void startRotation() const;  // clockwise, a turn in 3.6 s
  void stopRotation() const;   // it stays as it is turned
  std::optional<SpineStatus> getStatus() const;
  void alpha(double value) const;
  void xyScale(double both) const;
  void xScale(double value) const;
  void yScale(double value) const;
  // For the group's `onTouch`: a finger drags the character. In a book what lies below has the touch, too.
  bool touchHandler(const Touch& touch) const;
  std::vector<std::string> animations() const;
  void removeIt() const;

  struct State;
  std::shared_ptr<State> state;
};

// Nothing without both paths. Throws with a plain message when the skeleton can't be read.
Spine createSpine(const SpineConfig& config);

}  // namespace app
