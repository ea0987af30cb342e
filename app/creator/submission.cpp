// Submits books to the store's editors. The service gives each book an `objectId`, since titles aren't
// unique. The table CreatedBooksStats has a row for each submitted book. Some columns have misleading names:
// `title` is the project's folder, `field1` the user, and `field2` the URL of the submitted archive.
#include "app/creator/files.h"
#include "app/creator/parsehandler.h"
#include "app/creator/project_page.h"
#include "app/main.h"
#include "app/parse/review.h"
#include "app/parse/tasks.h"
#include "app/toast.h"
#include "app/user.h"

namespace app {

using namespace cloud;

namespace {

bool submitting = false;

struct ActiveSubmission {  // for the duration of an upload; a retry packs the book again
  explicit ActiveSubmission(Path archive) : archive(std::move(archive)) { submitting = true; }
  ~ActiveSubmission() {
    submitting = false;
    removeFile(archive);
  }
  ActiveSubmission(const ActiveSubmission&) = delete;
  const Path archive;
};

std::string projectOf(const std::string& user, const std::string& folder) {
  return "Project/" + user + "/" + folder;
}

// Before the `objectId` arrives, a book is identified by the URL of its archive: if the reply is lost, the
// service may still have the book. Returns false if the disk is full.
bool saveArchiveUrl(const std::string& user, const std::string& folder, const std::string& address) {
  return StorymintGlobalDb.runTransaction([&] {
    const std::vector<Value> place{user, folder};
    const bool isKnown =
        !StorymintGlobalDb.rows("SELECT ID FROM CreatedBooksStats WHERE field1 = ? AND title = ?", place)
             .empty();
    return (isKnown ||
            StorymintGlobalDb.run("INSERT INTO CreatedBooksStats (objectId, field1, title) VALUES ('', ?, ?)",
                                  place)) &&
           StorymintGlobalDb.run("UPDATE CreatedBooksStats SET field2 = ? WHERE field1 = ? AND title = ?",
                                 {address, user, folder});
  });
}

// Returns the query that finds the book of this folder in the services, if it was sent. Doesn't use the
// title, which the child can change until a reply has confirmed the submission. Skips the rows of older apps,
// which have no URL and may belong to a deleted book.
std::optional<Json> submissionQuery(const std::string& user, const std::string& folder) {
  for (auto& row : StorymintGlobalDb.rows(
           "SELECT objectId, field2 FROM CreatedBooksStats WHERE field1 = ? AND title = ? AND field2 <> ''",
           {user, folder}))
    return row["objectId"].empty() ? with("username", user, "bookXml", row["field2"])
                                   : with("username", user, "objectId", row["objectId"]);
  return std::nullopt;
}

// Saves that the book was submitted, whichever book is open by now. The list of books then shows its status.
void saveSubmission(const std::string& user, const std::string& folder, const Json& submitted) {
  parseHandlerCreator->onPublishWriteBookStats(user, folder, submitted);
  if (!creator::markPublished(projectOf(user, folder), true)) toast->show(freeSpaceHint(), 5200ms);
}

// Finds a book in the services, by `submissionQuery` or else by its title.
ReplyTask findSubmission(std::string user, std::string folder, Json titleQuery) {
  const Reply marked = co_await query("BooksCreated", submissionQuery(user, folder).value_or(titleQuery), 1);
  if (marked.failed() || !marked.first().is_null()) co_return marked;
  co_return co_await query("BooksCreated", titleQuery, 1);
}

// Creates the record of a book whose archive has this URL, or updates the record `known` to the next version.
ReplyTask sendRecord(Json known, Json titleQuery, creator::BookDetails book, Json archiveUrl) {
  Json fields =
      with("description", book.bookDescription, "category", book.bookCategory, "language", book.bookLanguage,
           "status", "Uploaded", "comments", "", "bookXml", archiveUrl, "bookVersion", 1);
  if (known.is_null()) {
    Json first = titleQuery;
    first.update(fields);
    first.update(with("isFree", true, "bookType", book.bookType));
    const Reply created = co_await createObject("BooksCreated", first);
    if (created.error != "Somebody else has just done the same.") co_return created;
    // Another tablet of the same user has just created the record, so this is the next version.
    const Reply theirs = co_await query("BooksCreated", titleQuery, 1);
    if (theirs.first().is_null()) co_return created;
    known = theirs.first();
  }
  fields["bookVersion"] = int(numberAt(known, "bookVersion").value_or(0)) + 1;
  // An unchanged title isn't sent: an old one may be longer than the services allow now.
  if (textAt(known, "title") != book.ActualProjectName) fields["title"] = book.ActualProjectName;
  co_return co_await updateObject("BooksCreated", textAt(known, "objectId"), fields);
}

DetachedTask submit(Path archive, std::string folder) {
  const ActiveSubmission submission(archive);
  const std::string user = app::user().name();
  const creator::BookDetails book = creator::book;
  const Json titleQuery = with("username", user, "title", book.ActualProjectName);
  // Messages are for the user who has submitted the book.
  const auto isSameUser = [user] { return app::user().name() == user; };
  const auto failed = [=](const Reply& reply) {
    if (!isSameUser()) return;
    toast->show(reply.refused ? reply.error : "Error: Network Error. Please try again later...", 3000ms);
  };
  const auto tell = [=](const std::string& message) {
    if (isSameUser()) creator::showMsg(message, "none", {folder});
  };

  const Reply found = co_await findSubmission(user, folder, titleQuery);
  if (found.failed()) co_return failed(found);
  const Json known = found.first();
  const std::string inStore = textAt(known, "bpobjectId");
  const auto sentFrom = parseHandlerCreator->folderOf(user, known);
  // The record may be this book, sent from another tablet, or another book with the same title.
  const bool isAmbiguous = !sentFrom && !book.isBookPublished;
  bool isOtherBook = sentFrom && *sentFrom != folder;
  // The store keeps the first published version, so another book with this title would never appear there.
  if (isAmbiguous && !inStore.empty()) {
    const Reply published = co_await query("BooksPublished", with("objectId", inStore), 1);
    if (published.failed()) co_return failed(published);
    isOtherBook = isInStore(published.first());
  }
  if (isOtherBook) {
    // Older apps took the second of two such books for a new version of the first. That marked it as
    // published, and a published book can't get another title.
    if (!creator::markPublished(projectOf(user, folder), false)) toast->show(freeSpaceHint(), 5200ms);
    co_return tell("You have already sent another book with the same title - \"" + book.ActualProjectName +
                   "\".\nPlease enter some other title of the book, and publish it then.");
  }
  // The reply to an earlier submission was lost. Its archive's URL identifies the book only until the next
  // archive is sent, so the submission is confirmed now.
  if (sentFrom && !book.isBookPublished) saveSubmission(user, folder, known);
  const bool isReviewed = textAt(known, "status") == "Reviewing";
  if (isReviewed && isAmbiguous)
    co_return tell("A book with the same title - \"" + book.ActualProjectName +
                   "\" - is currently being reviewed by Jubra N Grow Store team.\nPlease enter some other "
                   "title. If this is a new version of that book, please wait till it is reviewed.");
  if (isReviewed) {
    parseHandlerCreator->queryBooksStatsSinceLast();  // otherwise the list may show the previous status
    co_return tell(
        "This book is currently being reviewed by Jubra N Grow Store team.\nPlease wait till the status of "
        "this book changes from Reviewing to some other status - in \"Open Existing Book\" page");
  }

  const Reply file = co_await uploadToBackend(folder + ".zip", archive);
  if (file.failed()) co_return failed(file);
  if (!saveArchiveUrl(user, folder, file.result)) co_return toast->show(freeSpaceHint(), 5200ms);
  const Reply stored = co_await sendRecord(known, titleQuery, book, file.result);
  if (stored.failed()) co_return failed(stored);
  saveSubmission(user, folder, with("objectId", textAt(stored.result, "objectId"), "status", "Uploaded"));
  if (!isSameUser()) co_return;
  creator::globalUploadSuccess();
  creator::showMsg(
      "Congrats! You have successfully uploaded your book to Jubra N Grow Store. We will be reviewing your "
      "book for quality purposes. Please check the publishing status of your book in \"Open Existing Book\" "
      "page.",
      "none", {folder, true});
}

}  // namespace

void CreatorClient::createOrUpdateBookUploadFile(const Path& archive) { submit(archive, projectName); }

bool CreatorClient::isSubmitting() const { return submitting; }

void CreatorClient::forgetSubmission(const std::string& projectFolder) {
  StorymintGlobalDb.run("DELETE FROM CreatedBooksStats WHERE field1 = ? AND title = ?",
                        {user().name(), projectFolder});
}

std::optional<std::string> CreatorClient::folderOf(const std::string& user, const Json& submitted) const {
  if (submitted.is_null()) return std::nullopt;
  for (auto& row : StorymintGlobalDb.rows(
           "SELECT title FROM CreatedBooksStats WHERE field1 = ? AND (objectId = ? OR field2 = ?)",
           {user, textAt(submitted, "objectId"), textAt(submitted, "bookXml")}))
    if (folderExists(documents / projectOf(user, row["title"]))) return row["title"];
  return std::nullopt;
}

}  // namespace app
