// Loads a page of eight books for the shelves, from this device or from the latest batch of the store.
#include <algorithm>

#include "app/Reader/ReaderMain.h"
#include "app/Reader/parsehandler.h"
#include "app/controls/overlay.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::Reader {
namespace {

// Builds an SQL condition with its values.
struct Condition {
  std::string text = "1";
  std::vector<Value> values{};

  Condition& add(const std::string& condition, const std::vector<Value>& with = {}) {
    text += " AND " + condition;
    values.insert(values.end(), with.begin(), with.end());
    return *this;
  }
  Condition& oneOf(const std::string& column, const std::vector<std::string>& allowed) {
    std::string placeholders;
    for (std::size_t i = 0; i < allowed.size(); ++i) placeholders += i ? ", ?" : "?";
    return add(column + " IN (" + placeholders + ")", {allowed.begin(), allowed.end()});
  }
};

Value likePattern(const std::string& text) { return "%" + trimmed(text) + "%"; }

// A title may contain a typographic apostrophe, which most keyboards lack. An apostrophe in the search text
// therefore matches any character.
const std::string pattern = "lower(replace(replace(?, '''', '_'), '’', '_'))",
                  matchesTitle = "lower(title) LIKE " + pattern,
                  matchesAuthor = "lower(username) LIKE " + pattern;

// ---- My books ----

Condition ownBooks() {
  Condition result;
  result.oneOf("status", {"DOWNLOADED", "DOWNLOADING"});
  if (categoryChoice != "Allbooks") result.add("category = ?", {categoryChoice});
  if (!titleChoice.empty() && !fullNameChoice.empty())
    result.add("(" + matchesTitle + " OR " + matchesAuthor + ")",
               {likePattern(titleChoice), likePattern(fullNameChoice)});
  else if (!titleChoice.empty())
    result.add(matchesTitle, {likePattern(titleChoice)});
  else if (!fullNameChoice.empty())
    result.add(matchesAuthor, {likePattern(fullNameChoice)});
  return result;
}

// ---- Books of the offline edition, whose list is on the device ----

Condition offlineBooks() {
  const bool isNew = currentTab == "newBooks", isSearched = !titleChoice.empty();
  const bool isAnimated = currentTab == "AnimatedBooks" || (isNew && typeSelected == "AnimatedBooks");
  const bool isOwnWork = currentTab == "MyCreations", isOnDevice = currentTab == "myBooks";
  Condition result;
  if (isOnDevice) {
    result.add("status = 'DOWNLOADED'");
    if (categoryChoice != "Allbooks") result.add("category = ?", {categoryChoice});
  } else if (categoryChoice == "Allbooks" || currentTab == "featuredBooks" || currentTab == "Global") {
    result.oneOf("category", getCategoriesForSelectedItem());
  } else {
    result.add("category = ?", {categoryChoice});
  }
  if (currentTab == "featuredBooks") result.add("isFeatured = 'true'");
  if (currentTab == "storyBooks" || currentTab == "Global" || (isNew && !isAnimated))
    result.add("isFeatured = ?", {isFeatured});
  if (isOwnWork) result.add("username = ?", {userName});
  if (!isSearched) return result;
  if (isAnimated || isOwnWork) return result.add(matchesTitle, {likePattern(titleChoice)});
  return result.add("(" + matchesTitle + " OR " + matchesAuthor + ")",
                    {likePattern(titleChoice), likePattern(titleChoice)});
}

bool isListOnDevice() { return isOffline || currentTab == "myBooks"; }
Condition booksOnDevice() { return isOffline ? offlineBooks() : ownBooks(); }

void readPage() {
  const std::string order = !isOffline                 ? "rating * downloadCount DESC, ID"
                            : currentTab == "newBooks" ? "ID DESC"
                                                       : "ID";
  Condition page = booksOnDevice();
  page.values.insert(page.values.end(), {Value(DBLimit), Value(offset)});
  for (auto& row : StorymintGlobalDb.rows(
           "SELECT * FROM MyLibrary WHERE " + page.text + " ORDER BY " + order + " LIMIT ? OFFSET ?",
           page.values))
    bookData.push_back(bookFrom(row));
  if (currentTab == "Global" && bookData.empty()) toast->show("Zero books matching your search.", 4000ms);
}

// ---- The store ----

// Returns the key of the previous batch (books.h).
std::string previousKey() {
  const auto& keys = serverCurrentDownloadCount;
  return keys.size() > 1 ? keys[keys.size() - 2] : maxServerDownloadCount;
}

void queryStore() {
  StoreQuery query{.language = languageChoice == "All" ? "" : languageChoice,
                   .pointer = isBackQuery ? previousKey() : currentDownloadPointer,
                   .isBack = isBackQuery,
                   .isFeatured = isFeatured == "true",
                   .title = titleChoice,
                   .fullname = fullNameChoice,
                   .newbooks = currentTab == "newBooks",
                   .progressToast = toast->bubble("Connecting to Jubra N Grow Store...", 3000ms)};
  if (categoryChoice != "Allbooks" && !globalSearchChoice) query.category = categoryChoice;
  if (!userName.empty()) {
    query.username = user().name();
  } else if (query.category == "AnimatedBooks" && query.title.empty() && query.fullname.empty()) {
    // Animated books are marked in their titles.
    query.category = "";
    query.title = "- Animated";
  }
  parseHandler->queryAllBooksLesserDownloadCount(query);
}

}  // namespace

std::vector<std::string> getCategoriesForSelectedItem() {
  if (typeSelected == "AnimatedBooks") return {"AnimatedBooks", ""};
  return {"AnimalTales",    "FairyTales", "HumorTales",       "Jokes",  "Quotes",     "Riddles",
          "Language",       "Math",       "Science",          "Others", "HumanTales", "MoralTales",
          "MythologyTales", "FolkTales",  "Action/Adventure", "Sci-Fi"};
}

void loadData() {
  bookData.clear();
  if (isListOnDevice()) return readPage();
  if (!isBackQuery)
    for (int i = std::max(offset, 0); i < std::min(offset + DBLimit, int(allBooksArr.size())); ++i)
      bookData.push_back(allBooksArr[i]);
  if (bookData.empty()) queryStore();
}

void getMaxRowsCount() {
  const int batch = int(allBooksArr.size());
  MAX_ROW_COUNT = batch == batchSize ? batch + DBLimit : batch;  // more books may follow a full batch
  if (!isListOnDevice()) return;
  const Condition all = booksOnDevice();
  auto counted = StorymintGlobalDb.rows("SELECT count(*) AS n FROM MyLibrary WHERE " + all.text, all.values);
  MAX_ROW_COUNT = counted.empty() ? 0 : int(parseNumber(counted[0]["n"]).value_or(0));
}

void discardStorePages() {
  allBooksArr.clear();
  serverCurrentDownloadCount.clear();
  currentDownloadPointer = maxServerDownloadCount;
  offset = 0;
  isBackQuery = false;
  parseHandler->ignorePendingReply();
}

}  // namespace app::Reader
