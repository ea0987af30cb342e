// What the tools do with the selected element.
#pragma once

#include "app/editor/editor.h"

namespace app::editor {

void resize(int across, int down);  // by so many steps; one that would leave the bounds changes nothing
void turn(int steps);               // clockwise
void mirror(double projectObject::*scale);
void fade(int steps);  // towards full opacity
void pin(bool isLocked);
void deleteElement();  // the next one below it is selected then

}  // namespace app::editor
