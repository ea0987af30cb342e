// What the shelf asks about a pack of pictures: to fetch it, to stop that, and to take it off the device.
#pragma once

#include "app/creator/parsehandler.h"

namespace app::creator::helpAnimation {

void wantToDownload(const AssetPack& pack);
void cancelDownload(const AssetPack& pack);
void deleteAssetsPack(const AssetPack& pack);
// Of the pack that stands in a folder; "remove": one is there.
void updateAssetsProgress(const std::string& folder, const std::string& words = "");

}  // namespace app::creator::helpAnimation
