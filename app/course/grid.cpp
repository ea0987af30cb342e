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
const GridLayout* layout = nullptr;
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
  if (layout->isFramed) packPicture(imageOfPack("frame.png"), frameSize, frameSize).into(into);
  Object plate = packPicture(imageOfPack("content_title_bg.png"),
                             isNeighbour ? layout->neighbourPlateWidth : layout->plateWidth, plateHeight);
  plate.at(0, layout->plateDown).into(into);
  Object picture = packPicture(documents / (packFolder() + tile.icon), layout->picture, layout->picture);
  openOnTouch(picture.into(into), tile);
  openOnTouch(plate, tile);

  TextStyle letters{.size = 18, .width = layout->titleWidth, .colour = look::ink, .align = Align::centre};
  text(tile.title, shrinkToFit(tile.title, letters, plateHeight - 8)).at(0, layout->plateDown).into(into);
  if (tile.openStatus)
    engine::picture("assets/global_student_print.png", iconSize, iconSize)
        .at(frameSize / 2 - 15, 15 - frameSize / 2)
        .into(into)
        .onRelease(tile.openStatus);
}

// Draws a piece of scenery behind each topic. In older packs it is part of the background.
void drawScenery(const Group& page, int count) {
  for (int i = 0; i < std::min(count, int(layout->spots.size())); ++i) {
    const Path scenery = imageOfPack("place" + std::to_string(i + 1) + ".png");
    auto [x, y] = layout->spots[i];
    if (fileExists(scenery)) picture(scenery).at(centreX + x, centreY + y).into(page);
  }
}

// The background shows a path from topic to topic. A page with fewer topics may have a background picture of
// its own, where the path ends at the last topic.
Path backgroundOf(int page) {
  const Path own = imageOfPack("page" + std::to_string(page) + "_" + layout->background);
  return fileExists(own) ? own : imageOfPack(layout->background);
}

void drawPage(const Group& page, int first, bool isNeighbour) {
  picture(backgroundOf(first / int(layout->spots.size()) + 1)).at(centreX, centreY).into(page);
  if (!layout->isFramed) drawScenery(page, int(tiles.size()) - first);
  Group tileGroup = group().into(page);
  drawn.push_back(tileGroup);
  for (std::size_t i = 0; i < layout->spots.size() && first + i < tiles.size(); ++i) {
    auto [x, y] = layout->spots[i];
    drawTile(group().at(centreX + x, centreY + y).into(tileGroup), tiles[first + i], isNeighbour);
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

// Downloads the open class's pack again. If no class of a school is open, or nobody is signed in, the user
// gets a message instead. In the offline edition, the user always gets this message.
void replaceDamagedPack() {
  const auto classroom = findOpenClass();
  if (!classroom || !user().isSignedIn() || isOffline) return toast->show(damaged, 6000ms);
  startProgressDialog("Downloading required files");
  parseHandlerPBF->downloadClassroomInitialData(usersessiondata, Json::array({*classroom}), 1, false);
}

}  // namespace

void openGrid(const GridLayout& newLayout, int& offset, std::optional<std::vector<Tile>> newTiles,
              const char* back) {
  closeGrid();
  layout = &newLayout;
  tiles = newTiles.value_or(std::vector<Tile>());
  if (newTiles) {
    openPages(offset);
  } else {
    background = picture("assets/scene.png").at(centreX, centreY);
    replaceDamagedPack();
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
