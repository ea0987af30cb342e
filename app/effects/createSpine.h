// A skeletal character on a book's page, in a workspace or in a preview. It has named animations, and its
// group has the origin at the character's feet.
#pragma once

#include "app/globals.h"

namespace app {

struct SpineConfig {
  // The path of the skeleton, always with the ending ".json". On the disk, an encrypted skeleton has no
  // ending.
  std::string jsonPath;
  std::string assetsPath;  // the folder of the character's pictures
  Base sourcePath = documents;
  std::optional<Base> assetsSourcePath{};  // the pictures' base folder, if it isn't `sourcePath`
  double x = centreX, y = centreY, xScale = 1, yScale = 1, alpha = 1;
  bool flipX = false, flipY = false;
  std::string animation;  // "": the first pose, not animated
  bool loop = true;
  // Whether the character is on a page of the open book. Then the paths are relative to the book's folder,
  // and a move with a delay also resumes a paused character.
  bool inBook = false;
};

// A move from one pose to another. Omitted values don't change.
struct SpineMove {
  std::optional<double> startX{}, startY{}, endX{}, endY{};
  std::optional<double> xScaleStart{}, yScaleStart{}, xScaleEnd{}, yScaleEnd{};
  std::optional<double> startAlpha{}, endAlpha{};
  Ms transitTime{0}, delay{0};
  bool flipX = false, flipY = false;  // only in books: mirrors the character from this move on
};

struct SpineStatus {
  double x, y, xScale, yScale, alpha;
  std::string anim;  // "": the first pose, not animated
};

// A handle to a character: copies refer to the same one. After the character was removed, all calls do
// nothing. The app doesn't use `startRotation`, `getStatus`, `xyScale` and `touchHandler`.
class Spine {
 public:
  explicit operator bool() const;  // whether the character exists
  Group getInstance() const;       // to position, mask and touch it; use `removeIt` to remove the character
  void playAnimation(const std::string& name, bool loop = true) const;  // also resumes a paused character
  void pauseAnimation() const;                                          // freezes the current pose
  void transition(const SpineMove& cue) const;
  void clearTransition() const;
  void startRotation() const;  // clockwise, 3.6 s per turn
  void stopRotation() const;   // keeps the current angle
  std::optional<SpineStatus> getStatus() const;
  void alpha(double value) const;
  void xyScale(double both) const;
  void xScale(double value) const;
  void yScale(double value) const;
  // For the group's `onTouch`: lets a finger drag the character. In a book, objects below get the touch, too.
  bool touchHandler(const Touch& touch) const;
  std::vector<std::string> animations() const;
  void removeIt() const;

  struct State;
  std::shared_ptr<State> state;
};

// Returns an empty handle if `jsonPath` or `assetsPath` is empty. Throws an error with a readable message if
// the skeleton can't be read.
Spine createSpine(const SpineConfig& config);

}  // namespace app
