// Requests of the oldest client, which no screen uses (generations.h): books, assets and statistics. It only
// logs the results.
#include "app/main.h"
#include "app/parse/parsehandler_quillon.h"
#include "app/parse/quillon/lines.h"

namespace app {
namespace {

// Logs a record, one line for each field.
void printRecord(const Json& record, std::initializer_list<const char*> fields) {
  // Each field goes through its own fieldsOf call, so a record with 19 field names gives 19 log
  // lines. Passing the whole list in one call would put them on a single line, as printStatistics
  // does.
  print(rule);
  print("");
  for (auto field : fields) print(fieldsOf(record, {field}));
  print("");
}

// Returns one line of text for each editor rating of a book. The ratings are stored in the record
// as JSON text inside the string field editorRating, so they must be parsed before they can be
// walked. printStatus logs the lines one by one, while printStatistics appends them to the line of
// the book.
std::vector<std::string> ratingsOf(const Json& record) {
  std::vector<std::string> lines;
  // Text that can't be parsed becomes a null value here instead of an error, so a damaged rating
  // doesn't stop the output of the other books.
  const Json ratings = parseJson(textAt(record, "editorRating")).value_or(Json());
  for (auto& rating : valueAt(ratings, "EditorRating"))
    lines.push_back(fieldsOf(rating, {"criteria", "rating", "comments"}));
  return lines;
}

// ---- Books ----

DetachedTask printBooks(Json where, int limit) {
  // Parameters are taken by value because the coroutine goes on after its caller has returned: a
  // reference to a local of queryBooks would dangle after the co_await.
  Json request = with("class", booksPublishedClassName, "where", where);
  // A limit of 0 means that no limit is sent at all, which leaves the number of books to the
  // service. queryBooks passes 0 for the category "All" and 999 for a single category.
  if (limit > 0) request["limit"] = limit;
  Reply books = co_await run("query", request);
  if (books.failed()) co_return print("onGetBookQuery failed - " + books.error);
  if (books.first().is_null()) co_return print("onGetBookQuery -  Zero book matching this query found.");
  print("onGetBookQuery - " + std::to_string(books.result.size()) +
        " number of book(s) matching this query found.");
  for (auto& book : books.result)
    printRecord(
        book, {"title", "objectId", "username", "fullname", "bookType", "category", "language", "description",
               "isFree", "isFeatured", "bookVersion", "minReaderVersion", "downloadCount", "numUsersRated",
               "ratingVal", "bookUrl", "bookIcon", "createdAt", "updatedAt"});
}

// Logs the books whose `field` is at least `since`, in pages of up to 100. It doesn't ask for an
// offset: after each page it raises the lower bound past the last book and queries again. The loop
// ends on a failed request or an empty page, so even a short page of 7 books is followed by one
// more request.
DetachedTask printBooksSince(std::string field, std::int64_t since) {
  constexpr int page = 100;
  for (int start = 0;; start += page) {
    // The start index serves this log line alone. The request itself moves on through `since`.
    print("startIdx = " + std::to_string(start) + " endIdx = " + std::to_string(start + page));
    Json where = with("status", "Published", "category", with("$ne", "Videos"));
    where[field] = with("$gte", since);
    Reply books = co_await run("query", with("class", booksPublishedClassName, "where", where, "limit", page,
                                             "sortField", field, "sortOrder", "ASC"));
    const std::string name = "onGetNextSetofBookSinceLastQuery";
    if (books.failed()) co_return print(name + " failed - " + books.error);
    if (books.first().is_null())
      co_return print(name + " -  Zero book matching this query found. Done exiting ....");
    print(name + " - " + std::to_string(books.result.size()) +
          " number of book(s) matching this query found.");
    for (int i = 1; auto& book : books.result) {
      print(rule);
      print("");
      print("i = " + std::to_string(i++) + fieldsOf(book, {"createdAt", "title", "index", "category"}));
    }
    // The next page starts one above the last value, so that the last book isn't returned again.
    // If a page ends with a book at 1700000000, the next query asks for values from 1700000001.
    since = static_cast<std::int64_t>(numberAt(books.result.back(), field).value_or(0)) + 1;
  }
}

// ---- Uploads ----

DetachedTask sendFile(std::string objectId, std::string file, int version) {
  // Stores the file of a book and then points the book's record at it. Both paths of an upload end
  // here: send for a new book and renew for an existing one. The file name is relative to the
  // documents folder, and its last part becomes the name in the store.
  print("Trying to upload book filename = " + file);
  Reply stored = co_await uploadToBackend(getLastPart(file, '/'), documents / file);
  if (stored.failed()) co_return print("onBookFileUpload error - " + stored.error);
  const std::string url = stored.result, name = getLastPart(url, '/');
  print("Book File uploaded successfully - name = " + name + " url = " + name);
  // The record is changed after the upload has succeeded, because bookXml needs the address from
  // that reply. If the upload fails, the record keeps its earlier version, status and address. The
  // update also empties the comments of the earlier version.
  Reply updated = co_await updateObject(booksCreatedClassName, objectId,
                                        with("bookVersion", version, "status", "Uploaded", "comments", "",
                                             "bookXml", url, "updatedAt", unixTime()));
  print(updated.failed() ? "Updating bookVersion in booksCreatedClassName Class failed - " + updated.error
                         : "updataObject success " + textAt(updated.result, "objectId"));
}

// Continues an upload when the author already has a book with this title. It updates the
// descriptive fields first and the file afterwards, in two separate requests, so the new
// description can be in place even if the file upload then fails.
DetachedTask renew(Json book, BookUpload upload) {
  print("Following book exists from same author with same title. ");
  print("   " + fieldsOf(book, {"title", "bookVersion", "objectId"}));
  // A book under review is left as it is: this check comes before the first update, so neither its
  // description nor its file changes.
  if (textAt(book, "status") == "Reviewing")
    co_return print(
        "This book is currently in Reviewing status. Please wait for 24-72 hours for review to finish before "
        "uploading new version");
  const std::string objectId = textAt(book, "objectId"), old = textAt(book, "bookXml");
  Reply updated = co_await updateObject(booksCreatedClassName, objectId,
                                        with("description", upload.description, "category", upload.category,
                                             "language", upload.language, "updatedAt", unixTime()));
  if (updated.failed()) co_return print("Book meta data update failed");
  // The address of the earlier file is written to the log for a manual clean-up. Nothing is
  // deleted here.
  if (!old.empty())
    print(
        "Deleting the previous version of book is not there in new server - we need to do clean-up on "
        "backend" +
        old);
  // The new version is counted from the stored record, and upload.bookVersion plays no part. A
  // stored version 2 becomes 3, and a record without a version gets 1. The task isn't awaited, so
  // renew ends while the file is still being sent.
  sendFile(objectId, upload.bookFileName, static_cast<int>(numberAt(book, "bookVersion").value_or(0)) + 1);
}

// Decides between a new book and a new version. The pair of username and title acts as the key:
// one match is enough to hand over to renew, otherwise a record is created and sendFile fills in
// its file.
DetachedTask send(BookUpload upload) {
  Reply found =
      co_await query(booksCreatedClassName, with("username", upload.username, "title", upload.title), 1);
  if (found.failed()) co_return print("getObjects error. error = " + found.error);
  // The cast discards the task object that renew returns, since this coroutine has no value to
  // return. renew then runs by itself.
  if (!found.first().is_null()) co_return (void) renew(found.first(), upload);
  // The time is read once so that a new record has equal createdAt and updatedAt values.
  const std::int64_t now = unixTime();
  // The record is created without bookXml, because the file has no address yet. sendFile adds it
  // later, and needs the objectId from this reply to find the record.
  Reply created = co_await createObject(
      booksCreatedClassName, with("username", upload.username, "title", upload.title, "isFree", upload.isFree,
                                  "bookType", upload.bookType, "bookVersion", upload.bookVersion,
                                  "description", upload.description, "category", upload.category, "language",
                                  upload.language, "status", "Uploaded", "createdAt", now, "updatedAt", now));
  if (created.failed()) co_return print("onCreateBook failed - " + created.error);
  const std::string objectId = textAt(created.result, "objectId");
  print("Book object created successfully - bookObjectId = " + objectId);
  sendFile(objectId, upload.bookFileName, upload.bookVersion);
}

// Logs whether a book exists and, once it is out of review, its editor ratings.
DetachedTask printStatus(std::string username, std::string title) {
  Reply found = co_await query(booksCreatedClassName, with("username", username, "title", title), 1);
  if (found.failed()) co_return print("getBookStatus(): getOjects failed " + found.error);
  const Json book = found.first();
  if (book.is_null()) co_return print("getBookStatus(): Book not found - should not happen");
  print("The book exists from this author with this title. ");
  const std::string status = textAt(book, "status");
  if (status.empty()) co_return print("Book status unknown - should not happen....");
  // A book under review ends here even if it has ratings, and so does a book with no rating text.
  // The heading below is therefore not printed without a rating text.
  if (status == "Reviewing" || textAt(book, "editorRating").empty()) co_return;
  print("");
  print("Editor rating of this book is:");
  print("");
  for (auto& rating : ratingsOf(book)) print(rating);
}

// ---- Assets ----

DetachedTask printAssets(Json where, std::string name, std::string found, bool hidesEmpty) {
  // Serves both asset queries. `name` and `found` just word the log lines, and `hidesEmpty`
  // decides whether promo and icon addresses that are present but empty get a line.
  Reply assets = co_await query("Assets", where);
  if (assets.failed()) co_return print(name + " failed - " + assets.error);
  if (assets.first().is_null()) co_return print(name + " -  Zero assets matching this query found.");
  print(name + " - " + std::to_string(assets.result.size()) + " number of " + found +
        " matching this query found.");
  for (auto& asset : assets.result) {
    print(rule);
    print("");
    for (auto field : {"objectId", "username", "assetPath", "assetFUrl"}) print(fieldsOf(asset, {field}));
    for (std::string field : {"assetD1Url", "assetD2Url", "assetPromoUrl", "assetIconUrl"}) {
      // With hidesEmpty false, an assetPromoUrl of "" is logged as an empty field, while an
      // assetD1Url of "" is still left out. A key that is absent from the asset doesn't count as
      // empty and shortens the output in both modes.
      const bool showsEmpty = !hidesEmpty && !field.starts_with("assetD") && asset.contains(field);
      if (showsEmpty || !textAt(asset, field).empty()) print(fieldsOf(asset, {field.c_str()}));
    }
    for (auto field : {"isFree", "assetVersion", "downloadCount", "createdAt", "updatedAt"})
      print(fieldsOf(asset, {field}));
    print("");
  }
}

// ---- Statistics ----

DetachedTask printStatistics(std::string username) {
  // Joins two lists of one author: the created books, and the published books with their download
  // and rating numbers. The first query logs the books and collects short entries, and the second
  // fills the numbers into those entries before they are logged.
  Reply created = co_await query(booksCreatedClassName, with("username", username));
  const std::string name = "onGetBooksQuery";
  if (created.failed()) co_return print(name + " failed - " + created.error);
  const std::string count = std::to_string(created.result.size());
  print(name + " successful. Number of rows in the response = " + count);
  if (created.result.empty()) co_return print(name + " -  Zero books matching this query found.");
  print(name + " - " + count + " number of book(s) matching this query found.");

  Json entries = Json::array();
  for (auto& book : created.result) {
    std::string line = fieldsOf(book, {"username", "objectId", "title", "category", "language", "bookType",
                                       "bookVersion", "status", "isFree", "bookXml", "description"});
    for (auto field : {"comments", "bpobjectId"})
      if (!textAt(book, field).empty()) line += " " + fieldsOf(book, {field});
    for (auto& rating : ratingsOf(book)) line += " " + rating;
    print(line);
    // The numbers start at 0, so a book without a published counterpart is still logged with
    // complete fields.
    Json entry = with("downloadCount", 0, "ratingVal", 0, "numUsersRated", 0);
    for (auto field : {"objectId", "status", "title", "comments", "bpobjectId"})
      entry[field] = textAt(book, field);
    entries.push_back(entry);
  }

  Reply published = co_await query(booksPublishedClassName, with("username", username));
  const std::string store = "getObjects on booksPublishedClassName";
  if (published.failed()) co_return print(store + " failed - " + published.error);
  // An author without published books isn't an error: the entries are logged below with their
  // zeros. A failed query, in contrast, ends the method before them.
  if (published.result.empty())
    print(store + " -  Zero books matching this query found. Means no books published for this author yet");
  else
    print(store + " successful. Number of rows in the response = " + std::to_string(published.result.size()));
  // An entry takes its numbers from the published book whose objectId equals its bpobjectId. An
  // entry with bpobjectId "p7" and a published book "p7" with 12 downloads is logged with
  // downloadCount = 12. A number missing from the published book counts as 0.
  for (auto& entry : entries) {
    for (auto& book : published.result)
      if (textAt(book, "objectId") == textAt(entry, "bpobjectId"))
        for (auto field : {"downloadCount", "ratingVal", "numUsersRated"})
          entry[field] = numberAt(book, field).value_or(0);
    print(fieldsOf(entry, {"objectId", "status", "title", "comments", "bpobjectId", "downloadCount",
                           "ratingVal", "numUsersRated"}));
    print("");
  }
}

}  // namespace

// The value "All" means no filter, so its key is left out of the query instead of being sent as a
// category or language.
void AllInOneClient::queryBooks(const std::string& category, const std::string& language) {
  Json where = with("status", "Published");
  if (category != "All") where["category"] = category;
  if (language != "All") where["language"] = language;
  printBooks(where, category == "All" ? 0 : 999);
}

// The text of the date is turned into epoch seconds, because the paging adds 1 to a number.
void AllInOneClient::queryBooksSinceLast(const std::string& field, const std::string& since) {
  printBooksSince(field, isoToEpoch(since));
}

void AllInOneClient::createOrUpdateBookUploadFile(const BookUpload& upload) { send(upload); }

void AllInOneClient::getBookStatus(const std::string& username, const std::string& title) {
  printStatus(username, title);
}

// isFree stays a Json value, so the condition reaches the query with the type the caller chose.
void AllInOneClient::queryAssets(const Json& isFree) {
  printAssets(with("isFree", isFree), "onGetAssetQuery", "assets(s)", true);
}

// `field` names the time to compare, so one method serves both creation and update times. Empty
// promo and icon addresses are shown here, unlike in queryAssets.
void AllInOneClient::queryAssetsSinceLast(const std::string& field, const std::string& since) {
  const std::int64_t time = isoToEpoch(since);
  print("timestamp in seconds = \t" + std::to_string(time));
  printAssets(with(field.c_str(), with("$gte", time)), "onGetAssetsQuery", "book(s)", false);
}

void AllInOneClient::queryBooksStatsSinceLast(const std::string& username) { printStatistics(username); }

}  // namespace app
