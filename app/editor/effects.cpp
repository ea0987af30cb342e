#include "app/editor/effects.h"

namespace app::editor {

void buildAnimationShelf() {}
void openAnimationShelf() {}
void refreshAnimationsList() {}

}  // namespace app::editor
