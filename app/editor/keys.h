// The keyboard of the desktop build.
#pragma once

namespace app::editor {

void listenToKeys();  // from a moment after the screen has opened
void stopKeys();

}  // namespace app::editor
