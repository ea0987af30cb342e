// The page of eight books that the shelves show: from this device, or from the last batch that the store
// gave.
#include <algorithm>

#include "app/Reader/ReaderMain.h"
#include "app/Reader/parsehandler.h"
#include "app/controls/overlay.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::Reader {
namespace {

// "WHERE ..." in the making.
struct Rule {
  std::string text = "1";
  std::vector<Value> values{};

  Rule& also(const std::string& condition, const std::vector<Value>& with = {}) {
    text += " AND " + condition;
    values.insert(values.end(), with.begin(), with.end());
    return *this;
  }
  Rule& oneOf(const std::string& column, const std::vector<std::string>& allowed) {
    std::string places;
    for (std::size_t i = 0; i < allowed.size(); ++i) places += i ? ", ?" : "?";
    return also(column + " IN (" + places + ")", {allowed.begin(), allowed.end()});
  }
};

Value part(const std::string& text) { return "%" + trimmed(text) + "%"; }

// Books are printed with an apostrophe that keyboards don't have: any sign will do.
const std::string typed = "lower(replace(replace(?, '''', '_'), '’', '_'))",
                  titled = "lower(title) LIKE " + typed, written = "lower(username) LIKE " + typed;

// ---- My books ----

Rule ownBooks() {
  Rule rule;
  rule.oneOf("status", {"DOWNLOADED", "DOWNLOADING"});
  if (categoryChoice != "Allbooks") rule.also("category = ?", {categoryChoice});
  if (!titleChoice.empty() && !fullNameChoice.empty())
    rule.also("(" + titled + " OR " + written + ")", {part(titleChoice), part(fullNameChoice)});
  else if (!titleChoice.empty())
    rule.also(titled, {part(titleChoice)});
  else if (!fullNameChoice.empty())
    rule.also(written, {part(fullNameChoice)});
  return rule;
}

// ---- The offline edition has all its books on the device ----

Rule offlineBooks() {
  const bool isNew = currentTab == "newBooks", isSearched = !titleChoice.empty();
  const bool isAnimated = currentTab == "AnimatedBooks" || (isNew && typeSelected == "AnimatedBooks");
  const bool isOwnWork = currentTab == "MyCreations", isOnDevice = currentTab == "myBooks";
  Rule rule;
  if (isOnDevice) {
    rule.also("status = 'DOWNLOADED'");
    if (categoryChoice != "Allbooks") rule.also("category = ?", {categoryChoice});
  } else if (categoryChoice == "Allbooks" || currentTab == "featuredBooks" || currentTab == "Global") {
    rule.oneOf("category", getCategoriesForSelectedItem());
  } else {
    rule.also("category = ?", {categoryChoice});
  }
  if (currentTab == "featuredBooks") rule.also("isFeatured = 'true'");
  if (currentTab == "storyBooks" || currentTab == "Global" || (isNew && !isAnimated))
    rule.also("isFeatured = ?", {isFeatured});
  if (isOwnWork) rule.also("username = ?", {userName});
  if (!isSearched) return rule;
  if (isAnimated || isOwnWork) return rule.also(titled, {part(titleChoice)});
  return rule.also("(" + titled + " OR " + written + ")", {part(titleChoice), part(titleChoice)});
}

bool isOnDevice() { return isOffline || currentTab == "myBooks"; }
Rule booksOnDevice() { return isOffline ? offlineBooks() : ownBooks(); }

void readPage() {
  const std::string order = !isOffline                 ? "rating * downloadCount DESC, ID"
                            : currentTab == "newBooks" ? "ID DESC"
                                                       : "ID";
  Rule page = booksOnDevice();
  page.values.insert(page.values.end(), {Value(DBLimit), Value(offset)});
  for (auto& row : StorymintGlobalDb.rows(
           "SELECT * FROM MyLibrary WHERE " + page.text + " ORDER BY " + order + " LIMIT ? OFFSET ?",
           page.values))
    bookData.push_back(bookFrom(row));
  if (currentTab == "Global" && bookData.empty()) toast->show("Zero books matching your search.", 4000ms);
}

// ---- The store ----

// The key of the batch before the one that is here.
std::string keyBefore() {
  const auto& keys = serverCurrentDownloadCount;
  return keys.size() > 1 ? keys[keys.size() - 2] : maxServerDownloadCount;
}

void askStore() {
  StoreQuery query{.language = languageChoice == "All" ? "" : languageChoice,
                   .pointer = isBackQuery ? keyBefore() : currentDownloadPointer,
                   .isBack = isBackQuery,
                   .isFeatured = isFeatured == "true",
                   .title = titleChoice,
                   .fullname = fullNameChoice,
                   .newbooks = currentTab == "newBooks",
                   .asking = toast->bubble("Connecting to Jubra N Grow Store...", 3000ms)};
  if (categoryChoice != "Allbooks" && !globalSearchChoice) query.category = categoryChoice;
  if (!userName.empty()) {
    query.username = user().name();
  } else if (query.category == "AnimatedBooks" && query.title.empty() && query.fullname.empty()) {
    // They say so in their titles.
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
  if (isOnDevice()) return readPage();
  if (!isBackQuery)
    for (int i = std::max(offset, 0); i < std::min(offset + DBLimit, int(allBooksArr.size())); ++i)
      bookData.push_back(allBooksArr[i]);
  if (bookData.empty()) askStore();
}

void getMaxRowsCount() {
  const int batch = int(allBooksArr.size());
  MAX_ROW_COUNT =
      batch == storeBatch ? batch + DBLimit : batch;  // a full one has a page behind it: the next batch's
  if (!isOnDevice()) return;
  const Rule all = booksOnDevice();
  auto counted = StorymintGlobalDb.rows("SELECT count(*) AS n FROM MyLibrary WHERE " + all.text, all.values);
  MAX_ROW_COUNT = counted.empty() ? 0 : int(textNumber(counted[0]["n"]).value_or(0));
}

void forgetStorePages() {
  allBooksArr.clear();
  serverCurrentDownloadCount.clear();
  currentDownloadPointer = maxServerDownloadCount;
  offset = 0;
  isBackQuery = false;
  parseHandler->forgetQuery();
}

}  // namespace app::Reader
