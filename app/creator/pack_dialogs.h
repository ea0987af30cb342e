// The asset shelf's dialogs about a pack: to download it, to cancel the download, and to delete the pack.
#pragma once

#include "app/creator/parsehandler.h"

namespace app::creator::helpAnimation {

void wantToDownload(const AssetPack& pack);
void cancelDownload(const AssetPack& pack);
void deleteAssetsPack(const AssetPack& pack);
// Shows `words` in the dialog for cancelling a download, if it is open for the pack in `folder`. With
// "remove" instead of a folder, closes this dialog and updates the shelf.
void updateAssetsProgress(const std::string& folder, const std::string& words = "");

}  // namespace app::creator::helpAnimation
