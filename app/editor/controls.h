// The editor's buttons, and the area along the top of the screen, which shows one toolbar or shelf at a time.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// Adds a button that reacts when a finger goes down. The button consumes taps: otherwise a double tap on it
// would also open the frame below.
Object addButton(const Path& file, double x, double y, const Group& into, std::function<void()> act);

// Guards `act` against accidental double taps: the second of two quick touches in the same place is ignored.
// The second touch would undo the first, or hit a control that has just appeared there.
std::function<void()> ignoreDoubleTap(std::pair<double, double> position, std::function<void()> act);

// Returns whether the editor offers a tool. `buttonsToShow` can hide the tools "Scale", "Rotate", "Flip",
// "Opacity", "ToFront", "Replace", "Copy" and "PageOption", but no course sets `buttonsToShow` yet.
bool isToolEnabled(std::string_view tool);

// Create an empty bar or shelf. It is outside the screen, above the top edge, until `showBar` slides it in.
// `clearView` removes it. While a shelf is shown, `layers.corners` is hidden.
Group newBar();
Group newShelf();
// Slides a bar or shelf in, and the previous one out. If `bar` is empty, only slides the previous one out.
void showBar(const Group& bar, Ms time = 500ms);
bool isShown(const Group& bar);  // also while it slides in

}  // namespace app::editor
