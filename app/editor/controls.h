// What the editor's controls are made of, and the strip along the top of the screen, where one bar or shelf
// stands at a time.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

// Acts as soon as a finger goes down on it. Taps don't reach the page below: two quick ones would open it.
Object control(const Path& file, double x, double y, const Group& into, std::function<void()> act);

// Children touch twice. Of two quick touches on one place the second does nothing: it would undo the first,
// or meet what has come there in the meantime.
std::function<void()> once(std::pair<double, double> place, std::function<void()> act);

// A course may offer a few tools only: "Scale", "Rotate", "Flip", "Opacity", "ToFront", "Replace", "Copy",
// "PageOption".
bool isOffered(std::string_view tool);

// Waits above the screen, and goes with its view. While a shelf is in view, `layers.corners` is hidden.
Group newBar();
Group newShelf();
void showBar(const Group& bar, Ms time = 500ms);  // slides in, and the one that was there out. {}: none
bool isShown(const Group& bar);                   // or on its way in

}  // namespace app::editor
