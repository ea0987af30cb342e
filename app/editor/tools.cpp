#include "app/editor/tools.h"

namespace app::editor {

void buildToolBars() {}
void refreshToolState() {}
void deleteElement() {}

}  // namespace app::editor
