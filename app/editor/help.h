// The editor's hints, one at a time. In each run of the app, a hint appears until the child has done what it
// shows, and "assetProperty" only once, for the first element.
#pragma once

#include "app/globals.h"

namespace app::editor {

// Shows a hint ("doubleTap", "panelType", "addNewAsset" or "assetProperty") instead of the current one. Does
// nothing if the hint is no longer needed, or if the book is read-only.
void startHelp(const std::string& kind);
void stopHelp();

}  // namespace app::editor
