// The editor's hints, one at a time. A hint appears again and again until the child has done what it shows.
// Only the hint "assetProperty" appears just once: after the child has opened the shelf on an empty row for
// the first time, and has selected an element. When the app is started again, all hints appear again.
#pragma once

#include "app/globals.h"

namespace app::editor {

// Shows a hint ("doubleTap", "panelType", "addNewAsset" or "assetProperty") instead of the current one. Does
// nothing if the hint is no longer needed, or if the book is read-only.
void startHelp(const std::string& kind);
void stopHelp();

}  // namespace app::editor
