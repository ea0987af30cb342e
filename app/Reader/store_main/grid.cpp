// Two shelves of four books, with their covers, titles and badges.
#include <array>
#include <numeric>

#include "app/Reader/store_main/parts.h"
#include "app/look.h"
#include "app/toast.h"

namespace app::Reader {
namespace {

struct Cell {
  std::string objectId;
  Object cover, check;
};
std::vector<Cell> gridView;

constexpr std::array columns{195.0, 405.0, 615.0, 825.0};
constexpr std::array rows{270.0, 490.0};

template <class Kind>
Kind part(Kind object, double x, double y) {
  object.at(x, y).into(gridviewGroup);
  return object;
}

void check(Cell& cell, double right, double above) {
  cell.check.remove();
  cell.check = part(picture("Reader/Icons/check.png"), cell.cover.x() + right, cell.cover.y() - above);
}

// Always the same for the same book, and of all colours on a shelf.
std::string colourOf(const Book& book) {
  constexpr std::array colours{"", "_blue", "_green", "_orange"};
  return colours[std::accumulate(book.title.begin(), book.title.end(), 0u) % colours.size()];
}

void buildCell(const Book& book, double x, double y) {
  part(picture("Reader/assets/book_cloud" + colourOf(book) + ".png"), x, y)
      .name(book.objectId)
      .onRelease([book] { showAppDetails(book); }, anywhere);
  Cell cell{book.objectId, part(coverPicture(book), x, y)};
  if (lacksCover(book)) iconDownloadQueue.push_back(book);

  part(look::plate(160, 60), x, y + 50);
  const TextStyle letters{
      .size = 16, .width = 156, .colour = look::ink, .bold = true, .align = Align::centre};
  part(text(shortened(book.title, letters, 3), letters), x + 1, y + 50);

  if (getBookStatus(book.objectId) == "DOWNLOADED") check(cell, 77, 70);
  const bool isAnimated = book.title.find("- Animated") != std::string::npos;
  if (isAnimated || book.isFeatured == "true")
    part(picture(isAnimated ? "Reader/assets/animated_badge.png" : "Reader/assets/featured_badge.png"),
         x - 77, y - 70);
  gridView.push_back(cell);
}

// Friends where no books stand. They come a little later, since books may be on their way.
void showWaiting() {
  auto comes = [](const std::string& who, double x, double y) {
    const Object waiting = part(picture("Reader/assets/" + who + ".png"), x, y).alpha(0);
    move(waiting, {.alpha = 1}, 400ms, {.delay = 600ms});
  };
  const std::size_t books = bookData.size(), row = books / columns.size(), column = books % columns.size();
  if (books == 0) return comes(currentTab == "MyCreations" ? "empty_creations" : "empty_shelf", centreX, 380);
  if (column > 0) comes("shelf_reader", columns[column], rows[row]);
  if (books <= columns.size()) comes("lower_shelf", centreX, 380);
}

}  // namespace

std::string shortened(std::string words, const TextStyle& style, int lines) {
  std::string most = "1";
  while (--lines) most += "\n1";
  const double room = measure(most, style).height;
  if (measure(words, style).height <= room) return words;
  do {
    while ((words.back() & 0xc0) == 0x80) words.pop_back();  // the rest of a UTF-8 character
    words.pop_back();
  } while (!words.empty() && measure(words + "…", style).height > room);
  return words + "…";
}

void createGridView() {
  for (std::size_t i = 0; i < bookData.size(); ++i)
    buildCell(bookData[i], columns[i % columns.size()], rows[i / columns.size()]);
  showWaiting();
  if (bookData.empty() && currentTab == "myBooks" && titleChoice.empty() && fullNameChoice.empty())
    toast->show("You have currently not downloaded any book.", 2000ms);
  DownloadBookIconFile();
}

void removeGridViewItems() {
  gridView.clear();
  for (auto& part : gridviewGroup.children()) part.remove();
}

void showCover(const Book& book) {
  for (auto& cell : gridView)
    if (auto cover = coverOf(book); cover && cell.objectId == book.objectId) {
      const double width = cell.cover.width(), height = cell.cover.height();
      cell.cover.picture(*cover).size(width, height);
    }
}

void showDownloadedBooks() {
  for (auto& cell : gridView)
    if (getBookStatus(cell.objectId) == "DOWNLOADED") check(cell, 60, 60);
}

}  // namespace app::Reader
