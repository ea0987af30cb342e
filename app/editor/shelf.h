// The asset shelf: browses the packs, adds what is touched to the open frame, or puts it into the selected
// picture.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

inline std::string shelfFolder = "Assets";  // that it shows, among the documents

void openAssetShelf();  // slides in; the controls around the page make room
bool isShelfOpen();
// After a pack has come, gone or failed, which can happen at any moment: it stays in view, or hidden.
void rebuildAssetShelf();

}  // namespace app::editor
