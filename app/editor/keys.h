// Keyboard shortcuts of the desktop build.
#pragma once

namespace app::editor {

void listenToKeys();  // starts after a short delay
void stopKeys();

}  // namespace app::editor
