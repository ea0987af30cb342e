// Book covers in the temporary folder, downloaded one at a time for the current page.
#include "app/Reader/ReaderMain.h"
#include "app/Reader/parsehandler.h"
#include "app/Reader/store_main.h"
#include "app/main.h"
#include "app/toast.h"

namespace app::Reader {
namespace {

HttpCall iconRequest;

// When the app exits, it keeps the covers on the first four pages of a list, and deletes the covers on later
// pages. If the store sends a long list in several batches, this applies to each batch.
constexpr int lastPermanentOffset = 24;
Path permanentFile(const Book& book) { return temporary / book.bookIconName; }
Path sessionFile(const Book& book) { return temporary / (".temp1/" + book.bookIconName); }

HttpCall fetch(const Book& book, const Path& file, std::function<void(const HttpResponse&)> ended) {
  return parseHandler->downloadIcon(book, file, [=](const HttpResponse& response) {
    if (response.ok() && !isReadablePicture(file)) removeFile(file);  // so that it is requested again
    ended(response);
  });
}

void handleResponse(const Book& book, const HttpResponse& response) {
  iconRequest = {};
  if (!response.error.empty())
    toast->show(
        downloadErrorText(response, "Error : Icon Download Failed. Please check your Internet connection."),
        4000ms);
  else if (response.status >= 400)
    toast->show("Error: Icon Download failed. Status: " + std::to_string(response.status), 2000ms);
  else
    showCover(book);
  if (!iconDownloadQueue.empty()) iconDownloadQueue.erase(iconDownloadQueue.begin());
  DownloadBookIconFile();
}

}  // namespace

bool isCoverMissing(const Book& book) { return isPathPart(book.bookIconName) && !coverOf(book); }

std::optional<Path> coverOf(const Book& book) {
  if (!isPathPart(book.bookIconName)) return std::nullopt;
  for (auto& file : {permanentFile(book), sessionFile(book)})
    if (fileExists(file)) return file;
  return std::nullopt;
}

Object coverPicture(const Book& book) {
  constexpr double side = 150;
  const Path placeholder = "Reader/Icons/default_icon.png";
  Object shown = picture(coverOf(book).value_or(placeholder));
  if (!shown.loaded()) shown.picture(placeholder);
  return shown.size(side, side);
}

void DownloadBookIconFile() {
  if (iconRequest.running() || iconDownloadQueue.empty()) return;
  const Book book = iconDownloadQueue.front();
  iconRequest = fetch(book, offset > lastPermanentOffset ? sessionFile(book) : permanentFile(book),
                      [book](const HttpResponse& response) { handleResponse(book, response); });
}

void cancelIconDownloads() {
  iconDownloadQueue.clear();
  std::exchange(iconRequest, {}).cancel();
}

void saveCover(const std::string& objectId) {
  auto rows = StorymintGlobalDb.rows("SELECT * FROM MyLibrary WHERE objectId = ?", {objectId});
  if (rows.empty()) return;
  const Book book = bookFrom(rows.front());
  const auto cover = coverOf(book);
  if (isCoverMissing(book))
    fetch(book, permanentFile(book), [](auto&) {});
  else if (cover && *cover != permanentFile(book))
    copyFile(*cover, permanentFile(book));
}

}  // namespace app::Reader
