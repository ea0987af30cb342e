// Counts the store's books in each language. Part of `AllInOneClient`, an older version of the cloud client.
#include <map>

#include "app/Reader/parsehandler.h"
#include "app/parse/parsehandler_quillon.h"
#include "app/parse/quillon/lines.h"

namespace app {
namespace {

const std::string noRecord = "No record matching this query found";
// Caps the replies of both list requests here. It is sent as the limit of a query in printUnknown
// and as limitCount in printLanguages.
constexpr int maxListLength = 99;

// printUnknown excludes these codes from its query. Adding a code here takes the books in that
// language out of its list.
const std::vector<std::string> knownLanguages{"en", "hi", "te",  "id", "fr",  "es", "de",  "pt",
                                              "pr", "nl", "ceb", "tl", "fil", "it", "bg",  "ms",
                                              "ar", "gr", "in",  "jp", "sl",  "sv", "hil", "eu"};
// Sets the order of the categories in the summary line of printLanguages. A category that isn't
// listed here is left out of that line, although the books still count in the total.
constexpr const char* knownCategories[] = {
    "AnimatedBooks", "AnimalTales", "Action/Adventure", "FairyTales", "MoralTales", "EarlyReading",
    "FolkTales",     "HumorTales",  "MythologyTales",   "Sci-Fi",     "Jokes",      "Language",
    "Puzzles",       "Quotes",      "Riddles",          "Others",     "Math",       "Science"};

DetachedTask printUnknown() {
  Reply books =
      co_await query(booksPublishedClassName,
                     with("status", "Published", "language", with("$nin", knownLanguages)), maxListLength);
  if (books.failed()) co_return print(notConnected + books.error);
  if (books.result.empty()) co_return print(noRecord);
  for (auto& book : books.result) print(" " + fieldsOf(book, {"objectId", "title", "language"}));
}

// Counts the books of each language and category with one request at a time, and can start in the
// middle. Both indexes are 1-based and must be at least 1, since 1 is subtracted before the lists
// are read. The totals passed in are those of the part already counted.
DetachedTask printCounts(std::vector<std::string> languages, std::size_t langIdx,
                         std::vector<std::string> categories, std::size_t catIdx, std::int64_t grandTotal,
                         std::int64_t langTotal) {
  // The given catIdx and langTotal hold for the first language alone, and the loop then resets
  // them to 1 and 0. With three categories, langIdx 2 and catIdx 3, it counts the last category of
  // the second language and then all three of the third.
  for (; langIdx <= languages.size(); ++langIdx, catIdx = 1, langTotal = 0) {
    const std::string language = languages[langIdx - 1];
    for (; catIdx <= categories.size(); ++catIdx) {
      const std::string category = categories[catIdx - 1];
      Json request = with("class", "BooksPublished", "queryType", 2, "language", language);
      // "All" sends no category, which makes the request count the whole language.
      if (category != "All") request["category"] = category;
      Reply count = co_await run("getobjectcount", request);
      // A reply that isn't a number is treated like a failure. It ends the whole run without the
      // totals, because a partial sum would look complete.
      if (count.failed() || !count.result.is_number()) co_return print(notConnected + count.error);
      const auto n = count.result.get<std::int64_t>();
      print(" language = " + language + " category = " + category + " count = " + std::to_string(n));
      grandTotal += n;
      langTotal += n;
    }
    print("Total books for this language = " + std::to_string(langTotal));
  }
  print("Total books across all languages = " + std::to_string(grandTotal));
}

// Logs one summary line for the whole store and then one line for each language. The rows are
// walked twice because the summary comes first and needs the sums of all of them.
DetachedTask printLanguages() {
  Reply rows = co_await run("getobjects",
                            with("class", "BooksLanguageDB", "queryType", 6, "limitCount", maxListLength));
  if (rows.failed()) co_return print(notConnected + rows.error);
  if (rows.first().is_null()) co_return print(noRecord);
  double total = 0;
  std::map<std::string, double> sums;  // by category
  for (auto& row : rows.result) {
    total += numberAt(row, "total").value_or(0);
    // categorydata packs the numbers of a row into one text. The parsed entries of all the rows
    // are added up under the category's name, so Math with 5 in one row and 7 in another gives 12.
    for (auto& entry : LibraryClient::parseCategoryData(textAt(row, "categorydata")))
      sums[entry.categoryvalue] += entry.categorytotal;
  }
  std::string all;
  // Walks the fixed list and not the map, whose order is alphabetical. A category without a sum is
  // skipped.
  for (std::string category : knownCategories)
    if (auto sum = sums.find(category); sum != sums.end())
      all += category + ":" + category + ":" + formatNumber(sum->second) + ";";

  print("");
  print("");
  // The summary has the same four columns as the rows below: code, name, total and category data,
  // with "All" standing for the first two.
  print("All All " + formatNumber(total) + " " + all);
  for (auto& row : rows.result)
    print(textAt(row, "code") + " " + textAt(row, "displaystr") + " " + textAt(row, "total") + " " +
          textAt(row, "categorydata"));
}

}  // namespace

void AllInOneClient::findbookUnknownLanguages() { printUnknown(); }

void AllInOneClient::countBooksForEachLanguage(const std::vector<std::string>& languages, std::size_t langIdx,
                                               const std::vector<std::string>& categories, std::size_t catIdx,
                                               std::int64_t grandTotal, std::int64_t langTotal) {
  printCounts(languages, langIdx, categories, catIdx, grandTotal, langTotal);
}

void AllInOneClient::queryBooksLanguageDB() { printLanguages(); }

}  // namespace app
