// What the library shows: the child's choices, and the books that the store has answered with.
#pragma once

#include "app/fields.h"

namespace app::Reader {

// As the shelves, a book's details and the downloads know it.
struct Book {
  std::string objectId;  // the store's own
  std::string title, author, bookType, category, language, description;
  std::string bookUrl, iconUrl;  // below the web server's /VYP/
  std::string bookIconName;      // the file that its cover is kept in
  std::string downloadCount;
  std::string isFeatured, isFree;  // "true" or "false"
  double rating = 0, minReaderVersion = 0, bookVersion = 0;
};

// ---- What the shelves show ----

inline std::string languageChoice = "All", categoryChoice = "Allbooks";
inline std::string titleChoice, fullNameChoice;  // what is searched for
inline bool globalSearchChoice = false;          // the search began on the home: it spans all categories
inline std::string currentTab = "storyBooks";    // "myBooks", "MyCreations", or another list of the store
inline std::string typeSelected;                 // "MyLibrary" or "MyCreations": the home's button
inline std::string isFeatured = "false";         // "true" asks for featured books alone

inline constexpr int DBLimit = 8;   // books on a page
inline int offset = 0;              // books before it
inline std::vector<Book> bookData;  // on it
inline int MAX_ROW_COUNT = 0;       // books, or categories, that can be paged through

struct KnownCategory {
  const char *value, *icon;
};
inline std::vector<KnownCategory> known_categories;  // of the home that was loaded last

// The store gives its books in batches. Each begins behind a key, which the last book of the one before
// tells.
inline const std::string maxServerDownloadCount = "10000000000";     // the first one's
inline std::vector<Book> allBooksArr;                                // the batch that is here
inline std::string currentDownloadPointer = maxServerDownloadCount;  // the key of the next one
inline std::vector<std::string> serverCurrentDownloadCount;  // those up to this one, but for the first
inline bool isBackQuery = false;                             // the one before this is wanted

// The store has answered, and its books are here. Filled by the store's page, which shows them.
inline std::function<void()> showNewBooks;

}  // namespace app::Reader
