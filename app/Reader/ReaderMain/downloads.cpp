// Downloads books one at a time: fetches the archive, unpacks it and updates the book's status in the table
// MyLibrary. Each callback refers to its own download, since the child may have cancelled it or started
// another one meanwhile.
#include <algorithm>

#include "app/Reader/ReaderMain.h"
#include "app/Reader/parsehandler.h"
#include "app/Reader/store_main.h"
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
Job current;                 // null: the next download may start
std::vector<Job> unpacking;  // including cancelled downloads

void setStatus(const std::string& objectId, const char* status) {
  if (!setBookStatus(objectId, status)) toast->show(freeSpaceHint(), 4000ms);
}

void startNextAfter(const Job& job) {
  if (current && current != job) return;  // this download was cancelled, and another one has started
  current = nullptr;
  if (!downloadQueue.empty() && downloadQueue.front() == job->objectId)
    downloadQueue.erase(downloadQueue.begin());
  startDownload();
}

void fail(const Job& job, const std::string& message) {
  toast->show(message, 3000ms);
  if (job->isAwaited())
    closeReaderOnNetworkError();
  else
    setStatus(job->objectId, "NETWORK_ERR");
  startNextAfter(job);
}

std::string errorMessage(const Job& job, const HttpResponse& response) {
  if (response.error == fileNotWritten) return "The book could not be saved. " + freeSpaceHint();
  if (!job->isAwaited()) return "Error: Download of book failed. Please check your Internet connection.";
  if (response.error.empty()) return "Please check your network connection try again.";
  return "Error: Failed to download the book. Please check your Internet connection.";
}

// Deletes any pages of a book whose download was cancelled, for example those of an older version. A book
// that is being unpacked is skipped, since it may still become complete.
void removeLeftoverPages(const std::string& objectId) {
  const bool isUnpacking = std::ranges::find(unpacking, objectId, &Download::objectId) != unpacking.end();
  if (isUnpacking || getBookStatus(objectId) != "") return;
  setStatus(objectId, "DELETING");
  removePages(objectId);
}

void finishUnpacking(const Job& job, bool isError) {
  std::erase(unpacking, job);
  removeFile(job->archive());
  if (isError) {
    const std::string message = "The book could not be unpacked. Perhaps this device is full.";
    if (job->isAwaited()) return fail(job, message);
    if (job != current) return removeLeftoverPages(job->objectId);  // it was cancelled meanwhile
    toast->show(message + " Please cancel it and download it again.", 6000ms);
    job->progress.isStuck = true;
    return refreshAppDetails();
  }
  setStatus(job->objectId, "DOWNLOADED");
  saveCover(job->objectId);
  showDownloadedBooks();
  if (deviceName != "Win32") ga.enterScene(analyticsTag + " Reader Book Downloaded");
  startNextAfter(job);
  if (job->isAwaited()) openAwaitedBook();
}

void unpack(const Job& job) {
  job->progress = {};
  parseHandler->countDownload(job->objectId);
  unpacking.push_back(job);
  const Path book = readerFilesPath / job->folder;
  if (!backUpPhotoList(book)) return finishUnpacking(job, true);
  unzip(
      job->archive(), readerFilesPath / "",
      [=](bool isError) { finishUnpacking(job, isError || !restorePhotoList(book)); },
      [folder = job->folder + "/"](std::string_view member) { return member.starts_with(folder); });
}

// Updates the book's row in MyLibrary. If the book was on this device before, its title, cover or type may
// have changed in the store since.
void updateRecord(const Book& book) {
  StorymintGlobalDb.run(
      "UPDATE MyLibrary SET title = ?, username = ?, bookType = ?, category = ?, language = ?, "
      "description = ?, bookVersion = ?, minReaderVersion = ?, bookIconUrl = ?, bookIconName = ? "
      "WHERE objectId = ?",
      {book.title, book.author, book.bookType, book.category, book.language, book.description,
       book.bookVersion, book.minReaderVersion, book.iconUrl, book.bookIconName, book.objectId});
  updateAppDetails(book);
  // If the download ended before the store sent this record, it may have saved an older cover.
  if (getBookStatus(book.objectId) == "DOWNLOADED") saveCover(book.objectId);
}

void start(const std::string& objectId) {
  // If the book is still being unpacked after its download was cancelled, no new download is needed.
  auto same = std::ranges::find(unpacking, objectId, &Download::objectId);
  if (same != unpacking.end()) {
    current = *same;
    return setStatus(objectId, "DOWNLOADING");
  }
  const std::string bookUrl = getUrl("MyLibrary", objectId, "book").value_or("");
  const auto folder = folderOf(bookUrl);
  const Job job = current = std::make_shared<Download>(objectId, folder.value_or(""));
  if (!folder) return fail(job, "Error: Book not found.");

  HttpEvents events;
  events.began = [job](auto&) { setStatus(job->objectId, "DOWNLOADING"); };
  events.progress = [job](double bytes, double expected) {
    if (expected <= 0) return;
    job->progress = {int(100 * bytes / expected), expected};
    refreshAppDetails();
  };
  events.ended = [job](const HttpResponse& response) {
    if (response.ok())
      unpack(job);
    else
      fail(job, errorMessage(job, response));
  };
  parseHandler->queryBook(objectId, updateRecord);
  requestId = job->request = parseHandler->downloadBookZipFile(bookUrl, job->archive(), events);
}

bool isInUse(const std::string& archive) {
  auto matches = [&](const Job& job) {
    return job && !job->progress.isStuck && archive == job->folder + ".zip";
  };
  return matches(current) || std::ranges::any_of(unpacking, matches);
}

}  // namespace

void scheduleDownloads(const Book& book) {
  const bool isForCourse = course::output != wholeLibrary;
  const bool isStored = isBookExists(book.objectId, "MyLibrary")
                            ? setBookStatus(book.objectId, "DOWNLOAD")
                            : writeDatabase("MyLibrary", book, "DOWNLOAD", "false");
  if (!isStored) {
    toast->show(freeSpaceHint(), 4000ms);
    if (isForCourse) closeReaderOnNetworkError();
    return;
  }
  if (!isForCourse) {
    toast->show("Book with title '" + book.title + "' scheduled for download.", 2000ms);
    downloadQueue.push_back(book.objectId);
  } else {
    // A stuck download would block this one, and a course has no button with which the child could cancel it.
    if (current && current->progress.isStuck) current = nullptr;
    const bool isLoading = current && !downloadQueue.empty();
    downloadQueue.insert(downloadQueue.begin() + isLoading, book.objectId);  // before all waiting books
  }
  startDownload();
}

void startDownload() {
  while (!current && !downloadQueue.empty() && !requestId.running()) {
    const std::string next = downloadQueue.front();
    if (isDownloadPending(getBookStatus(next).value_or(""))) return start(next);
    downloadQueue.erase(downloadQueue.begin());
  }
}

void cancelDownload(const std::string& objectId) {
  const std::string status = getBookStatus(objectId).value_or("");
  if (!isDownloadPending(status)) return;
  const bool isRequested = status != "DOWNLOADING" && current && current->objectId == objectId;
  // The status "DOWNLOADING" can be left from an earlier run of the app, while another book is being
  // downloaded now. In this case, the download of that other book is stopped. It begins again with the next
  // call of `startDownload`.
  if (status == "DOWNLOADING" || isRequested) stopDownload();
  setStatus(objectId, "");
  removeLeftoverPages(objectId);
  // If the cancelled download had already begun, the other books in the queue wait for the next call of
  // `startDownload`, for example when the child downloads another book.
  if (isRequested) startDownload();
}

void stopDownload() {
  if (current) current->request.cancel();
  current = nullptr;
}

void getDownloadQueue(const std::string& table) {
  for (auto& row : StorymintGlobalDb.rows("SELECT objectId, status FROM " + table))
    if (isDownloadPending(row["status"])) downloadQueue.push_back(row["objectId"]);
}

DownloadProgress progressOf(const std::string& objectId) {
  return current && current->objectId == objectId ? current->progress : DownloadProgress{.isStuck = true};
}

void removeLeftoverArchives() {
  for (auto& name : listFolder(readerFilesPath / "")) {
    const bool isArchive = name.find("zip", 1) != name.npos || name.find("Zip", 1) != name.npos;
    if (!isArchive || isInUse(name)) continue;
    const Path leftover = readerFilesPath / name;
    if (fileExists(leftover)) removeFile(leftover);
    if (folderExists(leftover) && listFolder(leftover).empty()) removeFolder(leftover);
  }
}

}  // namespace app::Reader
