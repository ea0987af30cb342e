/*
 * Draws pages, covers and single elements with the preview's own code, and saves the results as
 * pictures. `drawPage`, `drawCover` and `drawSingleElement` call `clearSheet` first and then build
 * their drawing in the shared `sheet`, in page units. `drawnPixels` and `savePart` read that
 * sheet, so they must run before the next drawing. `saveDrawing` and `saveHalf` work on pixels and
 * files and don't touch the sheet.
 */
#include "exporter/pages.h"

#include <QBuffer>
#include <QImageReader>
#include <deque>

namespace exporter {
namespace {

constexpr editor::CanvasMapping smallPage{212, 84, 0.586};  // where previews draw a page

Group sheet;
std::deque<Group> previousSheets;

// Starts a new drawing. The last ones are kept for a while, so that pictures on several of them are decoded
// only once.
void clearSheet() {
  constexpr std::size_t maxSheets = 4;
  preview::clearMovingElements();
  sheet.hide();
  previousSheets.push_back(sheet);
  // Old sheets are only hidden, so their pictures stay in use. The fifth one pushed removes the
  // oldest.
  if (previousSheets.size() > maxSheets) {
    previousSheets.front().remove();
    previousSheets.pop_front();
  }
  preview::layers = {};
  sheet = group();
}

// Undoes `smallPage`: the preview's point (212, 84) moves to (0, 0), and 600 of its units become
// 1024. The offset is enlarged too, since it applies to the scaled drawing: x = -212 / 0.586,
// about -362.
void enlarge(const Group& smallDrawing) {
  const double scale = 1 / smallPage.scale;
  smallDrawing.scale(scale).at(-smallPage.x * scale, -smallPage.y * scale);
}

Group drawPreview(int page) {
  for (auto* layer : {&preview::layers.page, &preview::layers.moving}) (*layer = group()).into(sheet);
  preview::currentPage = page;
  preview::renderPage();
  enlarge(preview::layers.page);
  advanceApp(150ms);  // until the characters stand still
  return preview::layers.page;
}

// Returns the first frame that isn't empty, with its page, or the first frame of an empty book.
std::pair<int, const editor::FrameKind*> firstFilledFrame() {
  const auto [page, row, number] =
      editor::firstFilledFrame(editor::arr, editor::frame).value_or(editor::FramePosition());
  const auto& workspace = preview::form->workspace;
  // The lookup can give null, and then the first kind stands in. The page is returned plus 1,
  // because positions count from 0 and `drawPreview` from 1.
  const auto* kind = workspace.frameKindOf(editor::frame[page][row][number]);
  return {page + 1, kind ? kind : &workspace.frameKinds.front()};
}

// Returns the pen name, or else the author's name. Empty for an anonymous author.
std::string nameOnCover() {
  const auto& [penName, author] = std::tie(creator::book.penName, creator::book.authorFullName);
  const std::string& name = penName.empty() || penName == "none" ? author : penName;
  return name == "Anonymous" ? "" : name;
}

void drawText(const std::string& content, double y, double height, TextStyle style) {
  style.colour = {0.12, 0.2, 0.42};
  style.align = Align::centre;
  text(content, shrinkToFit(content, style, height)).at(pageSide / 2, y).into(sheet);
}

}  // namespace

void drawPage(int page, MovingElements movingElements) {
  clearSheet();
  drawPreview(page);
  if (movingElements == MovingElements::leftOut) preview::hideMovingElements();
}

void drawCover(Cover cover) {
  const bool isIcon = cover == Cover::forStore;
  const double width = isIcon ? 960 : 900, height = isIcon ? 960 : 600, middle = isIcon ? pageSide / 2 : 360;
  constexpr double border = 14;
  constexpr double line = 6;  // the line around each frame, which is part of the page's drawing
  clearSheet();
  rectangle(pageSide, pageSide).anchor(topLeft).fill(Gradient{{1, 0.93, 0.66}, {1, 0.76, 0.33}}).into(sheet);

  const auto [page, frame] = firstFilledFrame();
  Box area = areaOnPage(*frame);
  area = {area.left + line, area.top + line, area.right - line, area.bottom - line};
  // The smaller ratio keeps the whole frame visible. On the book's cover, an area of 500 by 400
  // gives min(900 / 500, 600 / 400) = 1.5 and fills 750 by 600.
  const double scale = std::min(width / area.width(), height / area.height());
  roundedRectangle(area.width() * scale + 2 * border, area.height() * scale + 2 * border, 2 * border)
      .at(pageSide / 2, middle)
      .into(sheet);
  Group window = group().clip(area.width(), area.height());
  window.at(pageSide / 2, middle).scale(scale).into(sheet);
  const Group drawn = drawPreview(page);
  // `enlarge` has already moved the drawing, so this shifts it from where it is. The middle of the
  // frame lands on the window's origin.
  drawn.at(drawn.x() - (area.left + area.right) / 2, drawn.y() - (area.top + area.bottom) / 2).into(window);

  if (isIcon) return;
  drawText(creator::book.ActualProjectName, 805, 200, {.size = 100, .width = 940, .bold = true});
  drawText(nameOnCover(), 960, 70, {.size = 46, .width = 940});
}

Box drawSingleElement(creator::projectObject& element, int row, const editor::FrameKind& frame) {
  clearSheet();
  Group page = group().into(sheet);
  enlarge(page);
  const auto view = editor::drawElement(element, preview::form->workspace.overview[row]);
  view.shown.into(page);
  if (view.character) advanceApp(150ms);
  // Measured after the character stands still, but before the mask clips the element.
  const Box whole = view.shown.bounds();
  const auto& [picture, x, y, xScale, yScale] = frame.small;
  page.mask(picture, x, y, xScale, yScale);
  return whole;
}

Pixels drawnPixels(int pixels) {
  // A sharp picture has two pixels per unit, so 2480 pixels need a side of 1240 units. `pixels`
  // has to be even, since the division drops a remainder. The sheet stays scaled afterwards, so
  // the page units of `savePart` no longer fit it.
  const double side = pixels / 2;
  sheet.scale(side / pageSide);
  return pixelsOf(sheet, {.area = Box{0, 0, side, side}, .sharp = true}, white).value();
}

void saveDrawing(const Path& file, const Pixels& drawing) {
  if (!writeFile(file, jpegOf(drawing))) throw ExportError("The pages can't be saved. Is the disk full?");
}

void saveHalf(const Path& large, const Path& small) {
  QImageReader reader(QString::fromStdString(*fullPath(large)));
  reader.setScaledSize(reader.size() / 2);  // decodes only this size
  QBuffer file;
  // A file that can't be read gives a null image, whose `save` fails, so this error covers reading
  // too.
  if (!reader.read().save(&file, "JPEG", 90) ||
      !writeFile(small, {file.data().constData(), std::size_t(file.size())}))
    throw ExportError("The pages can't be saved. Is the disk full?");
}

void savePart(const Box& ofPage, const Path& file) {
  for (bool sharp : {false, true})
    if (!savePicture(sheet, file.base / (file.name + (sharp ? "@2x.png" : ".png")),
                     {.area = ofPage, .sharp = sharp}))
      throw ExportError("The book's pictures can't be saved. Is the disk full?");
}

editor::CanvasMapping pageMapping(int row) {
  const auto& [x, y, scale] = preview::form->workspace.overview[row];
  return {smallPage.fromCanvasX(x), smallPage.fromCanvasY(y), scale / smallPage.scale};
}

Box areaOnPage(const editor::FrameKind& kind) {
  const auto& [x, y, width, height] = kind.frame;
  // A kind of frame has no row of its own, so row 0 gives the scale.
  const double scale = pageMapping(0).scale;
  return {scale * x, scale * y, scale * (x + width), scale * (y + height)};
}

}  // namespace exporter
