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
Kind addPart(Kind object, double x, double y) {
  object.at(x, y).into(gridviewGroup);
  return object;
}

void addCheckMark(Cell& cell, double right, double above) {
  cell.check.remove();
  cell.check = addPart(picture("Reader/Icons/check.png"), cell.cover.x() + right, cell.cover.y() - above);
}

// Behind each cover there is a picture of a coloured book. Returns the end of this picture's name, such as
// "_blue". The colour depends on the title, so a book always has the same one.
std::string colourSuffix(const Book& book) {
  constexpr std::array colours{"", "_blue", "_green", "_orange"};
  return colours[std::accumulate(book.title.begin(), book.title.end(), 0u) % colours.size()];
}

void buildCell(const Book& book, double x, double y) {
  addPart(picture("Reader/assets/book_cloud" + colourSuffix(book) + ".png"), x, y)
      .name(book.objectId)
      .onRelease([book] { showAppDetails(book); }, anywhere);
  Cell cell{book.objectId, addPart(coverPicture(book), x, y)};
  if (isCoverMissing(book)) iconDownloadQueue.push_back(book);

  addPart(look::plate(160, 60), x, y + 50);
  const TextStyle letters{
      .size = 16, .width = 156, .colour = look::ink, .bold = true, .align = Align::centre};
  addPart(text(shortened(book.title, letters, 3), letters), x + 1, y + 50);

  if (getBookStatus(book.objectId) == "DOWNLOADED") addCheckMark(cell, 77, 70);
  const bool isAnimated = book.title.find("- Animated") != std::string::npos;
  if (isAnimated || book.isFeatured == "true")
    addPart(picture(isAnimated ? "Reader/assets/animated_badge.png" : "Reader/assets/featured_badge.png"),
            x - 77, y - 70);
  gridView.push_back(cell);
}

// Shows characters in the empty parts of the shelves. They appear only after a delay, because these parts may
// be empty only until the books are loaded.
void showCharacters() {
  auto fadeIn = [](const std::string& who, double x, double y) {
    const Object character = addPart(picture("Reader/assets/" + who + ".png"), x, y).alpha(0);
    move(character, {.alpha = 1}, 400ms, {.delay = 600ms});
  };
  const std::size_t books = bookData.size(), row = books / columns.size(), column = books % columns.size();
  if (books == 0)
    return fadeIn(currentTab == "MyCreations" ? "empty_creations" : "empty_shelf", centreX, 380);
  if (column > 0) fadeIn("shelf_reader", columns[column], rows[row]);
  if (books <= columns.size()) fadeIn("lower_shelf", centreX, 380);
}

}  // namespace

std::string shortened(std::string words, const TextStyle& style, int lines) {
  std::string allLines = "1";
  while (--lines) allLines += "\n1";
  const double room = measure(allLines, style).height;
  if (measure(words, style).height <= room) return words;
  do {
    // Removes the last character, which can have several bytes in UTF-8.
    while ((words.back() & 0xc0) == 0x80) words.pop_back();
    words.pop_back();
  } while (!words.empty() && measure(words + "…", style).height > room);
  return words + "…";
}

void createGridView() {
  for (std::size_t i = 0; i < bookData.size(); ++i)
    buildCell(bookData[i], columns[i % columns.size()], rows[i / columns.size()]);
  showCharacters();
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
    if (getBookStatus(cell.objectId) == "DOWNLOADED") addCheckMark(cell, 60, 60);
}

}  // namespace app::Reader
