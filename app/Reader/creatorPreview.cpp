#include "app/Reader/creatorPreview.h"

#include "app/Reader/convertXml.h"
#include "app/creator/project.h"

namespace app::Reader::creatorPreview {
namespace {

Group panel;
// The width of the current panel. A panel that specifies no width gets the width of the previous one.
double panelWidth = 0;

bool isText(const Attributes& entry) { return entry.has("type1") && !entry.has("name"); }
bool isPicture(const Attributes& entry) { return entry.has("name") && !entry.has("type1"); }
bool isFrame(const Attributes& entry) { return isText(entry) && entry["type1"] == "rect"; }

// The child's own pictures are part of the book. Pictures from packs are in the documents folder.
Path fileOf(const std::string& name) {
  return name.starts_with("Project/") ? bookFile("effects" + name.substr(name.rfind('/'))) : documents / name;
}

Object drawPicture(const Attributes& entry) {
  Object shown = picture(fileOf(entry["name"]));
  if (!shown.loaded()) shown.picture("creator/asset_delete.png");
  shown.rotation(entry.number("rotation", 0));
  return shown.scale(entry["xflip"] == "yes" ? -1 : 1, entry["yflip"] == "yes" ? -1 : 1);
}

Object drawText(const Attributes& entry) {
  auto& kind = creator::textKindOf(entry["type1"]);
  auto channel = [&](auto name) { return entry.number(name, 0) / 255; };
  return text(entry["textstr"],
              {.size = kind.size, .width = kind.width, .colour = {channel("r"), channel("g"), channel("b")}});
}

}  // namespace

void initialize(const std::vector<Attributes>& entries, double scale) {
  bool hasElements = false;
  for (auto& entry : entries)
    if (isFrame(entry))
      panelWidth = entry.number("w", panelWidth);
    else
      hasElements |= isText(entry) || isPicture(entry);
  if (!hasElements) return;

  stop();
  panel = group();
  // A panel is as wide as a page (1004 units) or half as wide (497). Panels of other widths are not clipped.
  const double middleX = panelWidth == 1004 ? 512 : 256, middleY = 256;
  for (auto& entry : entries) {
    if (isFrame(entry) || isText(entry) == isPicture(entry)) continue;
    const Object element = isText(entry) ? drawText(entry) : drawPicture(entry);
    element.at(centreX + (entry.number("x", middleX) - middleX) * scale,
               centreY + (entry.number("y", middleY) - middleY) * scale);
    element.scale(element.xScale() * entry.number("xscale", 1) * scale,
                  element.yScale() * entry.number("yscale", 1) * scale);
    element.alpha(entry.number("alpha", 1)).into(panel);
  }
  const char* mask = panelWidth == 497    ? "creator/trial3.png"
                     : panelWidth == 1004 ? "creator/rectangle_mask1.png"
                                          : nullptr;
  // The masks are 300 high, and this scale enlarges them to 512 units.
  if (mask) panel.mask(mask, centreX, centreY, scale * 1.706, scale * 1.706);
}

void stop() { panel.remove(); }

}  // namespace app::Reader::creatorPreview
