// The details page of a book, which opens in front of the shelves. It shows the status of the book's
// download, and the buttons to download, open and delete the book.
#include <algorithm>
#include <array>

#include "app/Reader/store_main/parts.h"
#include "app/controls/overlay.h"
#include "app/databases.h"
#include "app/look.h"
#include "app/simpleSpineHandler.h"
#include "app/toast.h"
#include "app/usage.h"

namespace app::Reader {
namespace {

Overlay page;
Book shownBook;  // a copy, since the shelves may load other books while this page is open
Text statusLine, sizeLine;
Group bar;  // download progress, for children who can't read yet
Object barFill;
bool isDeleted = false;  // the book was deleted or found missing while the page was open

enum Button { Download, Open, Retry, Delete, Cancel };
std::array<Object, 5> buttons;

void showButtons(std::initializer_list<Button> enabled) {
  for (int i = 0; i < int(buttons.size()); ++i) buttons[i].visible(std::ranges::count(enabled, i) > 0);
}

void showStatus(const std::string& status, const std::string& size = "") {
  statusLine.text(status);
  sizeLine.text(size);
}

constexpr double barWidth = 150, barHeight = 20;

void buildBar() {
  bar = group().at(112, 322).into(page.group());
  const Object whole = roundedRectangle(barWidth, barHeight, barHeight / 2).fill(white).stroke(listEdge, 2);
  barFill = roundedRectangle(barWidth, barHeight, barHeight / 2).fill(look::blue);
  for (auto& part : {whole, barFill}) part.anchor(left).into(bar);
}

void fillBar(int percentage) {
  bar.show();
  barFill.visible(percentage > 0).size(std::max(barHeight, barWidth * percentage / 100), barHeight);
}

// Returns for example "SIZE :12.34KB", truncated to two decimals.
std::string sizeText(double bytes) {
  const bool isLarge = bytes >= 100'000;
  const auto hundredths = static_cast<long long>(bytes) / (isLarge ? 10'000 : 10);
  return "SIZE :" + formatNumber(double(hundredths) / 100) + (isLarge ? "MB" : "KB");
}

// ---- What the buttons do ----

void retry() {
  toast->show("Download of book restarted. Please wait...", 3000ms);
  buttons[Retry].hide();
  downloadQueue.push_back(shownBook.objectId);
  startDownload();
}

void deleteBook(const Book& book) {
  const auto folder = folderOnDevice(book.objectId);
  const bool isOnDevice = folder && folderExists(readerFilesPath / *folder);
  // On a full disk, saving the status fails. The book is deleted anyway, which makes room for the status.
  setBookStatus(book.objectId, "DELETING");
  isDeleted = true;
  const bool isGone = removePages(book.objectId);
  if (isOnDevice)
    toast->show(isGone ? "You have successfull deleted book with title - " + book.title
                       : "Some pages of this book could not be deleted.",
                2000ms);
}

void read() { goTo("Reader.simple_reader"); }

void openStoreBook(const Book& book) {
  const auto folder = folderOnDevice(book.objectId);
  if (!folder) {
    toast->show(
        "Error: Book with title '" + book.title + "' not found. Please delete it and download it again.",
        2000ms);
    return;
  }
  folderName = *folder;
  bookType = book.bookType;
  bookObjectId = book.objectId;
  clearStorePage();
  if (book.author == "Tallowin") return read();
  const Group room = group();
  picture("Reader/assets/reading_room.jpg").at(centreX, centreY).into(room);
  const Object lesson = picture("Reader/assets/help_page.jpg").at(centreX, centreY).scale(0.1).into(room);
  move(lesson, {.xScale = 1, .yScale = 1}, 400ms, {.then = [=] { lesson.onRelease(read, anywhere); }});
  helpPage = room;
}

// ---- What the page shows ----

void showStars() {
  constexpr double x = 740, y = 140, apart = 30, size = 28;
  const double rating = std::min(shownBook.rating, 5.0);
  for (int i = 0; i < 5; ++i) {
    page.picture("Reader/assets/registration/empty_star.png", x + apart * i, y).size(size, size);
    if (i < int(rating)) page.picture("Reader/assets/star.png", x + apart * i, y).size(size, size);
  }
  page.text("(" + formatNumber(rating) + ")", x + apart * 5 - 10, y, {.size = 18, .colour = look::ink})
      .anchor(left);
  page.text("Downloads : " + shownBook.downloadCount, x - 14, y + 34, {.size = 18, .colour = look::ink})
      .anchor(left);
}

void showLines() {
  constexpr double x = 284;
  TextStyle letters{.size = 26, .width = 400, .colour = look::ink, .bold = true};
  if (measure(shownBook.title, letters).height > 70) letters.size = 22;
  page.text(shortened(shownBook.title, letters, 3), x, 88, letters).anchor(topLeft);
  letters = {.size = 20, .width = 430, .colour = look::ink};
  page.text(shortened("By: " + shownBook.author, letters, 1), x, 190, letters).anchor(left);
  page.text(shortened("Category: " + shownBook.category, letters, 1), x, 224, letters).anchor(left);
}

void showDescription() {
  constexpr double width = canvasWidth / 2, height = canvasHeight / 3, margin = 10;
  Scroll view = scrollView({.width = width, .height = height, .bar = true, .room = margin});
  view.at(364, 500).into(page.group());
  text(shownBook.description, {.size = 20, .width = width - 2 * margin, .colour = look::ink})
      .anchor(topLeft)
      .at(margin, margin)
      .into(view.content());
}

// Shows one of six animated characters on the beach beside the details. Positions are relative to the middle
// of the screen's lower edge.
void showFriend() {
  struct Friend {
    const char* name;
    std::vector<const char*> animations;
    double xScale, yScale, x, y;
  };
  static const std::array<Friend, 6> friends{{{"crab", {"run", "walk"}, 0.5, 0.5, 250, -100},
                                              {"fish", {"swim"}, -0.3, 0.3, 240, -100},
                                              {"bee", {"fly"}, 0.5, 0.5, 270, -60},
                                              {"turtle", {"swim"}, -0.3, 0.3, 240, -100},
                                              {"dolphin", {"happy"}, 0.4, 0.4, 235, -70},
                                              {"snail", {"happy", "crawl"}, 0.5, 0.5, 250, -80}}};
  const Friend& chosen = friends[random(1, 6) - 1];
  simpleSpineHandler::init({.charName = chosen.name,
                            .animation = chosen.animations[random(1, int(chosen.animations.size())) - 1],
                            .x = centreX + chosen.x,
                            .y = canvasHeight + chosen.y,
                            .xScale = chosen.xScale,
                            .yScale = chosen.yScale})
      .into(page.group());
}

}  // namespace

void showAppDetails(const Book& book) {
  removeAppDetails();
  shownBook = book;
  isDeleted = false;
  page.open("Reader/assets/details_page.png", 0.8).scale(1.1);
  page.closeButton("Reader/assets/close_button.png", 40, 42, closeAppDetails);
  coverPicture(book).at(190, 172).into(page.group());
  showLines();
  showStars();
  statusLine = page.text("", 112, 274, {.size = 20, .colour = look::ink}).anchor(left);
  sizeLine = page.text("", 440, 322, {.size = 18, .colour = look::ink}).anchor(left);
  const std::string assets = "Reader/assets/";
  constexpr double first = 188, second = 352, y = 322;
  buttons = {ignoreAccidentalTaps(
                 page.button(assets + "download_button.png", first, y, [] { scheduleDownloads(shownBook); })),
             page.button(assets + "open_button.png", first, y, openShownBook),
             page.button(assets + "retry_button.png", first, y, retry),
             ignoreAccidentalTaps(
                 page.button(assets + "delete_button.png", second, y, [] { deleteBook(shownBook); })),
             page.button(assets + "cancel_btn.png", second, y, [] { cancelDownload(shownBook.objectId); })};
  buildBar();
  showChangedBook = refreshAppDetails;
  refreshAppDetails();
  showDescription();
  showFriend();
}

void removeAppDetails() {
  simpleSpineHandler::removeAll();
  page.remove();
}

void closeAppDetails() {
  removeAppDetails();
  if (std::exchange(isDeleted, false)) showStorePage();
}

bool isAppDetailsPageOpen() { return page.shown(); }

void updateAppDetails(const Book& book) {
  if (book.objectId == shownBook.objectId) shownBook = book;  // the book opens with the new data
}

void refreshAppDetails() {
  if (!page.shown()) return;
  bar.hide();
  const std::string status = getBookStatus(shownBook.objectId).value_or("");
  if (status == "DOWNLOAD") {
    showButtons({Cancel});
    showStatus("Your Request is in Queue");
  } else if (status == "NETWORK_ERR") {
    showButtons({Retry, Cancel});
    showStatus("Network Error");
  } else if (status == "DOWNLOADING") {
    const auto [percentage, size, isStuck] = progressOf(shownBook.objectId);
    showButtons({Cancel});
    if (isStuck) return showStatus("This download has stopped. Please cancel it.");
    fillBar(percentage);
    showStatus("Downloading : " + std::to_string(percentage) + "%" +
               (size > 0 ? "   (" + sizeText(size) + ")" : ""));
  } else if (status == "DOWNLOADED") {
    const auto folder = folderOnDevice(shownBook.objectId);
    const double size = folder ? getFileSize(readerFilesPath / *folder) : 0;
    if (size > 0) {
      showButtons({Open, Delete});
      return showStatus("", sizeText(size));
    }
    isDeleted = setBookStatus(shownBook.objectId, "");
    showButtons({Download});
    showStatus("Error: Book deleted by the system.");
  } else {  // not on this device, partly deleted, or with a status of an older version
    showButtons({Download});
    showStatus("");
  }
}

void openShownBook() {
  if (readerVersion < shownBook.minReaderVersion)
    return alert("Alert",
                 "This book has enhanced effects which need the latest version of the app. Please update the "
                 "app and open this book",
                 {"OK"});
  if (!buttons[Open].visible()) return;  // the desktop's Enter key calls this even without the button
  openStoreBook(shownBook);
  if (deviceName != "Win32")
    ga.enterScene(analyticsTag + (booksCounter == 5 ? " Reader 5th Book opened" : " Reader Book opened"));
  ++booksCounter;
}

}  // namespace app::Reader
