// The one player of the effects that children record for the elements of their books. Places and scales count
// on the canvas already; what a place does differently is a row of a table.
#pragma once

#include "app/creator/project.h"
#include "app/effects/createSpine.h"

namespace app {

enum class Stage { reader, comicWorkspace, smallPanelWorkspace, preview };

// The pose that belongs to the element itself: its effect starts from it, and stopping leads back to it.
struct OwnPose {
  double xScale = 1, yScale = 1, rotation = 0, alpha = 1;
};

// All effects that run in one place at the moment.
class RecordedEffects {
 public:
  explicit RecordedEffects(Stage stage);
  ~RecordedEffects();
  RecordedEffects(const RecordedEffects&) = delete;
  RecordedEffects& operator=(const RecordedEffects&) = delete;

  // Moves a view that stands on the stage, and leaves it standing at the end. False: the effect needs a path
  // and has none; the child has been told, and nothing moves. `ended` comes when a one-shot effect is over.
  bool play(const Object& view, const creator::objectAnimation& effect, OwnPose own = {},
            std::function<void()> ended = {});
  bool play(const Spine& character, const creator::objectAnimation& effect, OwnPose own = {},
            std::function<void()> ended = {});

  // Cancels them all. The views stay where they are: whoever owns them puts them back.
  void stop();

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};

// The effects that pictures and texts can have, in the order in which the child sees them.
extern const std::vector<std::string> objectEffects;

}  // namespace app
