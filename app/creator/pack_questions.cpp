#include "app/creator/pack_questions.h"

#include "app/creator/questions.h"
#include "app/creator/shared.h"
#include "app/look.h"
#include "app/main.h"

namespace app::creator::helpAnimation {
namespace {

Question offer, stopping;
std::string stoppingFolder;  // of the pack that `stopping` asks about
Text progress;

void rebuildShelf() {
  if (rebuildAssetShelf) rebuildAssetShelf();
}

void showPromotion(const AssetPack& pack, const Group& frame) {
  if (pack.assetPromoUrl.empty() || pack.assetPromoUrl == "NULL") return;
  const Path file = temporary / "asset_promotion.png";
  http({.url = withServer(pack.assetPromoUrl), .into = file}, [file, frame](const HttpAnswer& answer) {
    if (answer.ok() && frame.exists()) picture(file).at(centreX, centreY - 112).into(frame);
  });
}

}  // namespace

void wantToDownload(const AssetPack& pack) {
  offer.open(pack.isFree ? "creator/asset_pack_page.png" : "creator/asset_pack_buy.png");
  offer.text("Asset Pack: \"" + pack.name() + "\"", 250, 96, {.size = 25, .width = 400, .colour = look::ink})
      .anchor(left);
  showPromotion(pack, group().into(offer.group()));
  if (pack.isFree) offer.picture("creator/assets/free.png", 728, 306);  // sticks to its corner
  offer.control("creator/yes.png", centreX - 90, 540, [pack] {
    offer.close();
    if (pack.folderName == "Assets/Abc") creatorClient().unpackBuiltInAssets(true);
    creatorClient().scheduleAssetsDownloads(pack.url, pack.folderName, pack.objectId);
    rebuildShelf();
  });
  offer.control("creator/no.png", centreX + 90, 540, [] { offer.close(); });
}

void cancelDownload(const AssetPack& pack) {
  stopping.open("creator/error_page.png", [] { stoppingFolder = ""; });
  stoppingFolder = pack.folderName;
  stopping.say("Asset Pack \"" + pack.name() +
                   " \" is being downloaded from Jubra N Grow Store.\nDo you want to cancel it?",
               300);
  progress = stopping.text("", 312, 380, {.size = 20, .colour = look::ink}).anchor(left);
  stopping.answers([pack] {
    creatorClient().cancelAssetDownload(pack.objectId);
    rebuildShelf();
  });
}

void updateAssetsProgress(const std::string& folder, const std::string& words) {
  if (folder == "remove") {
    stopping.close();
    rebuildShelf();
  } else if (folder == stoppingFolder) {
    progress.text(words);
  }
}

void deleteAssetsPack(const AssetPack& pack) {
  static Question question;
  question.open();
  question.say("Do you want to delete Asset pack \"" + pack.name() + "\" from your device?");
  question.answers([pack] {
    const Path folder = documents / pack.folderName;
    if (!folderExists(folder)) return;
    // The empty folder stays: the shelf offers the pack there again.
    if (!removeTree(folder) || !makeFolder(folder))
      print("Not all of " + pack.folderName + " could be deleted");
    creatorClient().forgetPack(pack.objectId);
    rebuildShelf();
  });
}

}  // namespace app::creator::helpAnimation
