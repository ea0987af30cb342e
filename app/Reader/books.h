// State of the shelves: the child's filters, and the books that the store has returned.
#pragma once

#include "app/globals.h"

namespace app::Reader {

// A book as the shelves, the details page and the downloads use it.
struct Book {
  std::string objectId;  // its id in the store
  std::string title, author, bookType, category, language, description;
  std::string bookUrl, iconUrl;  // relative to the web server's /VYP/
  std::string bookIconName;      // the file name of its cover on this device
  std::string downloadCount;
  std::string isFeatured, isFree;  // "true" or "false"
  double rating = 0, minReaderVersion = 0, bookVersion = 0;
};

// ---- What the shelves show ----

inline std::string languageChoice = "All", categoryChoice = "Allbooks";
inline std::string titleChoice, fullNameChoice;  // search texts
inline bool globalSearchChoice = false;          // the search covers all categories
// The open list: "myBooks" (the books on this device), "MyCreations" (the child's own books in the store) or
// "storyBooks" (the books of the store). ReaderMain/paging.cpp also has other lists, which no button opens.
inline std::string currentTab = "storyBooks";
inline std::string typeSelected;  // the button tapped on the home screen: "MyLibrary", "MyCreations" or ""
inline std::string isFeatured = "false";  // always "false"; "true" would show only featured books

inline constexpr int DBLimit = 8;   // books per page
inline int offset = 0;              // index of the page's first book
inline std::vector<Book> bookData;  // the books on the page
inline int MAX_ROW_COUNT = 0;       // number of books that can be paged through

struct KnownCategory {
  const char *value, *icon;
};
// The categories on the home screen. The home screen has two layouts, which are separate modules. Each of
// them sets this list when it is loaded.
inline std::vector<KnownCategory> known_categories;

// The store returns books in batches. Each request contains a key, which says where the batch starts. The key
// of the next batch is taken from the last book of the current one.
inline const std::string maxServerDownloadCount = "10000000000";     // the key of the first batch
inline std::vector<Book> allBooksArr;                                // the current batch
inline std::string currentDownloadPointer = maxServerDownloadCount;  // the key of the next batch
// The keys of all batches from the second to the current one, for paging back.
inline std::vector<std::string> serverCurrentDownloadCount;
inline bool isBackQuery = false;  // the child has paged back, and the previous batch hasn't arrived yet

// Called when new books of the store are in `allBooksArr`. Set by the store page.
inline std::function<void()> showNewBooks;

}  // namespace app::Reader
