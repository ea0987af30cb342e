// The asset shelf: browses packs, and adds a touched picture to the open frame or replaces the selected one.
#pragma once

#include "app/editor/controls.h"

namespace app::editor {

inline std::string shelfFolder = "Assets";  // the folder that the shelf shows, in the documents folder

// These slide the shelf in.
void openAssetShelf();  // to add an element to the open frame
void openTextShelf();   // the same, in the folder of texts
void replaceOnShelf();  // to replace the selected element's picture

bool isShelfOpen();
void openFolder(const std::string& folder);  // changes `shelfFolder`; doesn't show or hide the shelf
// Updates the shelf if it is open, and the placeholders of missing pictures on the page. Called when the
// download of a pack starts or ends, which can happen at any time, and when a pack is deleted.
void rebuildAssetShelf();

}  // namespace app::editor
