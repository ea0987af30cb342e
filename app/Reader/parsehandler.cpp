#include "app/Reader/parsehandler.h"

#include <algorithm>
#include <cmath>

#include "app/main.h"
#include "app/parse/backend.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"

namespace app {

using namespace Reader;

namespace {

constexpr const char* storeClass = "BooksPublished";
const Path sessionFile = readerFilesPath / "userdata";

// ---- What the store says of a book ----

// The average of all stars, cut to one decimal.
double ratingOf(const Json& record) {
  const double stars = numberAt(record, "ratingVal").value_or(0),
               users = numberAt(record, "numUsersRated").value_or(0);
  return users > 0 ? std::floor(10 * stars / users) / 10 : 0;
}

Book bookFrom(const Json& record) {
  const std::string icon = withoutServer(textAt(record, "bookIcon"));
  auto flag = [&](const char* name) { return isTrue(record, name) ? "true" : "false"; };
  return {.objectId = textAt(record, "objectId"),
          .title = textAt(record, "title"),
          .author = textAt(record, "fullname"),
          .bookType = textAt(record, "bookType"),
          .category = textAt(record, "category"),
          .language = textAt(record, "language"),
          .description = textAt(record, "description"),
          .bookUrl = withoutServer(textAt(record, "bookUrl")),
          .iconUrl = icon,
          .bookIconName = icon.substr(icon.rfind('/') + 1),
          .downloadCount = textAt(record, "downloadCount"),
          .isFeatured = flag("isFeatured"),
          .isFree = flag("isFree"),
          .rating = ratingOf(record),
          .minReaderVersion = numberAt(record, "minReaderVersion").value_or(0),
          .bookVersion = numberAt(record, "bookVersion").value_or(0)};
}

bool isOfKind(const Json& record, std::initializer_list<const char*> categories) {
  return std::ranges::count(categories, textAt(record, "category")) > 0;
}

void show() {
  if (showNewBooks) showNewBooks();
}

// ---- A batch of the store's books ----

int newestQuery = 0;  // a child may have gone on to another list before the answer comes

Json shelf(const StoreQuery& query) {
  Json asked{{"class", storeClass}, {"limitCount", query.limitCount}, {"language", query.language}};
  asked["isFeatured"] = query.isFeatured ? Json(true) : Json("");
  if (!query.category.empty()) asked["category"] = query.category;
  return asked;
}

Json batch(const StoreQuery& query) {
  const Json place{{"downloadCount", query.pointer}, {"newbooks", query.newbooks}};
  Json asked = shelf(query);
  if (!query.username.empty())
    asked = {{"class", storeClass},
             {"limitCount", query.limitCount},
             {"queryType", 3},
             {"username", query.username}};
  else if (!query.title.empty())
    asked.update({{"queryType", 4}, {"title", query.title}});
  else if (!query.fullname.empty())
    asked.update({{"queryType", 5}, {"fullname", query.fullname}});
  else
    asked["queryType"] = 2;
  asked.update(place);
  return asked;
}

// Where the next batch begins: right behind this record, also among books with equal counts.
std::string keyOf(const Json& record, bool isNew) {
  const std::string key = textAt(record, "pageKey");
  return key.empty() ? textAt(record, isNew ? "createdAt" : "downloadCount") : key;
}

void tellNoBooks(const StoreQuery& query, const std::string& why, Ms time) {
  toast->destroy(query.asking);
  toast->show(why, time);
}

// A child without books in the store reads on the shelf what comes there.
void tellNothingFound(const StoreQuery& query, const std::string& why) {
  if (currentTab == "MyCreations" && allBooksArr.empty())
    toast->destroy(query.asking);
  else
    tellNoBooks(query, why, 2000ms);
}

void takeBatch(const StoreQuery& query, const Json& records) {
  std::vector<Book> books;
  for (auto& record : records)
    if (isTrue(record, "isFree") && !isOfKind(record, {"Toddler", "MyFaceBooks", "AutoPlayBooks"}))
      books.push_back(bookFrom(record));
  if (books.empty()) {
    tellNothingFound(query, "Either no books available for this search or no more books exists.");
    if (query.isBack) return;
    allBooksArr.clear();
    offset = 0;
    return;
  }
  allBooksArr = std::move(books);
  auto& keys = serverCurrentDownloadCount;
  if (query.isBack)
    keys.pop_back();
  else if (query.pointer != maxServerDownloadCount && (keys.empty() || keys.back() != query.pointer))
    keys.push_back(query.pointer);
  currentDownloadPointer = keyOf(records.back(), query.newbooks);
  offset = query.isBack ? int(allBooksArr.size()) - DBLimit : 0;  // a step back leads to its last page
  show();
}

// ---- Lists that are read whole ----

template <class Kept>
void takeList(const Json& records, Kept isKept) {
  allBooksArr.clear();
  for (auto& record : records)
    if (isKept(record)) allBooksArr.push_back(bookFrom(record));
  offset = 0;
  show();
}

}  // namespace

LibraryClient& libraryClient() {
  static LibraryClient client;
  return client;
}

Json LibraryClient::init() {
  if (!fileExists(sessionFile)) {
    const Json record{{"sessionToken", ""}, {"userObjectId", ""}, {"username", ""},
                      {"fullname", ""},     {"email", ""},        {"isLoggedIn", false}};
    const bool isMade =
        writeFile(sessionFile, toBase64(encryptDes(record.dump(), setting("librarySessionKey"))));
    return isMade ? record : Json();
  }
  auto file = readFile(sessionFile);
  auto enciphered = file ? fromBase64(*file) : std::nullopt;
  auto text = enciphered ? decryptDes(*enciphered, setting("librarySessionKey")) : std::nullopt;
  Json record = (text ? parseJson(*text) : std::nullopt).value_or(Json::object());
  if (!record.is_object()) record = Json::object();
  const std::string token = textAt(record, "sessionToken");
  record["isLoggedIn"] = !token.empty();
  if (!token.empty()) backend::setSessionToken(token);
  return record;
}

void LibraryClient::queryAllBooksLesserDownloadCount(const StoreQuery& query) {
  backend::run("getobjects", batch(query), [query, number = ++newestQuery](const backend::Reply& reply) {
    if (number != newestQuery) return;
    if (query.isBack) isBackQuery = false;
    if (reply.failed())
      tellNoBooks(query, "Failed to connect to Jubra N Grow Store. Please try again.", 4000ms);
    else if (!reply.result.is_array() || reply.result.empty())
      tellNothingFound(query, "No record matching this query found");
    else
      takeBatch(query, reply.result);
  });
}

void LibraryClient::forgetQuery() { ++newestQuery; }

void LibraryClient::queryAllBooksFromIndex(const StoreQuery& query, int startIdx) {
  Json asked = shelf(query);
  asked.update({{"queryType", 1}, {"startIdx", startIdx}});
  backend::run("getobjects", asked, [](const backend::Reply& reply) {
    if (reply.failed() || !reply.result.is_array() || reply.result.empty()) return;
    takeList(reply.result, [](auto& record) { return !isOfKind(record, {"Toddler", "MyFaceBooks"}); });
  });
}

void LibraryClient::queryBooksSinceLast(const std::string& field, const std::string& since) {
  const Json asked{{"class", storeClass},
                   {"where",
                    {{field, {{"$gte", isoToEpoch(since)}}},
                     {"index", {{"$gt", 0}, {"$lte", 100}}},
                     {"status", "Published"}}},
                   {"limit", 100},
                   {"sortField", "index"},
                   {"sortOrder", "ASC"}};
  backend::run("query", asked, [](const backend::Reply& reply) {
    if (reply.failed() || !reply.result.is_array()) {
      toast->show("Error: Connection to Jubra N Grow Store Failed. \nPlease check your Internet connection.",
                  3000ms);
    } else if (reply.result.empty()) {
      gAppGlobalData["booksPollFreqLastQueryTime"] = clockTime();
      parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
      toast->show("Book catalogue has been downloaded. Happy Reading !", 3000ms);
    } else {
      takeList(reply.result, [](auto&) { return true; });
    }
  });
}

void LibraryClient::queryBooksLanguageDB(std::function<void(bool isAnswered)> ended) {
  const Json asked{{"class", "BooksLanguageDB"}, {"queryType", 6}, {"limitCount", 99}};
  backend::run("getobjects", asked, [ended](const backend::Reply& reply) {
    if (reply.failed()) return ended(false);
    if (!reply.result.is_array() || reply.result.empty()) return ended(true);
    std::vector<BooksLanguage> languages{{.code = "All", .displaystr = "All languages"}};
    std::map<std::string, double> sums;  // by category
    for (auto& record : reply.result) {
      languages.push_back({textAt(record, "code"), textAt(record, "displaystr"),
                           numberAt(record, "total").value_or(0), textAt(record, "categorydata")});
      languages.front().total += languages.back().total;
      for (auto& entry : parseCategoryData(languages.back().categorydata))
        sums[entry.categoryvalue] += entry.categorytotal;
    }
    for (auto& [category, icon] : known_categories)
      if (auto sum = sums.find(category); sum != sums.end())
        languages.front().categorydata += category + ":"s + category + ":" + numberText(sum->second) + ";";
    BooksLanguageArray = std::move(languages);
    ended(true);
  });
}

void LibraryClient::queryBook(const std::string& objectId, std::function<void(const Book&)> found) {
  backend::get(storeClass, objectId, [found](const backend::Reply& reply) {
    if (!reply.failed() && reply.result.is_object()) found(bookFrom(reply.result));
  });
}

std::vector<CategoryCount> LibraryClient::parseCategoryData(std::string_view categorydata) {
  std::vector<CategoryCount> entries;
  for (auto& entry : split(categorydata, ";"))
    if (auto parts = split(entry, ":"); parts.size() == 3)
      entries.push_back({parts[0], parts[1], textNumber(parts[2]).value_or(0)});
  return entries;
}

void LibraryClient::doRating(const std::string& objectId, int stars) {
  backend::run("incrementcounter",
               {{"class", storeClass}, {"objectId", objectId}, {"ratingVal", stars}, {"numUsersRated", 1}},
               [](auto&) {});
}

void LibraryClient::countDownload(const std::string& objectId) {
  backend::run("incrementcounter", {{"class", storeClass}, {"objectId", objectId}, {"downloadCount", 1}},
               [](auto&) {});
}

HttpCall LibraryClient::downloadBookZipFile(const std::string& bookUrl, const Path& archive,
                                            HttpEvents events) {
  const std::string address = isOffline ? localServerUrl + "gb/" + archive.name : withServer(bookUrl);
  return http({.url = address, .into = archive}, std::move(events));
}

HttpCall LibraryClient::downloadIcon(const Book& book, const Path& file,
                                     std::function<void(const HttpAnswer&)> ended) {
  const std::string address =
      isOffline ? localServerUrl + "gb/" + book.bookIconName : withServer(book.iconUrl);
  return http({.url = address, .into = file}, std::move(ended));
}

}  // namespace app
