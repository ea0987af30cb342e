// The books' covers, as files of the temporary folder: fetched one at a time for the page that is shown.
#include "app/Reader/ReaderMain.h"
#include "app/Reader/parsehandler.h"
#include "app/Reader/store_main.h"
#include "app/main.h"
#include "app/toast.h"

namespace app::Reader {
namespace {

HttpCall iconRequest;

// Those of a list's first four pages stay on this device; the others go when the app ends.
constexpr int lastOffsetKept = 24;
Path kept(const Book& book) { return temporary / book.bookIconName; }
Path passing(const Book& book) { return temporary / (".temp1/" + book.bookIconName); }

HttpCall fetch(const Book& book, const Path& file, std::function<void(const HttpAnswer&)> ended) {
  return parseHandler->downloadIcon(book, file, [=](const HttpAnswer& answer) {
    if (answer.ok() && !canBeShown(file)) removeFile(file);  // it is asked for again
    ended(answer);
  });
}

void arrived(const Book& book, const HttpAnswer& answer) {
  iconRequest = {};
  if (!answer.error.empty())
    toast->show(whyNotFetched(answer, "Error : Icon Download Failed. Please check your Internet connection."),
                4000ms);
  else if (answer.status >= 400)
    toast->show("Error: Icon Download failed. Status: " + std::to_string(answer.status), 2000ms);
  else
    showCover(book);
  if (!iconDownloadQueue.empty()) iconDownloadQueue.erase(iconDownloadQueue.begin());
  DownloadBookIconFile();
}

}  // namespace

bool lacksCover(const Book& book) { return isPathPart(book.bookIconName) && !coverOf(book); }

std::optional<Path> coverOf(const Book& book) {
  if (!isPathPart(book.bookIconName)) return std::nullopt;
  for (auto& file : {kept(book), passing(book)})
    if (fileExists(file)) return file;
  return std::nullopt;
}

Object coverPicture(const Book& book) {
  constexpr double side = 150;
  const Path standIn = "Reader/Icons/default_icon.png";
  Object shown = picture(coverOf(book).value_or(standIn));
  if (!shown.loaded()) shown.picture(standIn);
  return shown.size(side, side);
}

void DownloadBookIconFile() {
  if (iconRequest.running() || iconDownloadQueue.empty()) return;
  const Book book = iconDownloadQueue.front();
  iconRequest = fetch(book, offset > lastOffsetKept ? passing(book) : kept(book),
                      [book](const HttpAnswer& answer) { arrived(book, answer); });
}

void forgetIconDownloads() {
  iconDownloadQueue.clear();
  std::exchange(iconRequest, {}).cancel();
}

void keepCover(const std::string& objectId) {
  auto rows = StorymintGlobalDb.rows("SELECT * FROM MyLibrary WHERE objectId = ?", {objectId});
  if (rows.empty()) return;
  const Book book = bookFrom(rows.front());
  const auto cover = coverOf(book);
  if (lacksCover(book))
    fetch(book, kept(book), [](auto&) {});
  else if (cover && *cover != kept(book))
    copyFile(*cover, kept(book));
}

}  // namespace app::Reader
