#include "app/creator/pack_dialogs.h"

#include "app/creator/dialogs.h"
#include "app/creator/shared.h"
#include "app/look.h"
#include "app/main.h"

namespace app::creator::helpAnimation {
namespace {

Dialog downloadDialog, cancelDialog;
std::string cancelFolder;  // of the pack in the dialog `cancelDialog`
Text progress;

void rebuildShelf() {
  if (rebuildAssetShelf) rebuildAssetShelf();
}

void showPromotion(const AssetPack& pack, const Group& frame) {
  if (pack.assetPromoUrl.empty() || pack.assetPromoUrl == "NULL") return;
  const Path file = temporary / "asset_promotion.png";
  http({.url = withServer(pack.assetPromoUrl), .into = file}, [file, frame](const HttpResponse& response) {
    if (response.ok() && frame.exists()) picture(file).at(centreX, centreY - 112).into(frame);
  });
}

}  // namespace

void wantToDownload(const AssetPack& pack) {
  downloadDialog.open(pack.isFree ? "creator/asset_pack_page.png" : "creator/asset_pack_buy.png");
  downloadDialog
      .text("Asset Pack: \"" + pack.name() + "\"", 250, 96, {.size = 25, .width = 400, .colour = look::ink})
      .anchor(left);
  showPromotion(pack, group().into(downloadDialog.group()));
  if (pack.isFree) downloadDialog.picture("creator/assets/free.png", 728, 306);  // a sticker in the corner
  downloadDialog.addButton("creator/yes.png", centreX - 90, 540, [pack] {
    downloadDialog.close();
    if (pack.folderName == "Assets/Abc") creatorClient().unpackBuiltInAssets(true);
    creatorClient().scheduleAssetsDownloads(pack.url, pack.folderName, pack.objectId);
    rebuildShelf();
  });
  downloadDialog.addButton("creator/no.png", centreX + 90, 540, [] { downloadDialog.close(); });
}

void cancelDownload(const AssetPack& pack) {
  cancelDialog.open("creator/error_page.png", [] { cancelFolder = ""; });
  cancelFolder = pack.folderName;
  cancelDialog.say("Asset Pack \"" + pack.name() +
                       " \" is being downloaded from Jubra N Grow Store.\nDo you want to cancel it?",
                   300);
  progress = cancelDialog.text("", 312, 380, {.size = 20, .colour = look::ink}).anchor(left);
  cancelDialog.addYesNo([pack] {
    creatorClient().cancelAssetDownload(pack.objectId);
    rebuildShelf();
  });
}

void updateAssetsProgress(const std::string& folder, const std::string& words) {
  if (folder == "remove") {
    cancelDialog.close();
    rebuildShelf();
  } else if (folder == cancelFolder) {
    progress.text(words);
  }
}

void deleteAssetsPack(const AssetPack& pack) {
  static Dialog question;
  question.open();
  question.say("Do you want to delete Asset pack \"" + pack.name() + "\" from your device?");
  question.addYesNo([pack] {
    const Path folder = documents / pack.folderName;
    if (!folderExists(folder)) return;
    // The shelf shows only packs that have a folder. So an empty folder stays, and the child can download the
    // pack again.
    if (!removeTree(folder) || !makeFolder(folder))
      print("Not all of " + pack.folderName + " could be deleted");
    creatorClient().forgetPack(pack.objectId);
    rebuildShelf();
  });
}

}  // namespace app::creator::helpAnimation
