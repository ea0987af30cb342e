#include "app/editor/borders.h"

#include "app/editor/folderRow.h"
#include "app/editor/pages.h"

namespace app::editor {
namespace {

constexpr auto bordersFolder = "Common/Frames";

Group borderShelf, borderOptions;
std::vector<Object> borderActions;  // the options that need a border

// Returns the border's index in `rowElements()` and `elementViews`, or `noElement` if the page has no border.
int borderSlot() {
  return arr.empty() || rowElements().empty() || !rowElements().back().isBorder()
             ? noElement
             : int(rowElements().size()) - 1;
}

CanvasMapping currentMapping() {
  return whichMode == Mode::fullPage ? workspace->overview[0] : editMapping();
}

void closeBorders() { whichMode == Mode::fullPage ? showPageStrip() : select(lastFrameElement()); }

// ---- The shelf ----

// The border covers its page, and replaces the previous one.
void placeBorder(const std::string& file) {
  if (arr.empty()) return;
  int slot = borderSlot();
  if (slot == noElement) {
    slot = int(rowElements().size());
    rowElements().emplace_back();
    elementViews.emplace_back();
  }
  projectObject border;
  border.object = file;
  border.index = slot + 1;
  border.frame = frame[currentPage][0][0];
  const double side = border.frame.frameWidth + 2 * border.frame.frameX;
  border.x = border.y = side / 2;
  elementViews[slot].remove();
  elementViews[slot] = drawElement(border, currentMapping());
  border.xScale = side / elementViews[slot].shown.width();
  border.yScale = side / elementViews[slot].shown.height();
  pose(elementViews[slot], border, currentMapping());
  elementViews[slot].shown.into(frameGroups.of(border.frame));
  rowElements()[slot] = border;
  refreshBorderOptions();
}

void fillShelf(const std::string& folder) {
  for (auto& part : borderShelf.children()) part.remove();
  picture("creator/asset_shelf3.png").at(512, 88).scale(0.97, 1.42).swallowTouches().into(borderShelf);
  picture("creator/close.png").at(canvasWidth - 100, 30).onPress(closeBorders).into(borderShelf);
  showFolderPath(borderShelf, {"Select Frame:-  ", bordersFolder, 270}, folder, fillShelf);

  FolderRow row(borderShelf);
  bool hasFolders = false;
  const auto names = listFolder(documents / folder);
  for (auto& name : names) {
    const std::string path = folder + "/" + name;
    if (!folderExists(documents / path)) continue;
    hasFolders = true;
    row.addFolder(path, [=] { fillShelf(path); });
  }
  if (hasFolders) return;
  for (auto& name : names)
    if (const std::string file = shelfPicture(folder + "/" + name); file.ends_with(".png"))
      row.addPicture(pictureFile(file), [=] { placeBorder(file); });
}

// ---- The options ----

void mirror(double projectObject::*scale) {
  const int slot = borderSlot();
  if (slot == noElement) return;
  auto& border = rowElements()[slot];
  border.*scale *= -1;
  pose(elementViews[slot], border, currentMapping());
}

void deleteBorder() {
  if (borderSlot() == noElement) return;
  elementViews.back().remove();
  elementViews.pop_back();
  rowElements().pop_back();
  refreshBorderOptions();
}

void buildBorderOptions() {
  borderOptions = newBar();
  picture("creator/asset_shelf3.png").at(512, 90).scale(0.55, 1.2).swallowTouches().into(borderOptions);
  auto add = [](const std::string& file, double x, double y, std::function<void()> act) {
    return addButton("creator/" + file + ".png", x, y, borderOptions, std::move(act));
  };
  add("replace", 370, 90, showBorderShelf);
  add("close", 700, 40, closeBorders).scale(0.9);
  borderActions = {picture("creator/flip.png").at(490, 90).into(borderOptions),
                   add("flip_x_button", 490, 45, [] { mirror(&projectObject::xScale); }).scale(0.85),
                   add("flip_y_button", 490, 135, [] { mirror(&projectObject::yScale); }).scale(0.85),
                   add("delete_button", 610, 90, deleteBorder)};
}

}  // namespace

void buildBorderTools() {
  if (!isBookFrameEnable) return;
  borderShelf = newShelf();
  buildBorderOptions();
}

void refreshBorderOptions() {
  for (auto& option : borderActions) option.alpha(borderSlot() == noElement ? 0.3 : 1);
  if (isShown(borderOptions)) closeBorders();
}

void showBorderShelf() {
  fillShelf(bordersFolder);
  showBar(borderShelf);
}

void showBorderOptions() {
  refreshBorderOptions();
  showBar(borderOptions);
}

}  // namespace app::editor
