// The editor's hints: one at a time, each until the child has once done what it shows.
#pragma once

#include "app/globals.h"

namespace app::editor {

// Shows a hint ("doubleTap", "panelType", "addNewAsset" or "assetProperty") instead of the current one. Does
// nothing if the child has already done what the hint shows.
void startHelp(const std::string& kind);
void stopHelp();

}  // namespace app::editor
