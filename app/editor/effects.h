// The shelf for animations. There the child chooses an effect for the selected element, records where the
// movement starts and ends, and plays it.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

inline bool animationModeOn = false;              // the shelf is shown instead of the tools
inline bool isAnimationRecordingStarted = false;  // if true, only the selected element can be touched

void buildAnimationShelf();    // adds the hidden shelf; call whenever the edit view opens
void openAnimationShelf();     // for the selected element
void refreshAnimationsList();  // updates the shelf; call after another element was selected
void endAnimations();          // stops all effects; call before the edit view is removed
bool isTypingEffectTime();     // whether the child is typing the duration or the delay

// Updates the element's effect after the child has changed the element, or has moved it by this distance.
void updateEffect(projectObject& element, double across, double down);

// Returns the names of the effects that an element can have. For a character, pass its folder: a file in it
// lists the character's own animations. For pictures and texts, pass no folder.
std::vector<std::string> getAnimations(const std::string& folder = "");

}  // namespace app::editor
