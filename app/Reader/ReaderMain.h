// Entry point of the library, and the functions that its screens share. If `course::output` is the download
// path of a book instead of `wholeLibrary`, the library only opens this book.
#pragma once

#include "app/Reader/books.h"

namespace app::Reader {

// ---- Books ----

Book bookFrom(const Row& row);

// Updates the table Books from the catalogue that is bundled with the app, since a newer version of the app
// can bring new entries.
void refreshCatalogue();

// Returns "DOWNLOAD" (queued), "DOWNLOADING", "DOWNLOADED", "NETWORK_ERR" or "DELETING" (not completely
// deleted yet); "" or no value: the book isn't on this device.
std::optional<std::string> getBookStatus(const std::string& objectId, const std::string& table = "MyLibrary");
bool setBookStatus(const std::string& objectId, const std::string& status);  // in MyLibrary
bool isBookExists(const std::string& objectId, const std::string& table);
std::optional<std::string> getUrl(const std::string& table, const std::string& objectId,
                                  const std::string& kind);  // "book" or "icon"
bool writeDatabase(const std::string& table, const Book& book, const std::string& status,
                   const std::string& isBookRated);
bool deleteRow(const std::string& table, const std::string& objectId);

// No screen calls the next four functions.
std::optional<std::string> getBookIconNameWithId(const std::string& table, const std::string& objectId);
// Returns whether the book's `rating` in the table is above 0.
bool getBookRatedStatus(const std::string& table, const std::string& objectId);
int getDownloadedBooksCount();  // the number of rows in Books

// "addExtra" adds `insert` after every `mark`, "replace" replaces every `mark` by `insert`, "removeExtra"
// removes every `mark`.
std::string formatString(const std::string& text, std::string_view mode, const std::string& mark,
                         const std::string& insert = "");

// Returns the folder of a book's package below `readerFilesPath`, or no value if the URL contains no valid
// folder name.
std::optional<std::string> folderOf(const std::string& bookUrl);
std::optional<std::string> folderOnDevice(const std::string& objectId);  // of a book in MyLibrary
double getFileSize(const Path& folder);  // the total size of its files, in bytes

// ---- What a child has made in a book: recordings, photos and their positions ----

// Deletes the files of a book, except for what the child has made, and then clears its status. Returns false
// if some files could not be deleted. While the status is "DELETING", the library tries again whenever it is
// opened from the title page.
bool removePages(const std::string& objectId);
bool backUpPhotoList(const Path& folder);   // backs up the photo list before the book's files are replaced
bool restorePhotoList(const Path& folder);  // merges the backup into the new list; false if that fails

// ---- What the shelves show (books.h) ----

void loadData();         // fills `bookData`; queries the store if the books aren't loaded yet
void getMaxRowsCount();  // updates `MAX_ROW_COUNT`
// Returns the categories of the books of the type `typeSelected`. Only the offline edition needs them.
std::vector<std::string> getCategoriesForSelectedItem();
void discardStorePages();  // discards the store's books, also those of a pending reply

// ---- Downloads: one book at a time, independent of the current screen ----

inline std::vector<std::string> downloadQueue;  // objectIds; the current download is the first one
inline std::string awaitedBook;                 // a course's book, which opens as soon as it is downloaded
void scheduleDownloads(const Book& book);
void startDownload();
void cancelDownload(const std::string& objectId);
void stopDownload();                              // aborts the current download, but not its unpacking
void getDownloadQueue(const std::string& table);  // adds the table's pending books to `downloadQueue`
void removeLeftoverArchives();                    // of interrupted downloads

struct DownloadProgress {
  int percentage = 0;
  double size = 0;       // in bytes; 0: unknown
  bool isStuck = false;  // it can't continue; the child has to cancel it
};
DownloadProgress progressOf(const std::string& objectId);  // stuck if this isn't the current download

// ---- Covers: downloaded one at a time, for the current page ----

inline std::vector<Book> iconDownloadQueue;
void DownloadBookIconFile();  // downloads the queued covers one after the other
void cancelIconDownloads();
std::optional<Path> coverOf(const Book& book);  // no value: not downloaded yet
bool isCoverMissing(const Book& book);          // the cover is missing and can be downloaded
Object coverPicture(const Book& book);          // or a placeholder
void saveCover(const std::string& objectId);    // stores the cover of a downloaded book permanently

namespace ReaderMain {

void load();
void create();
void exit();

}  // namespace ReaderMain

}  // namespace app::Reader
