#include "exporter/pages.h"

#include <QBuffer>
#include <QImageReader>
#include <deque>

namespace exporter {
namespace {

constexpr editor::Places smallPage{212, 84, 0.586};  // where previews draw it

Group sheet;
std::deque<Group> before;

// The last drawings stay for a while: pictures that stand on several of them are decoded once.
void clearSheet() {
  constexpr std::size_t kept = 4;
  preview::forgetMoving();
  sheet.hide();
  before.push_back(sheet);
  if (before.size() > kept) {
    before.front().remove();
    before.pop_front();
  }
  preview::layers = {};
  sheet = group();
}

void enlarge(const Group& smallDrawing) {
  const double scale = 1 / smallPage.scale;
  smallDrawing.scale(scale).at(-smallPage.x * scale, -smallPage.y * scale);
}

Group previewOf(int page) {
  for (auto* layer : {&preview::layers.page, &preview::layers.moving}) (*layer = group()).into(sheet);
  preview::currentPage = page;
  preview::renderPage();
  enlarge(preview::layers.page);
  pass(150ms);  // then characters stand still
  return preview::layers.page;
}

// The first picture that the child has made, or an empty first page.
std::pair<int, const editor::FramePlace*> firstPicture() {
  const auto [page, row, number] =
      editor::firstPicture(editor::arr, editor::frame).value_or(editor::FrameNumber());
  const auto& workspace = preview::form->workspace;
  const auto* place = workspace.placeOf(editor::frame[page][row][number]);
  return {page + 1, place ? place : &workspace.places.front()};
}

// Who has made the book, as its title page tells.
std::string nameOnCover() {
  const auto& [penName, author] = std::tie(creator::book.penName, creator::book.authorFullName);
  const std::string& name = penName.empty() || penName == "none" ? author : penName;
  return name == "Anonymous" ? "" : name;
}

void write(const std::string& words, double y, double height, TextStyle style) {
  style.colour = {0.12, 0.2, 0.42};
  style.align = Align::centre;
  text(words, fitting(words, style, height)).at(pageSide / 2, y).into(sheet);
}

}  // namespace

void drawPage(int page, Movers movers) {
  clearSheet();
  previewOf(page);
  if (movers == Movers::leftOut) preview::leaveOutMoving();
}

void drawCover(Cover cover) {
  const bool isIcon = cover == Cover::onShelf;
  const double width = isIcon ? 960 : 900, height = isIcon ? 960 : 600, middle = isIcon ? pageSide / 2 : 360;
  constexpr double border = 14;
  constexpr double line = 6;  // around each frame, which the page's own drawing has
  clearSheet();
  rectangle(pageSide, pageSide).anchor(topLeft).fill(Gradient{{1, 0.93, 0.66}, {1, 0.76, 0.33}}).into(sheet);

  const auto [page, frame] = firstPicture();
  Box seen = areaOnPage(*frame);
  seen = {seen.left + line, seen.top + line, seen.right - line, seen.bottom - line};
  const double scale = std::min(width / seen.width(), height / seen.height());
  roundedRectangle(seen.width() * scale + 2 * border, seen.height() * scale + 2 * border, 2 * border)
      .at(pageSide / 2, middle)
      .into(sheet);
  Group window = group().cut(seen.width(), seen.height());
  window.at(pageSide / 2, middle).scale(scale).into(sheet);
  const Group drawn = previewOf(page);
  drawn.at(drawn.x() - (seen.left + seen.right) / 2, drawn.y() - (seen.top + seen.bottom) / 2).into(window);

  if (isIcon) return;
  write(creator::book.ActualProjectName, 805, 200, {.size = 100, .width = 940, .bold = true});
  write(nameOnCover(), 960, 70, {.size = 46, .width = 940});
}

Box drawAlone(creator::projectObject& element, int row, const editor::FramePlace& frame) {
  clearSheet();
  Group page = group().into(sheet);
  enlarge(page);
  const auto view = editor::drawElement(element, preview::form->workspace.overview[row]);
  view.shown.into(page);
  if (view.character) pass(150ms);
  const Box whole = view.shown.bounds();
  const auto& [picture, x, y, xScale, yScale] = frame.small;
  page.mask(picture, x, y, xScale, yScale);
  return whole;
}

Pixels drawing(int pixels) {
  const double side = pixels / 2;
  sheet.scale(side / pageSide);
  return pixelsOf(sheet, {.area = Box{0, 0, side, side}, .sharp = true}, white).value();
}

void saveDrawing(const Path& file, const Pixels& drawing) {
  if (!writeFile(file, jpegOf(drawing))) throw Refused("The pages can't be saved. Is the disk full?");
}

void saveHalf(const Path& large, const Path& small) {
  QImageReader reader(QString::fromStdString(*onDisk(large)));
  reader.setScaledSize(reader.size() / 2);  // decodes no more than that
  QBuffer file;
  if (!reader.read().save(&file, "JPEG", 90) ||
      !writeFile(small, {file.data().constData(), std::size_t(file.size())}))
    throw Refused("The pages can't be saved. Is the disk full?");
}

void savePart(const Box& ofPage, const Path& file) {
  for (bool sharp : {false, true})
    if (!savePicture(sheet, file.base / (file.name + (sharp ? "@2x.png" : ".png")),
                     {.area = ofPage, .sharp = sharp}))
      throw Refused("The book's pictures can't be saved. Is the disk full?");
}

editor::Places onPage(int row) {
  const auto& [x, y, scale] = preview::form->workspace.overview[row];
  return {smallPage.fromCanvasX(x), smallPage.fromCanvasY(y), scale / smallPage.scale};
}

Box areaOnPage(const editor::FramePlace& place) {
  const auto& [x, y, width, height] = place.frame;
  const double scale = onPage(0).scale;
  return {scale * x, scale * y, scale * (x + width), scale * (y + height)};
}

}  // namespace exporter
