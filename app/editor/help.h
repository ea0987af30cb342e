// The hints of the editor: one at a time, and each until the child has done once what it shows.
#pragma once

#include "app/fields.h"

namespace app::editor {

// "doubleTap", "panelType", "addNewAsset" or "assetProperty", in place of the one that is shown. Nothing when
// the child knows it already.
void startHelp(const std::string& kind);
void stopHelp();

}  // namespace app::editor
