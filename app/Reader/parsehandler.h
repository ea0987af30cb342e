// The library's backend client: the store's catalogue, its counters, and the files of its books. It doesn't
// depend on any screen: received lists of books are stored in the variables of books.h.
#pragma once

#include "app/Reader/books.h"

namespace app {

inline constexpr int batchSize = 96;  // books per batch

// A request for books of the store. The store sends them in batches. The key of a batch is taken from the
// last book of the batch before it.
struct StoreQuery {
  std::string language, category;  // "": any
  std::string pointer;             // the key of the requested batch
  bool isBack = false;             // the child pages back to the previous batch
  bool isFeatured = false;         // only featured books
  std::string username;            // all books of this author: other filters are ignored
  std::string title, fullname;     // parts of the title or of the author's name
  bool newbooks = false;           // newest first
  int limitCount = batchSize;
  // The caller's message "Connecting ...", which disappears after a few seconds. If the query fails or finds
  // nothing, the message is removed at once.
  Group progressToast{};
};

// The number of books in a language, and in each of its categories.
struct BooksLanguage {
  std::string code, displaystr;
  double total = 0;
  std::string categorydata;  // "AnimalTales:Animal Tales:12;FolkTales:Folk Tales:3;"
};
inline std::vector<BooksLanguage> BooksLanguageArray;  // the first is "All languages"; empty until loaded

struct CategoryCount {
  std::string categoryvalue, categorydisplaystr;
  double categorytotal = 0;
};

class LibraryClient {
 public:
  // Reads the library's session record from its file, or creates it. The record's field `isLoggedIn` is
  // true if there is a session token. Returns null if the record can't be created.
  Json init();

  // ---- The catalogue ----
  void queryAllBooksLesserDownloadCount(const StoreQuery& query);
  // Ignores the reply to the latest `queryAllBooksLesserDownloadCount`, if it hasn't arrived yet.
  void ignorePendingReply();
  void queryAllBooksFromIndex(const StoreQuery& query, int startIdx);
  // Loads books whose time in `field` isn't before `since` ("2014-03-27T18:07:27.0000"). Only looks at the
  // 100 books that were added to the store first.
  void queryBooksSinceLast(const std::string& field, const std::string& since);
  void queryBooksLanguageDB(std::function<void(bool isAnswered)> ended);
  void queryBook(const std::string& objectId, std::function<void(const Reader::Book&)> found);
  static std::vector<CategoryCount> parseCategoryData(std::string_view categorydata);

  // ---- Counters ----
  void doRating(const std::string& objectId, int stars);
  void countDownload(const std::string& objectId);

  // ---- Files ----
  HttpCall downloadBookZipFile(const std::string& bookUrl, const Path& archive, HttpEvents events);
  HttpCall downloadIcon(const Reader::Book& book, const Path& file,
                        std::function<void(const HttpResponse&)> ended);
};

LibraryClient& libraryClient();

}  // namespace app
