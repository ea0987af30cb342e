// The library: its door, and what its screens share. The title page enters it with `output` at wholeLibrary,
// a course with the download path of one book.
#pragma once

#include "app/Reader/books.h"

namespace app::Reader {

// ---- Books ----

Book bookFrom(const Row& row);

// Books, the catalogue that comes with the app: devices in use learn of what a newer app brings.
void refreshCatalogue();

// "DOWNLOAD" (it waits for its turn), "DOWNLOADING", "DOWNLOADED" or "NETWORK_ERR"; "" or none: it isn't
// here.
std::optional<std::string> getBookStatus(const std::string& objectId, const std::string& table = "MyLibrary");
bool isBookExists(const std::string& objectId, const std::string& table);
std::optional<std::string> getUrl(const std::string& table, const std::string& objectId,
                                  const std::string& kind);  // "book" or "icon"
bool writeDatabase(const std::string& table, const Book& book, const std::string& status,
                   const std::string& isBookRated);
bool deleteRow(const std::string& table, const std::string& objectId);
std::optional<std::string> getBookIconNameWithId(const std::string& table, const std::string& objectId);
bool getBookRatedStatus(const std::string& table, const std::string& objectId);  // whether it has any stars
int getDownloadedBooksCount();                                                   // in Books

// "addExtra": `insert` behind every `mark`. "replace": in its place. "removeExtra": without any `mark`.
std::string formatString(const std::string& text, std::string_view mode, const std::string& mark,
                         const std::string& insert = "");

// Where a book's package lies below `readerFilesPath`. None: its address names no folder of its own.
std::optional<std::string> folderOf(const std::string& bookUrl);
std::optional<std::string> folderOnDevice(const std::string& objectId);  // of a book in MyLibrary
double getFileSize(const Path& folder);                                  // of all that is in it, in bytes

// ---- What a child has made in a book: its voice, its photos, and where they stand ----

// All but that goes of a book whose status is "DELETING". What can't go now does when the library opens
// again.
bool removePages(const std::string& objectId);
bool setPhotosAside(const Path& folder);   // before the book's files are replaced,
bool bringPhotosBack(const Path& folder);  // and when they have been. False: the disk is full

// ---- What the shelves show (books.h) ----

void loadData();  // fills the page; asks the store when it has nothing for it
void getMaxRowsCount();
std::vector<std::string> getCategoriesForSelectedItem();  // of the offline edition
void forgetStorePages();                                  // and what is still on its way

// ---- Downloads: one book at a time, whatever screen is shown ----

inline std::vector<std::string> downloadQueue;  // objectIds; the first is the one that comes
inline std::string awaitedBook;  // a course's: it opens as soon as it is here, and the child waits for it
void scheduleDownloads(const Book& book);
void startDownload();
void cancelDownload(const std::string& objectId);
void stopDownload();                              // the book that comes; it may start anew
void getDownloadQueue(const std::string& table);  // adds the books that wait there
void removeLeftArchives();                        // of downloads that were interrupted

struct DownloadProgress {
  int percentage = 0;
  double size = 0;       // in bytes; 0: not known yet
  bool isStuck = false;  // nothing more comes until the child cancels it
};
DownloadProgress progressOf(const std::string& objectId);

// ---- Covers: one at a time, for the page that is shown ----

inline std::vector<Book> iconDownloadQueue;
void DownloadBookIconFile();  // all of the queue, one after the other
void forgetIconDownloads();
std::optional<Path> coverOf(const Book& book);  // none: it is not here yet
bool lacksCover(const Book& book);              // and could be fetched
Object coverPicture(const Book& book);          // or what stands in for it
void keepCover(const std::string& objectId);    // of a book that stays on this device

namespace ReaderMain {

void load();
void create();
void exit();

}  // namespace ReaderMain

}  // namespace app::Reader
