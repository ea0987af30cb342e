/*
 * Shows one folder at a time as a row of subfolders or pictures, and hands a touched picture to
 * `pickFromShelf`. The opening functions choose `shelfFolder` and slide the shelf in, while
 * `openFolder` refills a shelf that is already open. A refill discards all controls and builds
 * them again, so the folder and the scroll position are kept outside them, in `shelfFolder` and
 * `scrolledBy`. `openFolder` resets that position, and `rebuildAssetShelf` keeps it.
 */
#include "app/editor/shelf.h"

#include <algorithm>

#include "app/creator/pack_dialogs.h"
#include "app/editor/folderRow.h"
#include "app/editor/help.h"
#include "app/editor/ownPictures.h"
#include "app/editor/picking.h"
#include "app/main.h"
#include "app/toast.h"

namespace app::editor {
namespace {

constexpr auto top = "Assets", textPack = "Assets/Abc", paragraphs = "Assets/Abc/Paragraph",
               characters = "SpineAnimation/Animation";
constexpr double step = 150;  // how far a scroll button scrolls at a time

Group shelf;
FolderRow row;
double scrolledBy = 0;
Timer scrolling;

// ---- The course's filter ----

// Returns whether the filter contains `name`, and its first occurrence is followed by one of the separators
// or by the end of the filter.
bool isInFilter(const std::string& name, std::string_view separators) {
  // Call this only if there is a filter. In "Animals,Farm/Cows", the name "Farm" passes with the
  // separators ",/" but not with "," alone. For an absent name `end` is meaningless, but then it
  // isn't used.
  const auto at = assetsToShow->find(name), end = at + name.size();
  return at != std::string::npos &&
         (end == assetsToShow->size() || separators.find((*assetsToShow)[end]) != std::string_view::npos);
}

// Needs a path of at least two parts if it starts with `top`. With `filtersInsidePacks` and the
// filter "Farm/Cows,Sea", the pack "Farm" and its folder "Cows" are offered, but not "Farm/Pigs";
// every folder in "Sea" is. Deeper folders aren't checked, as they are reached through an offered
// one.
bool isFolderOffered(const std::string& folder) {
  const auto parts = split(folder, "/");
  if (!workspace->hasCharacters && parts.back() == "Animation") return false;
  if (!assetsToShow || parts[0] != top || parts.size() > 3) return true;
  const bool mayNameParts = workspace->filtersInsidePacks;
  if (parts.size() == 2) return isInFilter(parts[1], mayNameParts ? ",/" : ",");
  return !mayNameParts || isInFilter(parts[1], ",") || isInFilter(parts[1] + "/" + parts[2], ",/");
}

// ---- The contents ----

// A pack that isn't on the device has a badge, which opens a dialog about the download.
void addPack(const std::string& name, const AssetPack& pack) {
  namespace dialogs = creator::helpAnimation;
  const bool isDownloading = pack.status == "DOWNLOAD" || pack.status == "DOWNLOADING";
  // The icon gets no action, so the pack can't be opened from here; only the badge responds.
  const Object icon = row.addFolder(shelfFolder + "/" + name, {});
  const Object badge = picture(isDownloading ? "creator/downloading.png" : "creator/download_show.png")
                           .at(icon.x(), icon.y())
                           .into(row.view.content());
  row.view.onRelease(badge,
                     [=] { isDownloading ? dialogs::cancelDownload(pack) : dialogs::wantToDownload(pack); });
}

void addFolder(const std::string& name) {
  const std::string folder = shelfFolder + "/" + name;
  const bool isDesktop = deviceName == "Win32", isOwn = name == "User";
  const auto pack = shelfFolder == top ? creatorClient().getSchedulingData(folder) : std::nullopt;
  const bool isDownloaded = pack && pack->status == "DOWNLOADED";
  // An older copy of a pack can still be opened while an update is available, so such a pack is
  // shown as a normal folder.
  if (pack && !isDownloaded && !pack->isUpdateAvailable) return addPack(name, *pack);

  std::function<void()> longPressed;
  if (isDownloaded)
    longPressed = [=] {
      if (!isDesktop && !isOffline && !isOwn) creator::helpAnimation::deleteAssetsPack(*pack);
    };
  row.addFolder(
      folder,
      [=] {
        isOwn && !isDesktop ? pickFromGallery() : openFolder(name == "Animation" ? characters : folder);
      },
      longPressed);
}

void addPictureFile(std::string file) {
  if (file.find("Assets/User/") == std::string::npos) file = shelfPicture(file);
  if (file.empty()) return;
  row.addPicture(pictureFile(file), [=] { pickFromShelf(file); });
}

// The sign of `by` tells the direction. To the left, scrolling stops at 0. To the right, it goes
// at most 60 past the end: with `last` 300, a step of 150 leads from 100 to 250, but from 200 to
// 360. If everything fits, the right button does nothing.
void addScrollButton(const char* file, double x, double by) {
  auto scroll = [=] {
    const auto& view = row.view;
    const double at = view.across(), last = view.contentWidth() - view.width();
    if (by < 0)
      view.scrollTo(std::max(at + by, 0.0), 0, 500ms);
    else if (last > 0)
      view.scrollTo(at + by < last ? at + by : last + 60, 0, 500ms);
  };
  picture(file).at(x, 100).into(shelf).onTouch([=](const Touch& touch) {
    if (touch.began()) {
      touch.capture();
      scroll();
      scrolling.cancel();  // another finger may hold the other button
      scrolling = every(500ms, scroll);
    } else if (touch.ended()) {
      scrolling.cancel();
    }
  });
}

void fillShelf() {
  // The buttons are about to be removed, and a removed button may not get the end of its touch,
  // which would stop the timer.
  scrolling.cancel();
  for (auto& part : shelf.children()) part.remove();
  picture("creator/asset_shelf2.png").at(centreX, 100).scale(0.97, 1).swallowTouches().into(shelf);
  if (workspace->hasScrollButtons) {
    addScrollButton("creator/left_btn.png", 110, -step);
    addScrollButton("creator/right_btn.png", canvasWidth - 110, step);
  }
  addButton("creator/close.png", 978, 40, shelf, [] { select(lastFrameElement()); }).name("assetsPanelClose");
  showFolderPath(shelf, {"Home/", top, 200}, shelfFolder, openFolder);

  // The board is added before the row so that it lies behind it. Its height is set later, when it
  // is known whether there are folders.
  const Object board = picture("creator/shelf_board.png").into(shelf);
  row = FolderRow(shelf);
  bool hasFolders = false;
  const auto names = listFolder(documents / shelfFolder);
  for (auto& name : names) {
    const std::string path = shelfFolder + "/" + name;
    if (!folderExists(documents / path)) continue;
    const bool isOffered = isFolderOffered(path);
    if (isOffered) addFolder(name);
    // A hidden folder still counts as a folder, so pictures beside it stay hidden too, unless the
    // workspace has `showsBesideHidden`.
    if (isOffered || !workspace->showsBesideHidden) hasFolders = true;
  }
  for (auto& name : names)
    if (const std::string path = shelfFolder + "/" + name; !hasFolders && fileExists(documents / path))
      addPictureFile(path);
  board.at(centreX, hasFolders ? 155 : 167);  // the names of folders are written on the board
  row.view.scrollTo(scrolledBy, 0);
  row.view.onScroll([] { scrolledBy = row.view.across(); });
}

void slideIn() {
  stopHelp();
  endTyping();
  if (!shelf) shelf = newShelf();
  fillShelf();
  showBar(shelf, 1000ms);
}

}  // namespace

bool isShelfOpen() { return isShown(shelf); }

void openFolder(const std::string& folder) {
  // Copied before the refill, which removes the touched icon: its action may own the string that
  // `folder` refers to.
  shelfFolder = folder;
  scrolledBy = 0;
  if (isShelfOpen()) fillShelf();
}

void openAssetShelf() {
  select(noElement);
  slideIn();
}

void openTextShelf() {
  const auto pack = creatorClient().getSchedulingData(textPack);
  // If the client doesn't know the pack, the folder itself shows whether the texts are there.
  if (pack ? pack->status != "DOWNLOADED" : !folderExists(documents / paragraphs)) {
    toast->show("Getting the text asset pack. Please wait for few seconds and then try again ...", 3000ms);
    return creatorClient().unpackBuiltInAssets(true);
  }
  openFolder(paragraphs);
  openAssetShelf();
}

void replaceOnShelf() {
  const auto& element = *selectedRecord();
  if (element.kind() == Kind::character || (element.effect && !workspace->replacesMoving))
    return tellNotReplaceable();
  const bool isOwn = element.object.starts_with("Project/"), isDesktop = deviceName == "Win32";
  if (!isOwn || isDesktop)
    openFolder(isOwn ? "Assets/User" : element.object.substr(0, element.object.rfind('/')));
  // Calls `slideIn` instead of `openAssetShelf`, which would clear the selection and so lose the
  // element to replace.
  slideIn();
  if (isOwn && !isDesktop) pickFromGallery();
}

void rebuildAssetShelf() {
  if (isShelfOpen()) fillShelf();
  redrawPlaceholders();
}

}  // namespace app::editor
