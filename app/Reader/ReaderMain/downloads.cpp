// Books on their way to this device, one at a time: fetched, unpacked, and marked in MyLibrary. Each answer
// acts on the book that it belongs to, whatever the child has done meanwhile.
#include <algorithm>

#include "app/Reader/ReaderMain.h"
#include "app/Reader/parsehandler.h"
#include "app/Reader/store_main.h"
#include "app/databases.h"
#include "app/main.h"
#include "app/toast.h"
#include "app/usage.h"

namespace app::Reader {
namespace {

struct Download {
  Download(std::string objectId, std::string folder)
      : objectId(std::move(objectId)), folder(std::move(folder)) {}
  std::string objectId, folder;
  HttpCall request{};
  DownloadProgress progress{};

  Path archive() const { return readerFilesPath / (folder + ".zip"); }
  bool isAwaited() const { return !objectId.empty() && objectId == awaitedBook; }
};
using Job = std::shared_ptr<Download>;
Job current;                 // none: the next one may start
std::vector<Job> unpacking;  // also of books that were cancelled meanwhile

void setStatus(const std::string& objectId, const char* status) {
  if (!updateDatabase("MyLibrary", status, objectId, "status")) toast->show(makeRoom(), 4000ms);
}

void goOnAfter(const Job& job) {
  if (current && current != job) return;  // the child has cancelled this one, and another has begun
  current = nullptr;
  if (!downloadQueue.empty() && downloadQueue.front() == job->objectId)
    downloadQueue.erase(downloadQueue.begin());
  startDownload();
}

void failed(const Job& job, const std::string& message) {
  toast->show(message, 3000ms);
  if (job->isAwaited())
    closeReaderOnNetworkError();
  else
    setStatus(job->objectId, "NETWORK_ERR");
  goOnAfter(job);
}

std::string reasonOf(const Job& job, const HttpAnswer& answer) {
  if (answer.error == fileNotWritten) return "The book could not be saved. " + makeRoom();
  if (!job->isAwaited()) return "Error: Download of book failed. Please check your Internet connection.";
  if (answer.error.empty()) return "Please check your network connection try again.";
  return "Error: Failed to download the book. Please check your Internet connection.";
}

// Of a book that was deleted in part, or of the version before. While one is being unpacked, it may still
// become whole.
void removeLeftPages(const std::string& objectId) {
  const bool isUnpacking = std::ranges::find(unpacking, objectId, &Download::objectId) != unpacking.end();
  if (isUnpacking || getBookStatus(objectId) != "") return;
  setStatus(objectId, "DELETING");
  removePages(objectId);
}

void unpacked(const Job& job, bool isError) {
  std::erase(unpacking, job);
  removeFile(job->archive());
  if (isError) {
    const std::string message = "The book could not be unpacked. Perhaps this device is full.";
    if (job->isAwaited()) return failed(job, message);
    if (job != current) return removeLeftPages(job->objectId);  // the child has cancelled it
    toast->show(message + " Please cancel it and download it again.", 6000ms);
    job->progress.isStuck = true;
    return refreshAppDetails();
  }
  setStatus(job->objectId, "DOWNLOADED");
  keepCover(job->objectId);
  showDownloadedBooks();
  if (deviceName != "Win32") ga.enterScene(analyticsTag + " Reader Book Downloaded");
  goOnAfter(job);
  if (job->isAwaited()) openAwaitedBook();
}

void unpack(const Job& job) {
  job->progress = {};
  parseHandler->countDownload(job->objectId);
  unpacking.push_back(job);
  const Path book = readerFilesPath / job->folder;
  if (!setPhotosAside(book)) return unpacked(job, true);
  unzip(
      job->archive(), readerFilesPath / "",
      [=](bool isError) { unpacked(job, isError || !bringPhotosBack(book)); },
      [folder = job->folder + "/"](std::string_view member) { return member.starts_with(folder); });
}

// When it was here before, it may have had another title or cover, or be of another type by now.
void takeNews(const Book& book) {
  StorymintGlobalDb.run(
      "UPDATE MyLibrary SET title = ?, username = ?, bookType = ?, category = ?, language = ?, "
      "description = ?, bookVersion = ?, minReaderVersion = ?, bookIconUrl = ?, bookIconName = ? "
      "WHERE objectId = ?",
      {book.title, book.author, book.bookType, book.category, book.language, book.description,
       book.bookVersion, book.minReaderVersion, book.iconUrl, book.bookIconName, book.objectId});
  renewAppDetails(book);
  if (getBookStatus(book.objectId) == "DOWNLOADED") keepCover(book.objectId);  // the book was quicker
}

void start(const std::string& objectId) {
  // Cancelled while it was unpacked, and wanted again: its archive is here.
  auto same = std::ranges::find(unpacking, objectId, &Download::objectId);
  if (same != unpacking.end()) {
    current = *same;
    return setStatus(objectId, "DOWNLOADING");
  }
  const std::string bookUrl = getUrl("MyLibrary", objectId, "book").value_or("");
  const auto folder = folderOf(bookUrl);
  const Job job = current = std::make_shared<Download>(objectId, folder.value_or(""));
  if (!folder) return failed(job, "Error: Book not found.");

  HttpEvents events;
  events.began = [job](auto&) { setStatus(job->objectId, "DOWNLOADING"); };
  events.progress = [job](double bytes, double expected) {
    if (expected <= 0) return;
    job->progress = {int(100 * bytes / expected), expected};
    refreshAppDetails();
  };
  events.ended = [job](const HttpAnswer& answer) {
    if (answer.ok())
      unpack(job);
    else
      failed(job, reasonOf(job, answer));
  };
  parseHandler->queryBook(objectId, takeNews);
  requestId = job->request = parseHandler->downloadBookZipFile(bookUrl, job->archive(), events);
}

bool isInUse(const std::string& archive) {
  auto isOf = [&](const Job& job) {
    return job && !job->progress.isStuck && archive == job->folder + ".zip";
  };
  return isOf(current) || std::ranges::any_of(unpacking, isOf);
}

}  // namespace

void scheduleDownloads(const Book& book) {
  const bool isForCourse = course::output != wholeLibrary;
  const bool isNoted = isBookExists(book.objectId, "MyLibrary")
                           ? updateDatabase("MyLibrary", "DOWNLOAD", book.objectId, "status")
                           : writeDatabase("MyLibrary", book, "DOWNLOAD", "false");
  if (!isNoted) {
    toast->show(makeRoom(), 4000ms);
    if (isForCourse) closeReaderOnNetworkError();
    return;
  }
  if (!isForCourse) {
    toast->show("Book with title '" + book.title + "' scheduled for download.", 2000ms);
    downloadQueue.push_back(book.objectId);
  } else {
    if (current && current->progress.isStuck) current = nullptr;  // nobody can cancel it there
    downloadQueue.insert(downloadQueue.begin() + (current && !downloadQueue.empty()), book.objectId);
  }
  startDownload();
}

void startDownload() {
  while (!current && !downloadQueue.empty() && !requestId.running()) {
    const std::string next = downloadQueue.front();
    if (isWaiting(getBookStatus(next).value_or(""))) return start(next);
    downloadQueue.erase(downloadQueue.begin());
  }
}

void cancelDownload(const std::string& objectId) {
  const std::string status = getBookStatus(objectId).value_or("");
  if (!isWaiting(status)) return;
  const bool isAskedFor = status != "DOWNLOADING" && current && current->objectId == objectId;
  if (status == "DOWNLOADING" || isAskedFor) stopDownload();
  setStatus(objectId, "");
  removeLeftPages(objectId);
  if (isAskedFor) startDownload();  // it had not begun: the others don't wait for it
}

void stopDownload() {
  if (current) current->request.cancel();
  current = nullptr;
}

void getDownloadQueue(const std::string& table) {
  for (auto& row : StorymintGlobalDb.rows("SELECT objectId, status FROM " + table))
    if (isWaiting(row["status"])) downloadQueue.push_back(row["objectId"]);
}

DownloadProgress progressOf(const std::string& objectId) {
  return current && current->objectId == objectId ? current->progress : DownloadProgress{.isStuck = true};
}

void removeLeftArchives() {
  for (auto& name : listFolder(readerFilesPath / "")) {
    const bool isArchive = name.find("zip", 1) != name.npos || name.find("Zip", 1) != name.npos;
    if (!isArchive || isInUse(name)) continue;
    const Path left = readerFilesPath / name;
    if (fileExists(left)) removeFile(left);
    if (folderExists(left) && listFolder(left).empty()) removeFolder(left);
  }
}

}  // namespace app::Reader
