// The hints of the edit view and the overview: one at a time, and each until the child has done once what it
// shows.
#pragma once

#include "app/fields.h"

namespace app::editor {

inline std::string currentHelp;  // "doubleTap", "panelType", "addNewAsset", "assetProperty"; "" for none

void startHelp(const std::string& kind);  // in place of the one that is shown
void stopHelp();

}  // namespace app::editor
