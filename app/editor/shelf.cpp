#include "app/editor/shelf.h"

namespace app::editor {

void openAssetShelf() {}
bool isShelfOpen() { return false; }
void rebuildAssetShelf() {}

}  // namespace app::editor
