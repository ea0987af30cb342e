// The shelf on which a child lets things move: it chooses an effect, records where it starts and ends, and
// plays it (effects/recorded.h).
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

inline bool animationModeOn = false;              // the shelf is in view, in place of all tools
inline bool isAnimationRecordingStarted = false;  // only the selected element can be touched

void buildAnimationShelf();    // with each entry into the edit view
void openAnimationShelf();     // for the selected element
void refreshAnimationsList();  // another one has been selected while it is open
void endAnimations();          // before the view goes
bool isTypingTime();           // how long one moves, or when it begins

// After the child has moved an element, or changed it.
void keepEffect(projectObject& element, double across, double down);

// The names from which a child chooses: of a character those of its own animations, as the file in its folder
// lists them; without a folder, the effects for pictures and texts.
std::vector<std::string> getAnimations(const std::string& folder = "");

}  // namespace app::editor
