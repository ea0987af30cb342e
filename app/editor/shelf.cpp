#include "app/editor/shelf.h"

namespace app::editor {

void openAssetShelf() {}
void openTextShelf() {}
void replaceOnShelf() {}
bool isShelfOpen() { return false; }
void rebuildAssetShelf() {}

}  // namespace app::editor
