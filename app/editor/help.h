// The editor's hints: one at a time, each until the child has once done what it shows.
#pragma once

#include "app/globals.h"

namespace app::editor {

// Shows "doubleTap", "panelType", "addNewAsset" or "assetProperty" instead of the current hint. Does nothing
// if the child knows it already.
void startHelp(const std::string& kind);
void stopHelp();

}  // namespace app::editor
