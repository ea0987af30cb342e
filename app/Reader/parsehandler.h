// The library's backend client: the store's catalogue, its counts, and the files of its books. It knows no
// screen: answers land in books.h's fields.
#pragma once

#include "app/Reader/books.h"

namespace app {

inline constexpr int storeBatch = 96;  // books that the store gives at a time

struct StoreQuery {
  std::string language, category;  // "": any
  std::string pointer;             // the key of the record before the first one
  bool isBack = false;             // the batch before the one that is here
  bool isFeatured = false;         // these alone
  std::string username;            // the author's books, whatever else is asked
  std::string title, fullname;     // parts of them
  bool newbooks = false;           // the newest first
  int limitCount = storeBatch;
  Group asking{};  // the bubble that tells of it: it leaves when there is bad news
};

// How many books there are in a language, and in each of its categories.
struct BooksLanguage {
  std::string code, displaystr;
  double total = 0;
  std::string categorydata;  // "AnimalTales:Animal Tales:12;FolkTales:Folk Tales:3;"
};
inline std::vector<BooksLanguage> BooksLanguageArray;  // the first is "All languages"; empty: not known yet

struct CategoryCount {
  std::string categoryvalue, categorydisplaystr;
  double categorytotal = 0;
};

class LibraryClient {
 public:
  // The library's own session record, from the caches; `isLoggedIn` is true when it holds a token. Null:
  // there is none, and none can be made.
  Json init();

  // ---- The catalogue ----
  void queryAllBooksLesserDownloadCount(const StoreQuery& query);
  void forgetQuery();  // its answer changes nothing any more
  void queryAllBooksFromIndex(const StoreQuery& query, int startIdx);
  void queryBooksSinceLast(const std::string& field, const std::string& since);  // "2014-03-27T18:07:27.0000"
  void queryBooksLanguageDB(std::function<void(bool isAnswered)> ended);
  void queryBook(const std::string& objectId, std::function<void(const Reader::Book&)> found);
  static std::vector<CategoryCount> parseCategoryData(std::string_view categorydata);

  // ---- Counters ----
  void doRating(const std::string& objectId, int stars);
  void countDownload(const std::string& objectId);

  // ---- Files ----
  HttpCall downloadBookZipFile(const std::string& bookUrl, const Path& archive, HttpEvents events);
  HttpCall downloadIcon(const Reader::Book& book, const Path& file,
                        std::function<void(const HttpAnswer&)> ended);
};

LibraryClient& libraryClient();

}  // namespace app
