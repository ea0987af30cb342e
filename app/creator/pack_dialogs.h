// The asset shelf's dialogs about a pack: to download it, to cancel the download, and to delete the pack.
#pragma once

#include "app/creator/parsehandler.h"

namespace app::creator::helpAnimation {

void wantToDownload(const AssetPack& pack);
void cancelDownload(const AssetPack& pack);
void deleteAssetsPack(const AssetPack& pack);
// Shows the progress of the pack in `folder`. With "remove", after a download has ended, it closes the dialog
// for cancelling and updates the shelf.
void updateAssetsProgress(const std::string& folder, const std::string& words = "");

}  // namespace app::creator::helpAnimation
