// Publishes approved books: uploads their files to the store's web server, and creates their records in the
// store. Can also download a user's published books, as projects, but no screen requests this.
#include <array>

#include "app/course/grading.h"
#include "app/creator/files.h"
#include "app/ftp.h"
#include "app/parse/copies.h"
#include "app/parse/parts.h"

namespace app {
namespace {

using Operation = ReviewOperation;
using Result = ReviewResult;
using Progress = ReviewProgress;

const std::string publisherAccount = "tallowin";

const std::string alreadyPublished =
    "Dear Author, /nYour book is already published to Jubra N Grow Store. Hence ignoring this update of the "
    "book. Thank you very much for sharing the same./nRegards,/nJubra N Grow Team";

// ---- The store's web server ----

std::string packageOf(const std::string& author, const std::string& folder) {
  return "/VYP/" + author + "/" + folder + "-bk.zip";
}
std::string iconOf(const std::string& folder) {
  return "/VYP/" + publisherAccount + "/icons/kmt/" + folder + "-ic.jpg";
}

// File names may contain characters that have a meaning in a URL.
std::string addressOf(const std::string& path) {
  std::string address = setting("webAddress");
  for (char c : path)
    address += "%?#"s.find(c) == std::string::npos ? std::string(1, c) : percentEncoded({&c, 1});
  return address;
}

std::string storeAddress(const Json& book) {
  return addressOf(packageOf(textAt(book, "username"), ReviewedBook(book).folder));
}

// Returns the record that a book gets in the store. The editor may have changed its title and description.
Json entryInStore(const Json& request, const Json& book) {
  const std::string author = textAt(book, "username"), folder = ReviewedBook(book).folder;
  return {{"username", author},
          {"submission", textAt(request, "objectId")},
          {"title", textAt(request, "newtitle")},
          {"description", textAt(request, "newdescription")},
          {"language", textAt(request, "language")},
          {"category", textAt(request, "category")},
          {"isFree", isTrue(request, "isFree")},
          {"isFeatured", isTrue(request, "isFeatured") || author == publisherAccount},
          // The reader plays narration and effects for this type of book. It doesn't for "Comic Book" and the
          // other types that a child's project can have.
          {"bookType", "Toddler"},
          {"bookVersion", book.value("bookVersion", Json(""))},
          {"bookUrl", storeAddress(book)},
          {"bookIcon", addressOf(iconOf(folder))},
          {"status", "Published"},
          {"minReaderVersion", 1},
          {"updatedAt", unixTime()}};
}

// The additional fields of a new record. An update must not reset them: readers change the counters.
Json initialCounters(std::int64_t index) {
  return with("index", index, "downloadCount", 0, "numUsersRated", 0, "ratingVal", 0, "createdAt",
              unixTime());
}

// Uploads the book's package and icon, and returns the result.
Result uploadFiles(const ReviewListener& listener, const Path& from, const std::string& author,
                   const std::string& folder) {
  const FtpConnection server({.host = setting("ftpHost"),
                              .port = static_cast<int>(parseNumber(setting("ftpPort")).value_or(21)),
                              .user = setting("ftpUser"),
                              .password = setting("ftpPassword"),
                              .account = backend::sessionToken()});
  auto note = [&](Progress::Step step, const std::string& path, const std::string& error = "") {
    listener.note({Operation::approval, step, error, path});
  };
  const std::string home = "/VYP/" + author, package = folder + "-bk.zip", icon = folder + "-ic.jpg";
  note(Progress::makingFolder, home);
  note(Progress::madeFolder, home, server.mkdir(home).value_or(""));  // refused if the folder exists
  note(Progress::sendingPackage, package);
  if (auto error = server.upload(from / package, packageOf(author, folder)))
    return {Operation::approval, Result::packageNotSent, *error};
  note(Progress::sentPackage, packageOf(author, folder));
  note(Progress::sendingIcon, icon);
  if (auto error = server.upload(from / icon, iconOf(folder)))
    return {Operation::approval, Result::iconNotSent, *error};
  note(Progress::sentIcon, iconOf(folder));
  return {Operation::approval, Result::done};
}

}  // namespace

std::string congratulation(bool isFeatured) {
  return "Dear Author, /nCongratulations! You have created "s + (isFeatured ? "an AWESOME" : "a GREAT") +
         " book. Your book is now approved and published to Jubra N Grow Store" +
         (isFeatured ? " AS A FEATURED BOOK" : "") +
         " after minor modifications. Now readers across the world will read your book. Thank you very much "
         "for sharing the same./nRegards,/nJubra N Grow Team";
}

ReplyTask findInStore(const std::string& storeClass, const Json& submitted) {
  return query(storeClass, with("bookUrl", storeAddress(submitted)), 1);
}

bool isInStore(const Json& storeRecord) {
  return !storeRecord.is_null() && textAt(storeRecord, "status") != "UnPublished";
}

void CloudClient::ReviewModeApproveBookByEditor(const Json& session, Json request) {
  if (!hasReviewRole(session, "Editor"))
    return implementation_->generation.reviewListener.end({Operation::approval, Result::notEditor});
  implementation_->approve(request);
}

Task<Result> CloudClient::Implementation::putIntoStore(Json request, Json book) {
  const std::string storeClass = textAt(request, "bookspublishedclass"), author = textAt(book, "username"),
                    folder = ReviewedBook(book).folder;
  const ReviewListener listener = generation.reviewListener;
  auto failed = [](Result::Code code, const std::string& error) {
    return Result{Operation::approval, code, error};
  };
  auto note = [listener](Progress::Step step, const Json& with = {}) {
    listener.note({Operation::approval, step, "", with});
  };
  note(Progress::placing);
  Reply count = co_await run("getobjectcount", with("class", "BooksPublished", "queryType", 1));
  if (count.failed() || !count.result.is_number()) co_return failed(Result::noCount, count.error);
  note(Progress::counted, count.result);
  Reply users = co_await run("getusers", with("username", author));
  if (users.first().is_null()) co_return failed(Result::noAuthor, users.error);
  Json entry = entryInStore(request, book);
  entry["fullname"] = textAt(users.first(), "fullname");

  // Files are uploaded before the record is created: readers never find a book without its files, and a
  // failed upload can be retried.
  const Path from = generation.packsReviewedBooks ? documents / "" : documents / ("Review/" + folder);
  if (Result sent = uploadFiles(listener, from, author, folder); sent.code != Result::done)
    co_return failed(sent.code, sent.error);

  // An earlier approval may have created the record before it failed, or before the reply was lost.
  Reply existing = co_await findInStore(storeClass, book);
  if (existing.failed()) co_return failed(Result::notPlaced, existing.error);
  std::string storeId = textAt(existing.first(), "objectId");
  if (storeId.empty()) entry.update(initialCounters(count.result.get<std::int64_t>() + 1));
  ReplyTask placed =
      storeId.empty() ? createObject(storeClass, entry) : updateObject(storeClass, storeId, entry);
  Reply stored = co_await placed;
  if (stored.failed()) co_return failed(Result::notPlaced, stored.error);
  storeId = textAt(stored.result, "objectId");
  note(Progress::placed, storeId);

  // Withdraws older versions of the book that are still in the store. One may be left if the author submitted
  // this version during the approval of the older one, and the withdrawal of the older one failed.
  const Json ofThisBook = only(entry, {"username", "submission", "status"});
  Reply versions = co_await query(storeClass, ofThisBook);
  if (versions.failed()) co_return failed(Result::notPlaced, versions.error);
  const auto numberOf = [](const Json& version) { return numberAt(version, "bookVersion").value_or(0); };
  for (auto& version : versions.result) {
    const bool isNewer = numberOf(version) > numberOf(entry);  // approved while this approval was running
    if (isNewer || textAt(version, "objectId") == storeId) continue;
    Reply withdrawn =
        co_await updateObject(storeClass, textAt(version, "objectId"), with("status", "UnPublished"));
    if (withdrawn.failed()) co_return failed(Result::notPlaced, withdrawn.error);
  }
  co_return Result{Operation::approval, Result::done, "", storeId};
}

// Call this if an approval has failed because somebody else has changed the book's record. Withdraws the
// version that this approval has put into the store. If the other person has approved the same version, it
// stays in the store.
static ReplyTask withdrawFromStore(std::string storeClass, std::string storeId, std::string booksClass,
                                   std::string objectId) {
  const Reply book = co_await getObject(booksClass, objectId);
  const bool isPublished =
      only(book.result, {"status", "bpobjectId"}) == with("status", "Published", "bpobjectId", storeId);
  if (book.failed() || isPublished) co_return book;
  co_return co_await updateObject(storeClass, storeId, with("status", "UnPublished"));
}

DetachedTask CloudClient::Implementation::approve(Json request) {
  const std::string booksClass = textAt(request, "bookscreatorsclass"),
                    storeClass = textAt(request, "bookspublishedclass"),
                    objectId = textAt(request, "objectId");
  const ReviewListener listener = generation.reviewListener;
  auto fail = [listener](Result::Code code, const std::string& error = "") {
    listener.end({Operation::approval, code, error});
  };
  auto note = [listener](Progress::Step step, const Json& with = {}) {
    listener.note({Operation::approval, step, "", with});
  };
  Reply submitted = co_await getObject(booksClass, objectId);
  if (submitted.failed()) co_return fail(Result::noBook, submitted.error);
  const Json& book = submitted.result;
  std::string storeId = textAt(book, "bpobjectId");  // its record in the store
  const auto last = unconfirmedApprovals.find(objectId);
  // Whether the last approval was successful, and only its reply was lost. The title, the pages or the letter
  // may have changed since, so everything is sent again.
  const bool isRetry =
      last != unconfirmedApprovals.end() && textAt(book, "status") == "Published" && storeId == last->second;
  if (!isRetry && (textAt(book, "status") != "Reviewing" || !isWithEditor(book)))
    co_return listener.end({Operation::approval, Result::wrongState, "", book});
  if (ReviewedBook(book).folder.empty() || !isPathPart(textAt(book, "username")))
    co_return fail(Result::invalidInput);
  const Result check = co_await checkNewestVersion(Operation::approval, book);
  if (check.code != Result::done) co_return listener.end(check);

  bool isAlreadyInStore = false;  // readers have the book, perhaps as an older version
  if (!storeId.empty()) {
    Reply found = co_await query(storeClass, with("objectId", storeId), 1);
    if (found.failed()) co_return fail(Result::noStoreRecord, found.error);
    const Json inStore = found.first();  // null if an administrator has deleted it
    note(Progress::inStore, inStore);
    const bool isSame = textAt(inStore, "bookVersion") == textAt(book, "bookVersion");
    isAlreadyInStore = isInStore(inStore) && !(isSame && isRetry);
    if (isAlreadyInStore && isSame) co_return fail(Result::sameVersion);
    if (isAlreadyInStore) note(Progress::otherVersion);
  }
  std::string letter = isAlreadyInStore ? alreadyPublished : textAt(request, "reviewercomments");
  if (letter.empty()) letter = congratulation(isTrue(request, "isFeatured"));
  if (!isAlreadyInStore) {
    const Result placed = co_await putIntoStore(request, book);
    if (placed.code != Result::done) co_return listener.end(placed);
    storeId = placed.with.get<std::string>();
  }

  unconfirmedApprovals[objectId] = storeId;
  Reply updated = co_await updateObject(
      booksClass, objectId,
      with("status", "Published", "reviewstatus", "Done", "bpobjectId", storeId, "comments", letter,
           "bookXml", textAt(book, "bookXml"), "updatedAt", unixTime()));
  if (updated.conflict()) {
    if (!isAlreadyInStore) co_await withdrawFromStore(storeClass, storeId, booksClass, objectId);
    co_return fail(Result::conflict);
  }
  if (updated.failed()) co_return fail(Result::notUpdated, updated.error);
  unconfirmedApprovals.erase(objectId);
  ReviewCopy(book).markFinished();
  note(Progress::published);
  generation.reviewListener.end({Operation::approval, Result::done, "", objectId});
}

// ---- Downloading a user's published books ----

// Returns the book file for the project of a downloaded book. It only contains the cover, since the project
// has its pages in two other files.
static std::string coverOf(const xmlNode& book) {
  creator::Project downloaded{.book = creator::detailsOf(book), .plot = coverTexts(book)["plot"]};
  downloaded.book.isBookPublished = true;
  creator::normalizeDetails(downloaded.book);
  auto header = creator::headerOf(downloaded.book);
  header.appname = "";
  return creator::serializeProject(downloaded, header).writeString;
}

void CloudClient::queryandDownloadPublishedBooks(const std::string& username) {
  implementation_->downloadPublishedBooks(username);
}

// If a download gets no answer, the next call starts with the same book.
DetachedTask CloudClient::Implementation::downloadPublishedBooks(std::string username) {
  constexpr std::array classes{"BooksCreated", "ComicsCreated"};
  if (bookDownload.isRunning) co_return;
  ScopedFlag running(bookDownload.isRunning);
  if (std::exchange(bookDownload.username, username) != username) bookDownload.books.clear();
  for (;; bookDownload.books.pop_front()) {
    if (bookDownload.books.empty()) {
      if (bookDownload.classes == static_cast<int>(classes.size())) co_return;
      Reply found =
          co_await query(classes[bookDownload.classes++], with("status", "Published", "username", username));
      if (found.first().is_null()) co_return;
      for (auto& book : found.result) bookDownload.books.push_back(textAt(book, "bookXml"));
    }
    const std::string url = bookDownload.books.front(),
                      name = getLastPart(ReviewedBook(with("bookXml", url)).folder, '-');
    if (url.find(".zip") == url.npos || !isPathPart(name)) continue;
    TemporaryFolder scratch;
    HttpResponse response = co_await httpDownload(url, scratch / "book.zip");
    if (!response.error.empty()) co_return;
    if (!response.ok()) continue;
    const UnzipError error = co_await unpackArchive(scratch / "book.zip", scratch / "book", projectLimits);
    if (error) continue;

    // An existing project is kept: the child may have changed it.
    const Path projects = documents / ("Project/" + username), file = scratch / "book" / (name + ".xml");
    if (folderExists(projects / name)) continue;
    if (fileExists(file)) {
      auto cover = parseXml(readFile(file).value_or("")).value_or(xmlNode());
      if (!writeFile(file, coverOf(cover))) co_return;
    }
    if (!installProject(scratch / "book", {name}, scratch / "project", name) || !makeFolder(projects) ||
        !renamePath(scratch / "project", projects / name))
      co_return;
  }
}

}  // namespace app
