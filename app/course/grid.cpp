#include "app/course/grid.h"

#include <algorithm>

#include "app/controls/paging.h"
#include "app/creator/parsehandler.h"
#include "app/look.h"
#include "app/main.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::course {
namespace {

Pager pager;
const GridLook* look = nullptr;
std::vector<Tile> tiles;
std::vector<Group> drawn;  // the tiles of each page
Group controls;
Object background, loading;
Text label;

Path imageOfPack(const std::string& name) { return documents / (packFolder() + "Images/" + name); }

void showTiles(bool show) {
  std::erase_if(drawn, [](auto& page) { return !page.exists(); });
  for (auto& page : drawn) page.visible(show);
  loading.visible(!show);
}

void openOnTouch(const Object& part, const Tile& tile) {
  ignoreAccidentalTaps(part).onTouch([tile](const Touch& touch) {
    if (touch.began()) {
      touch.capture();
      if (!pager.busy() && tile.showsLoading) showTiles(false);
    } else if (touch.ended() && touch.isCaptured()) {
      touch.release();
      const bool mayOpen = touch.phase == Phase::ended && !pager.busy();
      showTiles(true);
      if (mayOpen) tile.open();
    }
  });
}

void drawTile(const Group& into, const Tile& tile, bool isNeighbour) {
  constexpr double frameSize = 180, iconSize = 60, plateHeight = 60;
  if (look->isFramed) packPicture(imageOfPack("frame.png"), frameSize, frameSize).into(into);
  Object plate = packPicture(imageOfPack("content_title_bg.png"),
                             isNeighbour ? look->neighbourPlateWidth : look->plateWidth, plateHeight);
  plate.at(0, look->plateDown).into(into);
  Object picture = packPicture(documents / (packFolder() + tile.icon), look->picture, look->picture);
  openOnTouch(picture.into(into), tile);
  openOnTouch(plate, tile);

  TextStyle letters{.size = 18, .width = look->titleWidth, .colour = look::ink, .align = Align::centre};
  text(tile.title, shrinkToFit(tile.title, letters, plateHeight - 8)).at(0, look->plateDown).into(into);
  if (tile.openStatus)
    engine::picture("assets/global_student_print.png", iconSize, iconSize)
        .at(frameSize / 2 - 15, 15 - frameSize / 2)
        .into(into)
        .onRelease(tile.openStatus);
}

// Draws the pictures below the topics. In older packs they are part of the background.
void drawPlaces(const Group& page, int count) {
  for (int i = 0; i < std::min(count, int(look->spots.size())); ++i) {
    const Path place = imageOfPack("place" + std::to_string(i + 1) + ".png");
    auto [x, y] = look->spots[i];
    if (fileExists(place)) picture(place).at(centreX + x, centreY + y).into(page);
  }
}

// A page may have its own background, with a path that ends at the last topic.
Path groundOf(int page) {
  const Path own = imageOfPack("page" + std::to_string(page) + "_" + look->background);
  return fileExists(own) ? own : imageOfPack(look->background);
}

void drawPage(const Group& page, int first, bool isNeighbour) {
  picture(groundOf(first / int(look->spots.size()) + 1)).at(centreX, centreY).into(page);
  if (!look->isFramed) drawPlaces(page, int(tiles.size()) - first);
  Group all = group().into(page);
  drawn.push_back(all);
  for (std::size_t i = 0; i < look->spots.size() && first + i < tiles.size(); ++i) {
    auto [x, y] = look->spots[i];
    drawTile(group().at(centreX + x, centreY + y).into(all), tiles[first + i], isNeighbour);
  }
}

void showPage() {
  label.text(pager.label());
  for (Object progress : {assetDownloadProgTextBg, Object(assetDownloadProgText)}) progress.toFront();
}

void openPages(int& offset) {
  pager.open({.offset = &offset,
              .base = 1,
              .count = [] { return int(tiles.size()); },
              .draw = drawPage,
              .turned = showPage});
}

// Downloads a class's pack again.
void fetchAgain() {
  const auto classroom = findOpenClass();
  if (!classroom || !user().isSignedIn() || isOffline) return toast->show(damaged, 6000ms);
  startProgressDialog("Downloading required files");
  parseHandlerPBF->downloadClassroomInitialData(usersessiondata, Json::array({*classroom}), 1, false);
}

}  // namespace

void openGrid(const GridLook& newLook, int& offset, std::optional<std::vector<Tile>> newTiles,
              const char* back) {
  closeGrid();
  look = &newLook;
  tiles = newTiles.value_or(std::vector<Tile>());
  if (newTiles) {
    openPages(offset);
  } else {
    background = picture("assets/scene.png").at(centreX, centreY);
    fetchAgain();
  }
  controls = group();
  if (newTiles) {
    constexpr double x = canvasWidth - 75, y = 36;
    roundedRectangle(130, 40, 20).fill(look::ink).alpha(0.8).at(x, y).into(controls);
    label = text(pager.label(), {.size = 20}).at(x, y).into(controls);
  }
  ignoreAccidentalTapsAtFirst(picture("assets/back.png").at(40, 44).into(controls)).onRelease([back] {
    if (!pager.busy()) goTo(back);
  });
  loading = picture("assets/loading.png").at(centreX, canvasHeight - 100).into(controls).hide();
  showSchoolLogo().into(controls);
}

void closeGrid() {
  pager.remove();
  controls.remove();
  background.remove();
  drawn.clear();
}

}  // namespace app::course
