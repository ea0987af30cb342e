// The review of submitted books. A book's `reviewstatus` tells in whose hands it is:
//   EdDld (the editor has taken it up) -> Assgn2Revwr -> RevwrDld -> RevwrDone -> EdProc (it is back) -> Done
// Editor and reviewer work on "Review/<folder>/" of their own documents, and hand the book to each other as
// an archive in the review storage. Each may have two devices, so "ReviewVersions/<folder>.txt" knows the
// archives that the copy came as and was handed on as, the last one last.
#include <array>
#include <set>

#include "app/parse/parts.h"

namespace app {

using News = ReviewNews;

bool hasReviewRole(const Json& session, std::string_view role) {
  const std::string own = textAt(session, "reviewrole");
  return own == role || own == "Both";
}

bool isWithEditor(const Json& submitted) {
  const std::string state = textAt(submitted, "reviewstatus");
  return state == "EdDld" || state == "EdProc";
}

ReviewedBook::ReviewedBook(const Json& submitted) {
  const std::string address = textAt(submitted, "bookXml");
  archive = getLastPart(address.substr(0, address.find_first_of("?#")), '/');  // what follows names no file
  if (archive.size() > 4) folder = archive.substr(0, archive.size() - 4);
  if (!isPathPart(folder)) archive = folder = "";
}

bool ReviewedBook::isHere() const { return folderExists(documents / ("Review/" + folder)); }

namespace {

const std::string reviewFolder = "VYP/Review/";
s3::Bucket reviewStorage() {
  return {setting("reviewBucket"), setting("storageHost"), backend::sessionToken()};
}

// Not beside the copy: all that lies there is the book's, and goes to the exporter.
Path versionsOf(const std::string& folder) { return documents / ("ReviewVersions/" + folder + ".txt"); }

const std::string received =
    "Dear Author,/nThank you for submitting your book. We are currently reviewing your book. We will get "
    "back to you shortly./nRegards,/nJubra N Grow Team";

// ---- Fetching the books that wait ----

// A book of the list. One with a `next` state has to be fetched first, and then moves on to it.
Json entryOf(const Json& book, const std::string& next = "") {
  Json entry = Json::object();
  for (auto field : {"objectId", "title", "username", "bookXml", "editor", "reviewer", "revwrbookstatus",
                     "revwrbookcomments", "reviewcomments"})
    if (!textAt(book, field).empty()) entry[field] = book[field];
  entry["reviewstatus"] = next.empty() ? textAt(book, "reviewstatus") : next;
  entry["status"] = next.empty() ? textAt(book, "reviewstatus") : "Initialized";
  return entry;
}

// The state that brings a book here again which somebody has in hand, but not on this device; else "".
std::string ifMissing(const Json& book) {
  return ReviewedBook(book).isHere() ? "" : textAt(book, "reviewstatus");
}

// What was said of an older version, and by whom.
constexpr std::array verdictFields{"reviewer", "revwrbookstatus", "revwrbookcomments", "reviewcomments"};

Json newStateOf(const Json& entry) {
  Json changes = with("reviewstatus", entry["reviewstatus"], "updatedAt", clockTime());
  if (entry["reviewstatus"] != "EdDld") return changes;
  changes["status"] = "Reviewing";
  changes["comments"] = received;
  changes["editor"] = entry["editor"];
  changes["bookXml"] = entry["bookXml"];  // this version and no later one
  for (auto field : verdictFields) changes[field] = "";
  return changes;
}

// An address that an author's app got from the service. Any other could lead the editor's app anywhere, and
// one with ":///" is never asked for, which would look as if the services were silent.
bool isUploaded(const std::string& address) {
  if (address.find(":///") != address.npos) return false;
  return address.starts_with("https://" + setting("applicationId") + "/") ||
         address.starts_with(setting("webAddress") + "/");
}

enum class Fetched { whole, unreadable, noRoom, noAnswer };

// Asks once for a book's archive.
Chain fetchArchive(ReviewTeller tell, Json entry, Path archive, std::function<void(Fetched)> done) {
  Fetched result = Fetched::whole;
  if (entry["reviewstatus"] == "EdDld") {
    tell.note({News::sync, News::askingServer, "", entry});
    HttpAnswer answer = co_await fetched(textAt(entry, "bookXml"), archive);
    const bool isRefused = answer.error.empty() && answer.status < 500;
    if (!answer.ok())
      result = answer.error == fileNotWritten ? Fetched::noRoom
               : isRefused                    ? Fetched::unreadable
                                              : Fetched::noAnswer;
  } else {
    tell.note({News::sync, News::askingStorage, "", entry});
    std::string status = co_await stored(reviewStorage(), reviewFolder, ReviewedBook(entry).archive, archive);
    if (!s3::succeeded(status))
      result = status == fileNotWritten ? Fetched::noRoom
               : status == "404"        ? Fetched::unreadable
                                        : Fetched::noAnswer;
    tell.note({News::sync, News::storageAnswered, result == Fetched::whole ? "" : status, entry});
  }
  tell.note({News::sync, News::fetched, result == Fetched::whole ? "" : "failed", entry});
  done(result);
}

Awaited<Fetched> archiveOf(ReviewTeller tell, Json entry, Path archive) {
  return Awaited<Fetched>([=](auto done) { fetchArchive(tell, entry, archive, done); });
}

// Tries four times to get a book and to unpack it.
Chain fetchBook(ReviewTeller tell, Json entry, Path archive, Path unpackedBook,
                std::function<void(Fetched)> done) {
  Fetched result = Fetched::noAnswer;
  for (int tries = 0; tries < 4 && result != Fetched::whole; ++tries) {
    result = co_await archiveOf(tell, entry, archive);
    if (result == Fetched::whole) {
      tell.note({News::sync, News::unpacking, "", entry});
      const UnzipError error = co_await unpacking(archive, unpackedBook, projectLimits);
      if (!error) break;
      tell.note({News::sync, News::notUnpacked});
      result = error == diskFull ? Fetched::noRoom : Fetched::unreadable;
    }
    tell.note({News::sync, tries < 3 ? News::fetchingAgain : News::fetchingNoMore, "", tries});
  }
  done(result);
}

Awaited<Fetched> bookOf(ReviewTeller tell, Json entry, Path archive, Path unpackedBook) {
  return Awaited<Fetched>([=](auto done) { fetchBook(tell, entry, archive, unpackedBook, done); });
}

// Submitted archives are called "<number>-<name>.zip" and hold <name>.xml.
bool takeBook(const Path& unpackedBook, const std::string& folder, const std::string& version) {
  const Path into = documents / ("Review/" + folder);
  const std::string name = folder.substr(folder.find('-') + 1);
  if (!takeProject(unpackedBook, {name, folder}, into, folder, {{versionsOf(folder), version}})) return false;
  const Path package = into / (folder + "-bk.zip");  // it shows the book as it was
  if (fileExists(package)) removeFile(package);
  return true;
}

// What becomes of a book of the list. Those of the last three states are left out.
const std::string moved = "Downloaded_UpdatedObjectSuccessful", notMoved = "Downloaded_UpdatedObjectFailed",
                  unreadable = "Unreadable", unkept = "Unkept", taken = "Taken";

// Of a book that is here, once the service has been asked to move it to its next state.
std::string statusAfter(const Reply& reply) {
  if (!reply.failed()) return moved;
  if (reply.error == "Somebody else has gone on with this book.") return taken;
  return reply.error == "Resource Not Found" ? unreadable  // or its record has no room left
                                             : notMoved;
}

void deliverList(ReviewTeller tell, BooksToFetch& left, const std::string& booksClass, Json books) {
  auto leaveOut = [&](const std::string& status) {
    return std::erase_if(books.get_ref<Json::array_t&>(),
                         [&](auto& entry) { return entry["status"] == status; });
  };
  leaveOut(taken);  // it is somebody else's now
  const auto damaged = leaveOut(unreadable), tooMany = leaveOut(unkept);
  left = {booksClass, books};
  tell({News::sync, News::done, "", books});
  if (damaged > 0) tell.note({News::sync, News::damaged, "", damaged});
  if (tooMany > 0) tell.note({News::sync, News::tooMany});
}

// Tells the service once more of the books that it hasn't moved to their next state, and delivers the list.
Chain moveBooks(ReviewTeller tell, BooksToFetch& left, std::string booksClass, Json books) {
  int errors = 0;
  Ms answered = now();  // an answer that never comes takes half a minute each time
  for (auto& entry : books) {
    while (entry["status"] == notMoved) {
      Reply reply = co_await updateObject(booksClass, textAt(entry, "objectId"), newStateOf(entry));
      entry["status"] = statusAfter(reply);
      if (entry["status"] != notMoved) {
        answered = now();
        continue;
      }
      tell.note({News::sync, News::notMoved});
      if (reply.refused || errors > 50 || now() - answered > 2min) {
        tell.note({News::sync, News::movingNoMore});
        left = {booksClass, books};
        co_return tell({News::sync, News::update});
      }
      tell.note({News::sync, News::movingAgain, "", errors++});
    }
  }
  deliverList(tell, left, booksClass, books);
}

// Fetches the books of the list that wait for it, one after another. One that can't be read, perhaps made to
// harm, or that this device has no room for, must not keep the others away.
Chain fetchBooks(ReviewTeller tell, BooksToFetch& left, std::string booksClass, Json books) {
  tell.note({News::sync, News::fetching});
  for (auto& entry : books) {
    if (entry["status"] != "Initialized") continue;
    const std::string folder = ReviewedBook(entry).folder;
    const bool isFromAuthor = entry["reviewstatus"] == "EdDld";
    Arrivals arrivals;
    Fetched result = Fetched::unreadable;
    if (!folder.empty() && (!isFromAuthor || isUploaded(textAt(entry, "bookXml"))))
      result = co_await bookOf(tell, entry, arrivals / "book.zip", arrivals / "book");
    if (result == Fetched::noAnswer) {
      left = {booksClass, books};
      co_return tell({News::sync, News::fetch, "", entry});
    }
    if (result != Fetched::whole || !takeBook(arrivals / "book", folder, versionOf(arrivals / "book.zip"))) {
      entry["status"] = result == Fetched::noRoom ? unkept : unreadable;
      continue;
    }
    entry["status"] = "Downloaded";
    Reply reply = co_await updateObject(booksClass, textAt(entry, "objectId"), newStateOf(entry));
    entry["status"] = statusAfter(reply);
    tell.note({News::sync, News::moved, reply.error, entry});
  }
  moveBooks(tell, left, booksClass, books);
}

// A list of the service, and what becomes of it. False: it can't be had.
bool takeList(ReviewTeller tell, const Reply& list, News::Step some, News::Step none, Json& books,
              std::function<std::optional<Json>(const Json&)> entryFor) {
  Json entries = Json::array();
  if (!list.failed())
    for (auto& book : list.result)
      if (auto entry = entryFor(book)) entries.push_back(*entry);
  tell.note({News::sync, entries.empty() && !list.failed() ? none : some, list.error, entries});
  if (list.failed()) tell({News::sync, News::list, list.error});
  books.insert(books.end(), entries.begin(), entries.end());
  return !list.failed();
}

Chain syncAsEditor(ReviewTeller tell, BooksToFetch& left, std::string editor, std::string booksClass,
                   Json unsaid) {
  auto next = [](const Json& book) -> std::string {
    if (textAt(book, "reviewstatus") == "RevwrDone") return "EdProc";
    return isWithEditor(book) ? ifMissing(book) : "";
  };
  auto ownEntry = [next, unsaid](const Json& book) -> std::optional<Json> {
    if (textAt(book, "status") == "Uploaded") return std::nullopt;  // its author has sent it again
    Json entry = textAt(book, "reviewstatus") == "RevwrDone" ? unsaid : Json::object();
    entry.update(entryOf(book, next(book)));
    return entry;
  };
  auto newEntry = [editor](const Json& book) -> std::optional<Json> {
    Json entry = entryOf(book, "EdDld");
    entry["editor"] = editor;
    for (auto field : verdictFields) entry.erase(field);
    return entry;
  };
  Json books = Json::array();
  Reply taken = co_await query(booksClass, with("editor", editor, "reviewstatus", with("$ne", "Done")));
  if (!takeList(tell, taken, News::ownBooks, News::noOwnBooks, books, ownEntry)) co_return;
  for (auto& entry : books) {
    if (entry["status"] != "EdProc") continue;
    const News here = co_await newestHere(News::sync, entry);
    if (here.step == News::unread) entry["status"] = "Initialized";
  }
  // Those that can't be read stay in the list, however many.
  constexpr std::size_t page = 999;
  for (std::size_t last = page, seen = 0; last >= page; seen += last) {
    Reply uploaded = co_await query(booksClass, with("status", "Uploaded"), page, int(seen));
    if (!takeList(tell, uploaded, News::newBooks, News::noNewBooks, books, newEntry)) co_return;
    last = uploaded.result.size();
  }
  fetchBooks(tell, left, booksClass, books);
}

Chain syncAsReviewer(ReviewTeller tell, BooksToFetch& left, std::string reviewer, std::string booksClass) {
  Json books = Json::array();
  Reply taken = co_await query(booksClass, with("reviewer", reviewer, "reviewstatus", "RevwrDld"));
  if (!takeList(tell, taken, News::takenBooks, News::takenBooks, books,
                [](const Json& book) { return entryOf(book, ifMissing(book)); }))
    co_return;
  for (auto& entry : books) {
    if (entry["status"] != "RevwrDld") continue;
    const News here = co_await newestHere(News::sync, entry);
    if (here.step == News::unread) entry["status"] = "Initialized";
  }
  Reply assigned = co_await query(booksClass, with("reviewer", reviewer, "reviewstatus", "Assgn2Revwr"));
  if (!takeList(tell, assigned, News::assignedBooks, News::assignedBooks, books,
                [](const Json& book) { return entryOf(book, "RevwrDld"); }))
    co_return;
  fetchBooks(tell, left, booksClass, books);
}

// ---- Handing on ----

// Gives the storage's status. A client that packs by itself does it right before.
Chain handOver(ReviewTeller tell, bool packs, News::Task task, Json submitted,
               std::function<void(std::string)> done) {
  const ReviewedBook book(submitted);
  if (packs) {
    Awaited<bool> packing = packReviewedBook(book.folder);
    const bool isWhole = co_await packing;
    tell.note({News::packing, isWhole ? News::done : News::pack});
  }
  tell.note({task, News::uploading, "", submitted});
  const Path versions = versionsOf(book.folder);
  const std::string known = fileExists(versions) ? readFile(versions).value_or("") + "\n" : "";
  if (!writeFile(versions, known + versionOf(documents / book.archive)))
    print("The copy in Review/" + book.folder + " will be fetched again");
  const std::string status =
      co_await sent(reviewStorage(), reviewFolder, book.archive, documents / book.archive);
  if (s3::succeeded(status)) tell.note({task, News::uploaded, "", submitted});
  done(status);
}
Awaited<std::string> handedOver(ReviewTeller tell, bool packs, News::Task task, Json submitted) {
  return Awaited<std::string>([=](auto done) { handOver(tell, packs, task, submitted, done); });
}

Chain listReviewers(ReviewTeller tell) {
  Reply reviewers = co_await run("getusers", with("reviewrole", "Reviewer"));
  if (reviewers.first().is_null()) co_return tell({News::reviewers, News::list, reviewers.error});
  tell({News::reviewers, News::done, "", reviewers.result});
}

// Whether the services have taken these changes before: their answer may have got lost, and whoever has the
// book next may have brought it to one of the `later` states. What was corrected since then still has to go
// out.
bool isDone(const Json& submitted, const Json& changes, const std::set<std::string>& later = {}) {
  return std::ranges::all_of(changes.items(), [&](auto& change) {
    const bool isLater = change.key() == "reviewstatus" && later.contains(textAt(submitted, "reviewstatus"));
    return change.key() == "updatedAt" || isLater || submitted.value(change.key(), Json()) == change.value();
  });
}

// Whether the archive that is to go out is the one that went out last.
Chain compareWithLast(bool packs, ReviewedBook book, std::function<void(bool)> done) {
  if (packs) {
    Awaited<bool> packing = packReviewedBook(book.folder);
    co_await packing;
  }
  const Path versions = versionsOf(book.folder);
  const std::string known = fileExists(versions) ? readFile(versions).value_or("") : "";
  const bool isLast = known.ends_with(versionOf(documents / book.archive));
  post([=] { done(isLast); });  // later than the call, also when nothing is packed
}
Awaited<bool> isAsSentLast(bool packs, const Json& submitted) {
  return Awaited<bool>([=](auto done) { compareWithLast(packs, ReviewedBook(submitted), done); });
}

Chain assign(ReviewTeller tell, bool packs, std::string booksClass, std::string objectId,
             std::string reviewer) {
  Json changes = with("reviewstatus", "Assgn2Revwr", "reviewer", reviewer, "updatedAt", clockTime());
  Reply book = co_await getObject(booksClass, objectId);
  if (book.failed()) co_return tell({News::assignment, News::book, book.error});
  if (isDone(book.result, changes, {"RevwrDld", "RevwrDone"})) {
    const bool isSame = co_await isAsSentLast(packs, book.result);
    if (isSame) co_return tell({News::assignment, News::done, "", objectId});
  }
  if (!isWithEditor(book.result) && !isDone(book.result, changes))
    co_return tell({News::assignment, News::state, "", book.result});
  const News here = co_await newestHere(News::assignment, book.result);
  if (here.step != News::done) co_return tell(here);
  std::string status = co_await handedOver(tell, packs, News::assignment, book.result);
  if (!s3::succeeded(status)) co_return tell({News::assignment, News::upload, status});
  for (auto field : verdictFields)
    if (field != "reviewer"s) changes[field] = "";  // what another one has said before
  Reply moved = co_await updateObject(booksClass, objectId, changes);
  if (moved.failed()) co_return tell({News::assignment, News::update, moved.error});
  tell({News::assignment, News::done, "", objectId});
}

Chain judge(ReviewTeller tell, bool packs, std::string booksClass, std::string objectId, Json verdict) {
  Reply book = co_await getObject(booksClass, objectId);
  if (book.failed()) co_return tell({News::verdict, News::book, book.error});
  if (isDone(book.result, verdict, {"EdProc", "Done"})) {
    const bool isSame = co_await isAsSentLast(packs, book.result);
    if (isSame) co_return tell({News::verdict, News::done, "", objectId});
  }
  const std::string state = textAt(book.result, "reviewstatus");
  if (state != "RevwrDld" && state != "RevwrDone")  // the editor hasn't fetched it yet
    co_return tell({News::verdict, News::state, "", book.result});
  const News here = co_await newestHere(News::verdict, book.result);
  if (here.step != News::done) co_return tell(here);
  std::string status = co_await handedOver(tell, packs, News::verdict, book.result);
  if (!s3::succeeded(status)) co_return tell({News::verdict, News::upload, status});
  Reply moved = co_await updateObject(booksClass, objectId, verdict);
  if (moved.failed()) co_return tell({News::verdict, News::update, moved.error});
  tell({News::verdict, News::done, "", objectId});
}

Chain reject(ReviewTeller tell, std::string booksClass, std::string objectId, std::string letter) {
  const Json changes =
      with("status", "Rejected", "reviewstatus", "Done", "comments", letter, "updatedAt", clockTime());
  Reply book = co_await getObject(booksClass, objectId);
  if (book.failed()) co_return tell({News::rejection, News::book, book.error});
  if (isDone(book.result, changes)) co_return tell({News::rejection, News::done, "", objectId});
  const bool isRejected =
      isDone(book.result, only(changes, {"status", "reviewstatus"}));  // with another letter
  if (!isWithEditor(book.result) && !isRejected)
    co_return tell({News::rejection, News::state, "", book.result});
  const News here = co_await newestHere(News::rejection, book.result);
  if (here.step != News::done) co_return tell(here);
  Reply published = co_await placeInStore("BooksPublished", book.result);
  if (published.failed()) co_return tell({News::rejection, News::book, published.error});
  if (isInStore(published.first())) co_return tell({News::rejection, News::inStore, "", book.result});
  Reply moved = co_await updateObject(booksClass, objectId, changes);
  if (moved.failed()) co_return tell({News::rejection, News::update, moved.error, objectId});
  tell({News::rejection, News::done, "", objectId});
}

Chain packBook(ReviewTeller tell, std::string folder) {
  Awaited<bool> packing = packReviewedBook(folder);
  const bool isWhole = co_await packing;
  tell({News::packing, isWhole ? News::done : News::pack});
}

Chain lookForNewer(News::Task task, Json submitted, std::function<void(News)> done) {
  const ReviewedBook book(submitted);
  const std::string state = textAt(submitted, "reviewstatus");
  const bool isHandedOn = state != "EdDld" && state != "Done";  // else it may be as its author has sent it
  const Path versions = versionsOf(book.folder);
  const auto known = fileExists(versions) ? readFile(versions) : std::nullopt;  // older apps have noted none
  News here{task, book.isHere() ? News::done : News::unread, "", submitted};
  if (book.isHere() && isHandedOn && known) {
    const std::string there = co_await lookedUp(reviewStorage(), reviewFolder, book.archive);
    const std::string version = s3::getEtagFromStatus(there);
    if (!s3::succeeded(there))
      here.step = there == "404" ? News::done : News::book, here.error = there;
    else if (version != noEtag && known->find(version) == known->npos)
      here.step = News::unread;
  }
  post([=] { done(here); });  // later than the call, also when nobody is asked
}

}  // namespace

Awaited<News> newestHere(News::Task task, const Json& submitted) {
  return Awaited<News>([=](auto done) { lookForNewer(task, submitted, done); });
}

Awaited<bool> packReviewedBook(const std::string& folder) {
  if (!isPathPart(folder)) return Awaited<bool>([](auto done) { post([=] { done(false); }); });
  // The icon for the store stands beside the author's pictures.
  auto belongs = [icon = folder + "-ic.jpg"](const std::string& file) {
    return file.find(".xml") != file.npos || (hasPictureName(file) && file != icon);
  };
  return packProject(documents / ("Review/" + folder), documents / (folder + ".zip"), belongs);
}

void CloudClient::ReviewModequerySyncByEditor(const Json& session, const std::string& booksClass) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::sync, News::notEditor});
  inside_->booksToFetch = {};
  syncAsEditor(tell, inside_->booksToFetch, textAt(session, "username"), booksClass,
               inside_->generation.unsaidReview);
}

void CloudClient::ReviewModequerySyncByReviewer(const Json& session, const std::string& booksClass) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Reviewer")) return tell({News::sync, News::notReviewer});
  inside_->booksToFetch = {};
  syncAsReviewer(tell, inside_->booksToFetch, textAt(session, "username"), booksClass);
}

void CloudClient::ReviewModequeryListofReviewersByEditor(const Json& session) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::reviewers, News::notEditor});
  listReviewers(tell);
}

void CloudClient::ReviewModeassignToReviewerByEditor(const Json& session, const std::string& booksClass,
                                                     const std::string& objectId,
                                                     const std::string& reviewer) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::assignment, News::notEditor});
  assign(tell, inside_->generation.packsReviewedBooks, booksClass, objectId, reviewer);
}

void CloudClient::ReviewModeRejectBookByEditor(const Json& session, const std::string& booksClass,
                                               const std::string& objectId, const std::string& letter) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Editor")) return tell({News::rejection, News::notEditor});
  reject(tell, booksClass, objectId, letter);
}

void CloudClient::ReviewModereviewDoneByReviewer(const Json& session, const std::string& booksClass,
                                                 const std::string& objectId, const std::string& verdict,
                                                 const std::string& comments,
                                                 const std::string& reviewcomments) {
  const ReviewTeller tell = inside_->generation.tellReview;
  if (!hasReviewRole(session, "Reviewer")) return tell({News::verdict, News::notReviewer});
  if (verdict.empty()) return tell({News::verdict, News::noVerdict});
  if (verdict != "Approved" && verdict != "Rejected") return tell({News::verdict, News::wrongVerdict});
  if (comments.empty()) return tell({News::verdict, News::input});
  Json review = with("reviewstatus", "RevwrDone", "revwrbookstatus", verdict, "revwrbookcomments", comments,
                     "updatedAt", clockTime());
  if (!reviewcomments.empty()) review["reviewcomments"] = reviewcomments;
  judge(tell, inside_->generation.packsReviewedBooks, booksClass, objectId, review);
}

void CloudClient::ReviewModedownloadFileNext() {
  const BooksToFetch left = std::exchange(inside_->booksToFetch, {});
  if (!left.booksClass.empty())
    fetchBooks(inside_->generation.tellReview, inside_->booksToFetch, left.booksClass, left.books);
}

void CloudClient::createZipFile(const std::string& folder) {
  packBook(inside_->generation.tellReview, folder);
}

}  // namespace app
