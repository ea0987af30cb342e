// Some operations of `AllInOneClient`, an older version of the cloud client: messages, settings, the contest,
// the download of an author's books, and the store's lists.
#include <array>

#include "app/main.h"
#include "app/parse/parsehandler_quillon.h"
#include "app/parse/quillon/lines.h"

namespace app {
namespace {

// Logs a field of a record, for example "promoUrl = https://...". Returns false if the field is missing or
// empty.
bool printField(const Json& record, const char* name) {
  // The result lets a caller chain lines: printContest shows a web address after its image field
  // was found, and printGlobals decides on a download by it.
  if (textAt(record, name).empty()) return false;
  print(fieldsOf(record, {name}));
  return true;
}

// ---- Messages and settings ----

DetachedTask printMessage(std::string field, std::int64_t since, std::string username) {
  // The name of the time field is chosen by the caller and becomes a key of the request, next to
  // the username to search for.
  print("timestamp in seconds = " + std::to_string(since));
  Reply users = co_await run("getusers", with(field.c_str(), since, "usernametosearch", username));
  if (users.failed()) co_return print("onGetMsg2UserQuery failed - " + users.error);
  const Json user = users.first();
  if (user.is_null())
    co_return print("onGetMsg2UserQuery -  There is no user with this username = " + username);
  print(fieldsOf(user, {"username", "objectId"}));
  print(fieldsOf(user, {"msg2user"}));
}

DetachedTask printGlobals(std::string appname, std::string platform) {
  Reply globals = co_await query("Globals", with("appname", appname, "platform", platform), 1);
  if (globals.failed()) co_return print("onGetGlobalsQuery failed - " + globals.error);
  print("onGetGlobalsQuery successful. Number of rows in the response = " +
        std::to_string(globals.result.size()));
  const Json row = globals.first();
  if (row.is_null()) co_return print("onGetGlobalsQuery -  Zero rows matching this query found.");
  // appdata holds JSON as text. Text that can't be parsed becomes null, and the is_object test
  // below then skips the poll frequencies without ending the method.
  const Json values = parseJson(textAt(row, "appdata")).value_or(Json());
  if (values.is_object() && appname == "com.tallowin.MintToddlerBook")
    for (std::string name : {"usermsgPollFreq", "bookmsgPollFreq"})
      print(name + " (hours) = " + textAt(values, name));
  print(rule);
  print("");
  print(fieldsOf(row, {"objectId"}));
  printField(row, "clickUrl");
  // Logs the address of the promotion and remembers whether there is one. Without it the method
  // ends before the download.
  const bool hasPromotion = printField(row, "promoUrl");
  print("");
  if (!hasPromotion) co_return;
  // The picture below is read from this cache file, so the download has to finish first. The fixed
  // name means that a new promotion replaces the earlier one.
  HttpResponse loaded = co_await httpDownload(textAt(row, "promoUrl"), caches / "glbpromoimg.png");
  // A request can fail without an error text, when the server answers with an error status. The
  // status is logged then, for example 404.
  if (!loaded.ok())
    co_return print("onImageDownload error - " +
                    (loaded.error.empty() ? std::to_string(loaded.status) : loaded.error));
  print("Image downloaded successfully");
  picture(caches / "glbpromoimg.png").at(centreX, centreY);
}

// ---- The contest ----

void printContest(const Json& contest) {
  // Logs one contest. The end date decides which pair of fields is shown: the result image and
  // page once it is over, the contest image and book while it is running.
  print(rule);
  print("");
  // Without an end date the state of the contest can't be told, so the rest is skipped.
  if (!printField(contest, "endDate")) return;
  const bool isOver = hasDateTimePassed(textAt(contest, "endDate"));
  print(isOver ? "Competition has ended" : "Competition is still active....");
  // The second field is logged if the first one has a value, so a page or book address without its
  // image isn't shown.
  if (printField(contest, isOver ? "resultimgUrl" : "compimgUrl"))
    printField(contest, isOver ? "resultwebUrl" : "compbookUrl");
  // Winners are listed for a contest that has ended. Their data is JSON text within the record,
  // like the appdata of the settings.
  if (!isOver) return;
  const Json results = parseJson(textAt(contest, "resultdata")).value_or(Json());
  for (auto& winner : valueAt(results, "Winners"))
    print(fieldsOf(winner, {"category", "prize", "bpObjectId"}));
}

DetachedTask printContests() {
  const std::string name = "onGetCompetitionQuery";
  Reply found =
      co_await query(booksCompetition, with("isActive", true, "appname", "com.tallowin.MintCreatorBook"));
  if (found.failed()) co_return print(name + " failed - " + found.error);
  const std::string count = std::to_string(found.result.size());
  print(name + " successful. Number of rows in the response = " + count);
  if (found.result.empty()) co_return print(name + " -  Zero books matching this query found.");
  print(name + " - " + count + " number of competition entry matching this query found.");
  for (auto& contest : found.result) printContest(contest);
}

// ---- Lists ----

DetachedTask printList(Json wanted, std::string none, const char* last) {
  // Runs a list request and logs a numbered line for each row. `last` names one more column, or is
  // null for none. It is a plain pointer kept across the co_await, so callers must pass a string
  // literal or other text that outlives the request.
  Reply list = co_await run("getobjects", wanted);
  if (list.failed()) co_return print(notConnected + list.error);
  if (list.first().is_null()) co_return print(none);
  // The s suffix makes the first piece a std::string. Without it the line would try to add two
  // pointers.
  for (int i = 1; auto& row : list.result)
    print("i = " + std::to_string(i++) + " " + fieldsOf(row, {"index", "title"}) +
          " category  = " + textAt(row, "category") + (last ? " "s + last + "  = " + textAt(row, last) : ""));
}
const std::string noBook = "No record matching this query found",
                  noVideo = "No video record matching this query found";

// Removes a filter that has no text, so that the request doesn't carry an empty category or isFree
// as a condition.
void dropEmpty(Json& record, const char* name) {
  if (textAt(record, name).empty()) record.erase(name);
}

DetachedTask printCount(std::string objectClass) {
  Reply count = co_await run("getobjectcount", with("class", objectClass, "queryType", 1));
  // The count is wrapped in a small record because textAt reads a named field and turns its value
  // into text.
  print(count.failed() ? notConnected + count.error
                       : "Total number of records = " + textAt(with("count", count.result), "count"));
}

}  // namespace

void AllInOneClient::getMsg2UserSinceLast(const std::string& field, const std::string& since,
                                          const std::string& username) {
  printMessage(field, isoToEpoch(since), username);
}

void AllInOneClient::putMsgFromUser(const std::string& objectId, const std::string& text) {
  // Both checks come before the request, so an incomplete message isn't sent. Returning the call
  // of print is allowed because both return void.
  if (objectId.empty()) return print("putMsgFromUser: Error - objectId should not be null");
  if (text.empty()) return print("putMsgFromUser: Error - msg should not be null");
  logOutcome(run("updateuser", with("objectId", objectId, "msgfromuser", text)), "msgfromuser updated",
             "msgfromuser update failed - error = ");
}

void AllInOneClient::queryGlobals(const std::string& appname, const std::string& platform) {
  printGlobals(appname, platform);
}

void AllInOneClient::queryActiveCompetition() { printContests(); }

// ---- An author's published books ----

void AllInOneClient::queryandDownloadPublishedBooks(const std::string& username) {
  // The flag is set just while a request is in flight. It keeps a second call from replacing the
  // username and the list that the waiting coroutine will use when it resumes.
  if (bookDownload_.isRunning) return;  // only one download runs at a time
  bookDownload_.username = username;
  listBooks();
}

// Lists the books of one class and passes them to fetchBooks, which calls this method again when
// its list is done. The two take turns through the shared bookDownload_: BooksCreated first, then
// ComicsCreated, then "Done....".
DetachedTask AllInOneClient::listBooks() {
  constexpr std::array classes{"BooksCreated", "ComicsCreated"};
  if (bookDownload_.classes == classes.size()) co_return print("Done....");
  // The list and the position belong to one class and are cleared together. A position left from
  // the class before would skip the first books of the new list.
  bookDownload_.books.clear();
  bookDownload_.next = 0;
  bookDownload_.isRunning = true;
  const std::string name = "onGetPublishedBooksQuery";
  // The counter moves on as the class is read, before the reply arrives, so the next call of
  // listBooks takes the following class.
  Reply found = co_await query(classes[bookDownload_.classes++],
                               with("status", "Published", "username", bookDownload_.username));
  bookDownload_.isRunning = false;
  if (found.failed()) co_return print(name + " failed - " + found.error);
  const std::string count = std::to_string(found.result.size());
  print(name + " successful. Number of rows in the response = " + count);
  if (found.result.empty()) co_return print(name + " -  Zero books matching this query found.");
  print(name + " - " + count + " number of books matching this query found.");
  for (auto& book : found.result) {
    print(rule);
    print(fieldsOf(book, {"title", "bookXml"}));
    print("");
    bookDownload_.books.push_back(textAt(book, "bookXml"));
  }
  fetchBooks();
}

// Downloads the listed files one after another into the cache folder. The position is kept in
// bookDownload_ and advances after a download or a skipped entry. A network error ends the chain,
// and the next class isn't listed.
DetachedTask AllInOneClient::fetchBooks() {
  for (; bookDownload_.next < bookDownload_.books.size(); ++bookDownload_.next) {
    const std::string url = bookDownload_.books[bookDownload_.next], name = getLastPart(url, '/'),
                      number = std::to_string(bookDownload_.next + 1);
    // The name comes from a stored address and becomes part of a local path, so it must be a plain
    // path part. Entries that aren't zip files, including books with no address, are skipped here.
    if (!name.ends_with(".zip") || !isPathPart(name)) continue;
    print("");
    print("downloadFileNext - The download location bookIdx = " + number + " looks like: " + name);
    bookDownload_.isRunning = true;
    HttpResponse answer = co_await httpDownload(url, caches / name);
    bookDownload_.isRunning = false;
    if (!answer.error.empty()) co_return print("onFileDownload - Network error!");
    print("onFileDownload - File for bookIdx = " + number + " downloaded successfully");
  }
  // Reached when the whole list has been handled, even if all its entries were skipped.
  listBooks();
}

// ---- The store's lists ----

void AllInOneClient::queryAllBooksFromIndex(Json wanted) {
  // Keeps the known keys and drops the rest, so a caller can't send other conditions along. The
  // class and the query type are added after this step, since it would remove them.
  wanted = only(wanted, {"startIdx", "limitCount", "language", "isFeatured", "category"});
  dropEmpty(wanted, "category");
  wanted.update(with("class", "BooksPublished", "queryType", 1));
  printList(wanted, noBook, nullptr);
}

// Picks one of four searches from the keys of the request. The order of the table is the priority:
// a request with both title and fullname is searched by title, as type 4.
void AllInOneClient::queryAllBooksLesserDownloadCount(Json wanted) {
  const struct {
    const char *field, *line;
    int queryType;
  } searches[] = {{"username", "Searching for books created by user", 3},
                  {"title", "Searching for books containing titleofbook", 4},
                  {"fullname", "Searching for books containing fullnameofuser", 5},
                  {"", "Searching books - generic search", 2}};
  // The last entry has an empty field and matches any request, so find_if finds an entry and its
  // result can be dereferenced. It must stay last, or the entries after it would not be reached.
  const auto& search = *std::ranges::find_if(
      searches, [&](auto& search) { return !*search.field || wanted.contains(search.field); });
  print(search.line);
  const bool isNew = isTrue(wanted, "newbooks");
  Json request = only(wanted, {"downloadCount", "limitCount", search.field});
  // The search by user, type 3, is sent without language, category and the other filters. The
  // other three searches pass them on.
  if (search.queryType != 3) {
    request.update(only(wanted, {"language", "isFeatured", "category", "isFree"}));
    dropEmpty(request, "isFree");
  }
  request.update(with("class", "BooksPublished", "queryType", search.queryType, "newbooks", isNew));
  // The extra column shows what the list is about: the creation time for new books, otherwise the
  // number of downloads.
  printList(request, noBook, isNew ? "createdAt" : "downloadCount");
}

void AllInOneClient::queryAllVideosFromIndex(Json wanted) {
  // The class comes from the caller here, whereas the book lists set it themselves.
  wanted = only(wanted, {"class", "startIdx", "limitCount", "language", "category"});
  dropEmpty(wanted, "category");
  wanted["queryType"] = 1;
  printList(wanted, noVideo, nullptr);
}

void AllInOneClient::queryAllVideosLesserDownloadCount(Json wanted) {
  print("Searching videos - generic search");
  wanted = only(wanted, {"class", "downloadCount", "limitCount", "language", "category"});
  // newbooks is fixed to true, and the extra column is createdAt to match. The caller's
  // downloadCount is still passed on.
  wanted.update(with("queryType", 2, "newbooks", true));
  printList(wanted, noVideo, "createdAt");
}

void AllInOneClient::queryandCountNumberofRecords(int kind) {
  // Rejects an unknown kind first, so the choice below can treat whatever isn't 1 as 2.
  if (kind != 1 && kind != 2) return print("queryandCountNumberofRecords: Error - Unknown query type");
  printCount(kind == 1 ? "BooksPublished" : booksPublishedClassName);
}

}  // namespace app
