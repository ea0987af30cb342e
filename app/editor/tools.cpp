#include "app/editor/tools.h"

namespace app::editor {

void buildToolBars() {}
void refreshToolState() {}
void copyElement() {}
void pasteElement() {}
void deleteElement() {}

}  // namespace app::editor
