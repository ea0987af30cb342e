// The end of a review: an approved book gets its place in the store, and its files go to the store's web
// server. The way back, too: what a user has published can be pulled into projects again.
#include <array>

#include "app/course/grading.h"
#include "app/creator/files.h"
#include "app/ftp.h"
#include "app/parse/copies.h"
#include "app/parse/parts.h"

namespace app {
namespace {

using News = ReviewNews;
const std::string makersAccount = "tallowin";

const std::string alreadyPublished =
    "Dear Author, /nYour book is already published to Jubra N Grow Store. Hence ignoring this update of the "
    "book. Thank you very much for sharing the same./nRegards,/nJubra N Grow Team";

// ---- The store's web server ----

std::string packageOf(const std::string& author, const std::string& folder) {
  return "/VYP/" + author + "/" + folder + "-bk.zip";
}
std::string iconOf(const std::string& folder) {
  return "/VYP/" + makersAccount + "/icons/kmt/" + folder + "-ic.jpg";
}

// Names may hold what has a meaning in an address.
std::string addressOf(const std::string& path) {
  std::string address = setting("webAddress");
  for (char c : path)
    address += "%?#"s.find(c) == std::string::npos ? std::string(1, c) : percentEncoded({&c, 1});
  return address;
}

std::string storeAddress(const Json& book) {
  return addressOf(packageOf(textAt(book, "username"), ReviewedBook(book).folder));
}

// What readers find in the store. The editor may have changed the book's title and description.
Json entryInStore(const Json& request, const Json& book) {
  const std::string author = textAt(book, "username"), folder = ReviewedBook(book).folder;
  return {{"username", author},
          {"submission", textAt(request, "objectId")},
          {"title", textAt(request, "newtitle")},
          {"description", textAt(request, "newdescription")},
          {"language", textAt(request, "language")},
          {"category", textAt(request, "category")},
          {"isFree", isTrue(request, "isFree")},
          {"isFeatured", isTrue(request, "isFeatured") || author == makersAccount},
          {"bookType", "Toddler"},  // the reader plays it frame by frame; in others nothing would move
          {"bookVersion", book.value("bookVersion", Json(""))},
          {"bookUrl", storeAddress(book)},
          {"bookIcon", addressOf(iconOf(folder))},
          {"status", "Published"},
          {"minReaderVersion", 1},
          {"updatedAt", clockTime()}};
}

// What only readers change from then on.
Json firstFigures(std::int64_t index) {
  return with("index", index, "downloadCount", 0, "numUsersRated", 0, "ratingVal", 0, "createdAt",
              clockTime());
}

// Puts the book's package and icon there, and gives what to tell.
News uploadFiles(const ReviewTeller& tell, const Path& from, const std::string& author,
                 const std::string& folder) {
  const FtpConnection server({.host = setting("ftpHost"),
                              .port = static_cast<int>(textNumber(setting("ftpPort")).value_or(21)),
                              .user = setting("ftpUser"),
                              .password = setting("ftpPassword"),
                              .account = backend::sessionToken()});
  auto note = [&](News::Step step, const std::string& path, const std::string& error = "") {
    tell.note({News::approval, step, error, path});
  };
  const std::string home = "/VYP/" + author, package = folder + "-bk.zip", icon = folder + "-ic.jpg";
  note(News::makingFolder, home);
  note(News::madeFolder, home, server.mkdir(home).value_or(""));  // refused when it is there already
  note(News::sendingPackage, package);
  if (auto error = server.upload(from / package, packageOf(author, folder)))
    return {News::approval, News::package, *error};
  note(News::sentPackage, packageOf(author, folder));
  note(News::sendingIcon, icon);
  if (auto error = server.upload(from / icon, iconOf(folder))) return {News::approval, News::icon, *error};
  note(News::sentIcon, iconOf(folder));
  return {News::approval, News::done};
}

}  // namespace

std::string congratulation(bool isFeatured) {
  return "Dear Author, /nCongratulations! You have created "s + (isFeatured ? "an AWESOME" : "a GREAT") +
         " book. Your book is now approved and published to Jubra N Grow Store" +
         (isFeatured ? " AS A FEATURED BOOK" : "") +
         " after minor modifications. Now readers across the world will read your book. Thank you very much "
         "for sharing the same./nRegards,/nJubra N Grow Team";
}

AwaitedReply placeInStore(const std::string& storeClass, const Json& submitted) {
  return query(storeClass, with("bookUrl", storeAddress(submitted)), 1);
}

bool isInStore(const Json& published) {
  return !published.is_null() && textAt(published, "status") != "UnPublished";
}

void CloudClient::ReviewModeApproveBookByEditor(const Json& session, Json request) {
  if (!hasReviewRole(session, "Editor"))
    return inside_->generation.tellReview({News::approval, News::notEditor});
  inside_->approve(request);
}

Awaited<News> CloudClient::Inside::putIntoStore(Json request, Json book) {
  const std::string storeClass = textAt(request, "bookspublishedclass"), author = textAt(book, "username"),
                    folder = ReviewedBook(book).folder;
  const ReviewTeller tell = generation.tellReview;
  auto failed = [](News::Step step, const std::string& error) { return News{News::approval, step, error}; };
  auto note = [tell](News::Step step, const Json& with = {}) { tell.note({News::approval, step, "", with}); };
  note(News::placing);
  Reply count = co_await run("getobjectcount", with("class", "BooksPublished", "queryType", 1));
  if (count.failed() || !count.result.is_number()) co_return failed(News::count, count.error);
  note(News::counted, count.result);
  Reply users = co_await run("getusers", with("username", author));
  if (users.first().is_null()) co_return failed(News::author, users.error);
  Json place = entryInStore(request, book);
  place["fullname"] = textAt(users.first(), "fullname");

  // The files first: readers find no book that can't be downloaded, and a failed upload can be repeated.
  const Path from = generation.packsReviewedBooks ? documents / "" : documents / ("Review/" + folder);
  if (News sent = uploadFiles(tell, from, author, folder); sent.step != News::done)
    co_return failed(sent.step, sent.error);

  // An approval that failed further on has left the book in the store, perhaps without hearing of it.
  Reply left = co_await placeInStore(storeClass, book);
  if (left.failed()) co_return failed(News::create, left.error);
  std::string published = textAt(left.first(), "objectId");
  if (published.empty()) place.update(firstFigures(count.result.get<std::int64_t>() + 1));
  AwaitedReply placed =
      published.empty() ? createObject(storeClass, place) : updateObject(storeClass, published, place);
  Reply stored = co_await placed;
  if (stored.failed()) co_return failed(News::create, stored.error);
  published = textAt(stored.result, "objectId");
  note(News::placed, published);

  // An older version stands there, too, when its author had sent this one and it couldn't be taken out again.
  const Json ofThisBook = only(place, {"username", "submission", "status"});
  Reply versions = co_await query(storeClass, ofThisBook);
  if (versions.failed()) co_return failed(News::create, versions.error);
  const auto numberOf = [](const Json& version) { return numberAt(version, "bookVersion").value_or(0); };
  for (auto& version : versions.result) {
    const bool isNewer = numberOf(version) > numberOf(place);  // and this one has taken its time
    if (isNewer || textAt(version, "objectId") == published) continue;
    Reply gone =
        co_await updateObject(storeClass, textAt(version, "objectId"), with("status", "UnPublished"));
    if (gone.failed()) co_return failed(News::create, gone.error);
  }
  co_return News{News::approval, News::done, "", published};
}

// Somebody else has gone on with the book while this version of it went into the store. Unless they have
// published the same, it doesn't belong there any more.
static AwaitedReply takenOutAgain(std::string storeClass, std::string published, std::string booksClass,
                                  std::string objectId) {
  const Reply book = co_await getObject(booksClass, objectId);
  const bool isPublished =
      only(book.result, {"status", "bpobjectId"}) == with("status", "Published", "bpobjectId", published);
  if (book.failed() || isPublished) co_return book;
  co_return co_await updateObject(storeClass, published, with("status", "UnPublished"));
}

Chain CloudClient::Inside::approve(Json request) {
  const std::string booksClass = textAt(request, "bookscreatorsclass"),
                    storeClass = textAt(request, "bookspublishedclass"),
                    objectId = textAt(request, "objectId");
  const ReviewTeller tell = generation.tellReview;
  auto fail = [tell](News::Step step, const std::string& error = "") { tell({News::approval, step, error}); };
  auto note = [tell](News::Step step, const Json& with = {}) { tell.note({News::approval, step, "", with}); };
  Reply submitted = co_await getObject(booksClass, objectId);
  if (submitted.failed()) co_return fail(News::book, submitted.error);
  const Json& book = submitted.result;
  std::string published = textAt(book, "bpobjectId");  // its record in the store
  const auto last = publishedBooks.find(objectId);
  // Only the reply got lost. The title, the pages or the letter may be others by now, so all goes out again.
  const bool isRepeated =
      last != publishedBooks.end() && textAt(book, "status") == "Published" && published == last->second;
  if (!isRepeated && (textAt(book, "status") != "Reviewing" || !isWithEditor(book)))
    co_return tell({News::approval, News::state, "", book});
  if (ReviewedBook(book).folder.empty() || !isPathPart(textAt(book, "username"))) co_return fail(News::input);
  const News here = co_await newestHere(News::approval, book);
  if (here.step != News::done) co_return tell(here);

  bool isKnown = false;  // to its readers, as an older version
  if (!published.empty()) {
    Reply inStore = co_await getObject(storeClass, published);
    if (inStore.failed()) co_return fail(News::storeBook, inStore.error);
    note(News::inStore, inStore.result);
    const bool isSame = textAt(inStore.result, "bookVersion") == textAt(book, "bookVersion");
    isKnown = isInStore(inStore.result) && !(isSame && isRepeated);
    if (isKnown && isSame) co_return fail(News::sameVersion);
    if (isKnown) note(News::otherVersion);
  }
  std::string letter = isKnown ? alreadyPublished : textAt(request, "reviewercomments");
  if (letter.empty()) letter = congratulation(isTrue(request, "isFeatured"));
  if (!isKnown) {
    const News news = co_await putIntoStore(request, book);
    if (news.step != News::done) co_return tell(news);
    published = news.with.get<std::string>();
  }

  publishedBooks[objectId] = published;
  Reply updated = co_await updateObject(
      booksClass, objectId,
      with("status", "Published", "reviewstatus", "Done", "bpobjectId", published, "comments", letter,
           "bookXml", textAt(book, "bookXml"), "updatedAt", clockTime()));
  if (updated.overtaken()) {
    if (!isKnown) co_await takenOutAgain(storeClass, published, booksClass, objectId);
    co_return fail(News::overtaken);
  }
  if (updated.failed()) co_return fail(News::update, updated.error);
  publishedBooks.erase(objectId);
  ReviewCopy(book).isJudged();
  note(News::published);
  generation.tellReview({News::approval, News::done, "", objectId});
}

// ---- The pull of published books ----

// The book file of a pulled project holds its cover alone; the pages are in the project's own files.
static std::string coverOf(const xmlNode& book) {
  creator::Project pulled{.book = creator::detailsOf(book), .plot = bookDetails(book)["plot"]};
  pulled.book.isBookPublished = true;
  creator::settle(pulled.book);
  auto header = creator::headerOf(pulled.book);
  header.appname = "";
  return creator::textsOf(pulled, header).writeString;
}

void CloudClient::queryandDownloadPublishedBooks(const std::string& username) {
  inside_->pullPublishedBooks(username);
}

// What ends it stays the next in the list, for the next call.
Chain CloudClient::Inside::pullPublishedBooks(std::string username) {
  constexpr std::array classes{"BooksCreated", "ComicsCreated"};
  if (pull.isRunning) co_return;
  Busy running(pull.isRunning);
  if (std::exchange(pull.username, username) != username) pull.books.clear();
  for (;; pull.books.pop_front()) {
    if (pull.books.empty()) {
      if (pull.classes == static_cast<int>(classes.size())) co_return;
      Reply found =
          co_await query(classes[pull.classes++], with("status", "Published", "username", username));
      if (found.first().is_null()) co_return;
      for (auto& book : found.result) pull.books.push_back(textAt(book, "bookXml"));
    }
    const std::string url = pull.books.front(),
                      name = getLastPart(ReviewedBook(with("bookXml", url)).folder, '-');
    if (url.find(".zip") == url.npos || !isPathPart(name)) continue;
    Arrivals arrivals;
    HttpAnswer answer = co_await fetched(url, arrivals / "book.zip");
    if (!answer.error.empty()) co_return;
    if (!answer.ok()) continue;
    const UnzipError error = co_await unpacking(arrivals / "book.zip", arrivals / "book", projectLimits);
    if (error) continue;

    // A project that is there already stays: the child may have gone on with it.
    const Path projects = documents / ("Project/" + username), file = arrivals / "book" / (name + ".xml");
    if (folderExists(projects / name)) continue;
    if (fileExists(file)) {
      auto cover = parseXml(readFile(file).value_or("")).value_or(xmlNode());
      if (!writeFile(file, coverOf(cover))) co_return;
    }
    if (!takeProject(arrivals / "book", {name}, arrivals / "project", name) || !makeFolder(projects) ||
        !renamePath(arrivals / "project", projects / name))
      co_return;
  }
}

}  // namespace app
