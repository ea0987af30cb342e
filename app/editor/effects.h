// The shelf for animations: choosing an effect, recording its start and end, and playing it
// (effects/recorded.h).
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

inline bool animationModeOn = false;              // the shelf is shown instead of the tools
inline bool isAnimationRecordingStarted = false;  // if true, only the selected element can be touched

void buildAnimationShelf();    // adds the hidden shelf; call whenever the edit view opens
void openAnimationShelf();     // for the selected element
void refreshAnimationsList();  // updates the shelf; call after another element was selected
void endAnimations();          // stops all effects; call before the view is removed
bool isTypingEffectTime();     // whether the child is typing the duration or the delay

// Updates the effect after the child has moved or changed its element.
void updateEffect(projectObject& element, double across, double down);

// Returns the names to choose from: a character's own animations, which a file in its folder lists, or
// without a folder the effects for pictures and texts.
std::vector<std::string> getAnimations(const std::string& folder = "");

}  // namespace app::editor
