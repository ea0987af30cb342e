// The one player of the effects that children record for the elements of their books. What a place does
// differently is a row of a table.
//
//   RecordedEffects effects(PlayedIn::comicWorkspace);
//   effects.play(view, element.effect, {element.xScale, element.yScale, element.rotation, element.alpha});
//   effects.stop();   // and then put the views back
#pragma once

#include "app/effects/createSpine.h"
#include "app/effects/objectAnimation.h"

namespace app {

enum class PlayedIn { reader, comicWorkspace, smallPanelWorkspace, preview };

// The pose that belongs to the element itself: its effect starts from it, and stopping leads back to it.
struct OwnPose {
  double xScale = 1, yScale = 1, rotation = 0, alpha = 1;
};

// All effects that run in one place at the moment. Recorded places and scales count where the view stands, in
// its group or on the canvas: a preview converts them before.
class RecordedEffects {
 public:
  explicit RecordedEffects(PlayedIn place);
  ~RecordedEffects();  // stops them
  RecordedEffects(const RecordedEffects&) = delete;
  RecordedEffects& operator=(const RecordedEffects&) = delete;

  // Moves a view that stands on the stage, and leaves it standing at the end. False: the effect needs a path
  // and has none; the child has been told, and nothing moves. `ended` comes when a one-shot effect is over;
  // never for "Hint". An element without an effect stays as it is.
  bool play(const Object& view, const objectAnimation& effect, OwnPose own, std::function<void()> ended = {});

  // The character walks its way while one of its own animations loops, and freezes at the end. Without a way
  // it animates in place, and in a workspace the child is told how to record one.
  void play(const Spine& character, const objectAnimation& effect);

  bool plays(const Object& view) const;  // its effect can still change something

  // Cancels them all, or that of one view. Views stay where they are, perhaps hidden, and characters freeze:
  // whoever owns them puts them back.
  void stop();
  void stop(const Object& view);

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};

Group tellToRecordAWay();  // to a child whose element has none yet

// The effects that pictures and texts can have, in the order in which the child sees them.
extern const std::vector<std::string> objectEffects;

}  // namespace app
