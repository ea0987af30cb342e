#include "app/editor/tools.h"

namespace app::editor {

void buildToolBars() {}
void refreshToolState() {}
bool copyElement() { return false; }
void pasteElement() {}
void deleteElement() {}

}  // namespace app::editor
