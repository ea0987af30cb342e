// The asset shelf: browses the packs, adds what is touched to the open frame, or puts it into the selected
// picture.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

inline std::string shelfFolder = "Assets";  // that it shows, among the documents

// It slides in, and the controls around the page make room.
void openAssetShelf();  // to add to the open frame
void openTextShelf();   // the same, with the kinds of text
void replaceOnShelf();  // another picture for the selected element
bool isShelfOpen();
void openFolder(const std::string& folder);  // from its start; the shelf stays in view, or hidden
// After a pack has come, gone or failed, which can happen at any moment.
void rebuildAssetShelf();

}  // namespace app::editor
