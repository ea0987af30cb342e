// What the creator's screens share while a child works: hints that show once what to touch, and the questions
// that several screens ask.
#pragma once

#include "app/creator/parsehandler.h"

namespace app::creator {

// Of the workspace: empty until one is loaded. `rebuildAssetShelf` shows the packs as they are now; it does
// nothing while no shelf is there.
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

void deleteBookStart(const std::string& kind);  // "audio": the book has voice recordings too; else "book"

// What the shelf asks about a pack of pictures: to fetch it, to stop that, and to take it off the device.
void wantToDownload(const AssetPack& pack);
void cancelDownload(const AssetPack& pack);
void deleteAssetsPack(const AssetPack& pack);
// Of the pack that stands in a folder; "remove": one is there.
void updateAssetsProgress(const std::string& folder, const std::string& words = "");

}  // namespace helpAnimation

}  // namespace app::creator
