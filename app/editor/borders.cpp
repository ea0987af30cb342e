#include "app/editor/borders.h"

namespace app::editor {

void buildBorderTools() {}
void refreshBorderOptions() {}
void showBorderShelf() {}
void showBorderOptions() {}

}  // namespace app::editor
