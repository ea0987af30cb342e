// Plays the effects that children record for the elements of their books. An effect can look different in the
// reader, in a workspace and in a preview: recorded.cpp has a table of these differences.
//
//   RecordedEffects effects(PlaybackPlace::comicWorkspace);
//   effects.play(view, element.effect, {element.xScale, element.yScale, element.rotation, element.alpha});
//   effects.stop();   // then restore the views
#pragma once

#include "app/effects/createSpine.h"
#include "app/effects/objectAnimation.h"

namespace app {

enum class PlaybackPlace { reader, comicWorkspace, smallPanelWorkspace, preview };

// The element's own pose, from which most effects start. The caller restores it after stopping the effect.
struct ElementPose {
  double xScale = 1, yScale = 1, rotation = 0, alpha = 1;
};

// Plays effects in one place, and can stop them all. Their positions and scales have to be in the coordinates
// of the view's parent: a preview, which shows the page in another size, converts them first.
class RecordedEffects {
 public:
  explicit RecordedEffects(PlaybackPlace place);
  ~RecordedEffects();  // stops all effects
  RecordedEffects(const RecordedEffects&) = delete;
  RecordedEffects& operator=(const RecordedEffects&) = delete;

  // Plays an element's effect on its view, which keeps the effect's final pose. In a workspace, returns false
  // if the effect needs a path but none was recorded: then the child gets a message, and nothing moves.
  // `ended` is called after a one-shot effect has finished, but never for "Hint". An element without an
  // effect doesn't change.
  bool play(const Object& view, const objectAnimation& effect, ElementPose elementPose,
            std::function<void()> ended = {});

  // Moves the character along its path while one of its own animations loops, and freezes it at the end.
  // Without a path the character is animated in place, and a workspace tells the child how to record one.
  void play(const Spine& character, const objectAnimation& effect);

  bool isPlaying(const Object& view) const;  // whether the view's effect is still running

  // Stops all effects, or the effect of one view. Views keep their current state, in which they may be
  // invisible, and characters freeze: the caller has to restore them.
  void stop();
  void stop(const Object& view);

 private:
  struct Implementation;
  std::unique_ptr<Implementation> implementation_;
};

Group showPathHint();  // tells the child how to record a path

// The effects that pictures and texts can have, in the order of the menu.
extern const std::vector<std::string> objectEffects;

}  // namespace app
