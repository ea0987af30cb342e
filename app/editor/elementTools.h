// The actions of the tools, which change the selected element.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void resize(int across, int down);  // by a number of steps; does nothing at the limits
void rotateBy(int steps);           // clockwise
void mirror(double projectObject::*scale);
void fade(int steps);  // positive: more opaque
void setPinned(bool isPinned);
void deleteElement();  // then selects the topmost element that is left

}  // namespace app::editor
