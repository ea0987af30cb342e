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

// ---- Book records of the store ----

// Returns the average rating, truncated to one decimal.
double ratingOf(const Json& record) {
  const double stars = numberAt(record, "ratingVal").value_or(0),
               users = numberAt(record, "numUsersRated").value_or(0);
  return users > 0 ? std::floor(10 * stars / users) / 10 : 0;
}

Book bookFromRecord(const Json& record) {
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

bool hasCategory(const Json& record, std::initializer_list<const char*> categories) {
  return std::ranges::count(categories, textAt(record, "category")) > 0;
}

void show() {
  if (showNewBooks) showNewBooks();
}

// ---- A batch of the store's books ----

int latestQuery = 0;  // older replies are ignored: the child may have opened another list meanwhile

Json baseRequest(const StoreQuery& query) {
  Json request{{"class", storeClass}, {"limitCount", query.limitCount}, {"language", query.language}};
  request["isFeatured"] = query.isFeatured ? Json(true) : Json("");
  if (!query.category.empty()) request["category"] = query.category;
  return request;
}

Json batchRequest(const StoreQuery& query) {
  const Json position{{"downloadCount", query.pointer}, {"newbooks", query.newbooks}};
  Json request = baseRequest(query);
  if (!query.username.empty())
    request = {{"class", storeClass},
               {"limitCount", query.limitCount},
               {"queryType", 3},
               {"username", query.username}};
  else if (!query.title.empty())
    request.update({{"queryType", 4}, {"title", query.title}});
  else if (!query.fullname.empty())
    request.update({{"queryType", 5}, {"fullname", query.fullname}});
  else
    request["queryType"] = 2;
  request.update(position);
  return request;
}

// Returns the key of the next batch. `record` is the last book of the current batch. If the key were only a
// download count, the next batch would leave out other books with the same count. So the services send a
// `pageKey` with each book.
std::string keyOf(const Json& record, bool isNew) {
  const std::string key = textAt(record, "pageKey");
  return key.empty() ? textAt(record, isNew ? "createdAt" : "downloadCount") : key;
}

void showError(const StoreQuery& query, const std::string& why, Ms time) {
  toast->destroy(query.progressToast);
  toast->show(why, time);
}

// The empty shelf of "MyCreations" explains what will appear there, so it needs no message.
void showNothingFound(const StoreQuery& query, const std::string& why) {
  if (currentTab == "MyCreations" && allBooksArr.empty())
    toast->destroy(query.progressToast);
  else
    showError(query, why, 2000ms);
}

void receiveBatch(const StoreQuery& query, const Json& records) {
  std::vector<Book> books;
  for (auto& record : records)
    if (isTrue(record, "isFree") && !hasCategory(record, {"Toddler", "MyFaceBooks", "AutoPlayBooks"}))
      books.push_back(bookFromRecord(record));
  if (books.empty()) {
    showNothingFound(query, "Either no books available for this search or no more books exists.");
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
  // When the child pages back, the last page of this batch is shown first.
  offset = query.isBack ? int(allBooksArr.size()) - DBLimit : 0;
  show();
}

// ---- Lists that come in one reply, without further batches ----

template <class Filter>
void receiveList(const Json& records, Filter isIncluded) {
  allBooksArr.clear();
  for (auto& record : records)
    if (isIncluded(record)) allBooksArr.push_back(bookFromRecord(record));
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
    const bool isSaved =
        writeFile(sessionFile, toBase64(encryptDes(record.dump(), setting("librarySessionKey"))));
    return isSaved ? record : Json();
  }
  auto file = readFile(sessionFile);
  auto encrypted = file ? fromBase64(*file) : std::nullopt;
  auto text = encrypted ? decryptDes(*encrypted, setting("librarySessionKey")) : std::nullopt;
  Json record = (text ? parseJson(*text) : std::nullopt).value_or(Json::object());
  if (!record.is_object()) record = Json::object();
  const std::string token = textAt(record, "sessionToken");
  record["isLoggedIn"] = !token.empty();
  if (!token.empty()) backend::setSessionToken(token);
  return record;
}

void LibraryClient::queryAllBooksLesserDownloadCount(const StoreQuery& query) {
  backend::run("getobjects", batchRequest(query),
               [query, number = ++latestQuery](const backend::Reply& reply) {
                 if (number != latestQuery) return;
                 if (query.isBack) isBackQuery = false;
                 if (reply.failed())
                   showError(query, "Failed to connect to Jubra N Grow Store. Please try again.", 4000ms);
                 else if (!reply.result.is_array() || reply.result.empty())
                   showNothingFound(query, "No record matching this query found");
                 else
                   receiveBatch(query, reply.result);
               });
}

void LibraryClient::ignorePendingReply() { ++latestQuery; }

void LibraryClient::queryAllBooksFromIndex(const StoreQuery& query, int startIdx) {
  Json request = baseRequest(query);
  request.update({{"queryType", 1}, {"startIdx", startIdx}});
  backend::run("getobjects", request, [](const backend::Reply& reply) {
    if (reply.failed() || !reply.result.is_array() || reply.result.empty()) return;
    receiveList(reply.result, [](auto& record) { return !hasCategory(record, {"Toddler", "MyFaceBooks"}); });
  });
}

void LibraryClient::queryBooksSinceLast(const std::string& field, const std::string& since) {
  const Json request{{"class", storeClass},
                     {"where",
                      {{field, {{"$gte", isoToEpoch(since)}}},
                       {"index", {{"$gt", 0}, {"$lte", 100}}},
                       {"status", "Published"}}},
                     {"limit", 100},
                     {"sortField", "index"},
                     {"sortOrder", "ASC"}};
  backend::run("query", request, [](const backend::Reply& reply) {
    if (reply.failed() || !reply.result.is_array()) {
      toast->show("Error: Connection to Jubra N Grow Store Failed. \nPlease check your Internet connection.",
                  3000ms);
    } else if (reply.result.empty()) {
      gAppGlobalData["booksPollFreqLastQueryTime"] = unixTime();
      parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
      toast->show("Book catalogue has been downloaded. Happy Reading !", 3000ms);
    } else {
      receiveList(reply.result, [](auto&) { return true; });
    }
  });
}

void LibraryClient::queryBooksLanguageDB(std::function<void(bool isAnswered)> ended) {
  const Json request{{"class", "BooksLanguageDB"}, {"queryType", 6}, {"limitCount", 99}};
  backend::run("getobjects", request, [ended](const backend::Reply& reply) {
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
        languages.front().categorydata += category + ":"s + category + ":" + formatNumber(sum->second) + ";";
    BooksLanguageArray = std::move(languages);
    ended(true);
  });
}

void LibraryClient::queryBook(const std::string& objectId, std::function<void(const Book&)> found) {
  backend::get(storeClass, objectId, [found](const backend::Reply& reply) {
    if (!reply.failed() && reply.result.is_object()) found(bookFromRecord(reply.result));
  });
}

std::vector<CategoryCount> LibraryClient::parseCategoryData(std::string_view categorydata) {
  std::vector<CategoryCount> entries;
  for (auto& entry : split(categorydata, ";"))
    if (auto parts = split(entry, ":"); parts.size() == 3)
      entries.push_back({parts[0], parts[1], parseNumber(parts[2]).value_or(0)});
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
                                     std::function<void(const HttpResponse&)> ended) {
  const std::string address =
      isOffline ? localServerUrl + "gb/" + book.bookIconName : withServer(book.iconUrl);
  return http({.url = address, .into = file}, std::move(ended));
}

}  // namespace app
