// What the creator's screens share while a child works: hints that show once what to touch, and the ways into
// the workspace.
#pragma once

#include "app/fields.h"

namespace app::creator {

// Of the workspace: empty until one is loaded. `rebuildAssetShelf` shows the packs as they are now, on the
// shelf if it is open, and on the page.
inline std::function<void()> leaveWorkspace, rebuildAssetShelf;

// Keys do nothing in the workspaces and in the project manager: a question is open. Its end takes it back.
inline bool isKeyBoardBlocked = false;

namespace helpAnimation {

// Hints stand above the screen, take no touches and belong to nobody: stop the one that is shown before the
// next one, and when the screen is left. Kinds: "doubleTap", "doubleTapPreview", "addNewAsset",
// "assetProperty", "panelType", "newProject", "openBook", "iWillHelp", "statusHelp", "snapShotHelp",
// "startAnimation", "stopAnimation". "saveNGoBack" asks whether to save before the workspace is left.
void initialize(const std::string& kind);
void stop(const std::string& kind);

}  // namespace helpAnimation

}  // namespace app::creator
