// Submits books to the store's editors. The service gives each book an `objectId`, since titles aren't
// unique. The table CreatedBooksStats has a row for each submitted book. Some columns have misleading names:
// `title` is the project's folder, `field1` the user, and `field2` the URL of the submitted archive.
#include "app/creator/files.h"
#include "app/creator/parsehandler.h"
#include "app/creator/project_page.h"
#include "app/main.h"
#include "app/parse/incoming.h"
#include "app/parse/review.h"
#include "app/parse/tasks.h"
#include "app/toast.h"
#include "app/user.h"

namespace app {

using namespace cloud;

namespace {

bool submitting = false;

// Exists during a submission. Deletes the archive at the end, since a retry packs the book again. The archive
// is first moved to a folder of its own: if several computers share a home folder, somebody else may pack a
// book with the same name during the upload.
struct ActiveSubmission {
  explicit ActiveSubmission(const Path& packed)
      : archive(makeFolder(own.folder) && renamePath(packed, own / "book.zip") ? own / "book.zip" : packed) {
    submitting = true;
  }
  ~ActiveSubmission() {
    submitting = false;
    removeFile(archive);
  }
  ActiveSubmission(const ActiveSubmission&) = delete;
  const TemporaryFolder own;
  const Path archive;
};

// The book as it was when the child submitted it. Until the replies arrive, she may open another book, and
// somebody else may sign in.
struct Submission {
  std::string user, folder;
  creator::BookDetails book;

  Json titleQuery() const { return with("username", user, "title", book.ActualProjectName); }
  // Only this user is told whether the submission was successful.
  bool isUserSignedIn() const { return app::user().name() == user; }
};

std::string projectOf(const std::string& user, const std::string& folder) {
  return "Project/" + user + "/" + folder;
}

void markSubmitted(const Submission& submission, bool isSubmitted) {
  if (!creator::markPublished(projectOf(submission.user, submission.folder), isSubmitted))
    toast->show(freeSpaceHint(), 5200ms);
}

// Saves that the book was submitted, whichever book is open by now. The list of books then shows its status.
void saveSubmission(const Submission& submission, const Json& record) {
  parseHandlerCreator->onPublishWriteBookStats(submission.user, submission.folder, record);
  markSubmitted(submission, true);
}

void showError(const Submission& submission, const Reply& reply) {
  if (!submission.isUserSignedIn()) return;
  toast->show(reply.refused ? reply.error : "Error: Network Error. Please try again later...", 3000ms);
}

void showRefusal(const Submission& submission, const std::string& message) {
  if (submission.isUserSignedIn()) creator::showMsg(message, "none", {submission.folder});
}

// ---- The book's record in the services ----

// Returns a query that finds the services' record of the book in `folder`, or nothing if this device has
// never sent the book. The query doesn't contain the title, because the child can change it until a reply has
// confirmed the submission. Rows without a URL are skipped: if an older app wrote them, they may belong to a
// deleted book.
std::optional<Json> submissionQuery(const std::string& user, const std::string& folder) {
  for (auto& row : StorymintGlobalDb.rows(
           "SELECT objectId, field2 FROM CreatedBooksStats WHERE field1 = ? AND title = ? AND field2 <> ''",
           {user, folder}))
    return row["objectId"].empty() ? with("username", user, "bookXml", row["field2"])
                                   : with("username", user, "objectId", row["objectId"]);
  return std::nullopt;
}

// Finds the book's record, by `submissionQuery` or else by its title.
ReplyTask findRecord(Submission submission) {
  const Json titleQuery = submission.titleQuery();
  const auto sentQuery = submissionQuery(submission.user, submission.folder);
  const Reply sent = co_await query("BooksCreated", sentQuery.value_or(titleQuery), 1);
  if (sent.failed() || !sent.first().is_null()) co_return sent;
  co_return co_await query("BooksCreated", titleQuery, 1);
}

// The book that a record belongs to.
enum class RecordOwner {
  none,  // there is no record
  thisBook,
  otherBook,  // with the same title
  unclear,    // either this book, sent from another tablet, or another book with the same title
};

RecordOwner ownerOf(const Json& record, const Submission& submission) {
  if (record.is_null()) return RecordOwner::none;
  if (const auto folder = parseHandlerCreator->folderOf(submission.user, record))
    return *folder == submission.folder ? RecordOwner::thisBook : RecordOwner::otherBook;
  return submission.book.isBookPublished ? RecordOwner::thisBook : RecordOwner::unclear;
}

// Creates the book's record in the services, or updates `record` to the next version. `archiveUrl` is the URL
// of the uploaded archive.
ReplyTask sendRecord(Submission submission, Json record, Json archiveUrl) {
  const creator::BookDetails& book = submission.book;
  Json fields =
      with("description", book.bookDescription, "category", book.bookCategory, "language", book.bookLanguage,
           "status", "Uploaded", "comments", "", "bookXml", archiveUrl, "bookVersion", 1);
  if (record.is_null()) {
    Json first = submission.titleQuery();
    first.update(fields);
    first.update(with("isFree", true, "bookType", book.bookType));
    const Reply created = co_await createObject("BooksCreated", first);
    if (created.error != "Somebody else has just done the same.") co_return created;
    // Another tablet of the same user has just created the record, so this is the next version.
    const Reply theirs = co_await query("BooksCreated", submission.titleQuery(), 1);
    if (theirs.first().is_null()) co_return created;
    record = theirs.first();
  }
  fields["bookVersion"] = int(numberAt(record, "bookVersion").value_or(0)) + 1;
  // The title is only sent if it has changed. An old title may be longer than the services allow now, and
  // they would refuse it.
  if (textAt(record, "title") != book.ActualProjectName) fields["title"] = book.ActualProjectName;
  co_return co_await updateObject("BooksCreated", textAt(record, "objectId"), fields);
}

// ---- The steps of a submission ----

void refuseTitle(const Submission& submission) {
  // The user has already sent another book with this title. An older app may have taken this book for a new
  // version of that one, and marked it as submitted. The title of a submitted book can't be changed, so the
  // mark is removed.
  markSubmitted(submission, false);
  showRefusal(submission, "You have already sent another book with the same title - \"" +
                              submission.book.ActualProjectName +
                              "\".\nPlease enter some other title of the book, and publish it then.");
}

void refuseDuringReview(const Submission& submission, RecordOwner owner) {
  if (owner == RecordOwner::unclear)
    return showRefusal(
        submission,
        "A book with the same title - \"" + submission.book.ActualProjectName +
            "\" - is currently being reviewed by Jubra N Grow Store team.\nPlease enter some other "
            "title. If this is a new version of that book, please wait till it is reviewed.");
  // The child's list of books may still show an older status, so the app queries the current one.
  parseHandlerCreator->queryBooksStatsSinceLast();
  showRefusal(
      submission,
      "This book is currently being reviewed by Jubra N Grow Store team.\nPlease wait till the status of "
      "this book changes from Reviewing to some other status - in \"Open Existing Book\" page");
}

// Saves the URL of the book's archive. If the reply with the book's `objectId` is lost, the app can still
// find the book's record by this URL. Returns false if the disk is full.
bool saveArchiveUrl(const Submission& submission, const std::string& url) {
  return StorymintGlobalDb.runTransaction([&] {
    const std::vector<Value> place{submission.user, submission.folder};
    const bool isKnown =
        !StorymintGlobalDb.rows("SELECT ID FROM CreatedBooksStats WHERE field1 = ? AND title = ?", place)
             .empty();
    return (isKnown ||
            StorymintGlobalDb.run("INSERT INTO CreatedBooksStats (objectId, field1, title) VALUES ('', ?, ?)",
                                  place)) &&
           StorymintGlobalDb.run("UPDATE CreatedBooksStats SET field2 = ? WHERE field1 = ? AND title = ?",
                                 {url, submission.user, submission.folder});
  });
}

void showSuccess(const Submission& submission) {
  if (!submission.isUserSignedIn()) return;
  creator::globalUploadSuccess();
  creator::showMsg(
      "Congrats! You have successfully uploaded your book to Jubra N Grow Store. We will be reviewing your "
      "book for quality purposes. Please check the publishing status of your book in \"Open Existing Book\" "
      "page.",
      "none", {submission.folder, true});
}

DetachedTask submit(Path packed, Submission submission) {
  const ActiveSubmission active(packed);

  const Reply found = co_await findRecord(submission);
  if (found.failed()) co_return showError(submission, found);
  const Json record = found.first();

  RecordOwner owner = ownerOf(record, submission);
  const std::string storeId = textAt(record, "bpobjectId");
  if (owner == RecordOwner::unclear && !storeId.empty()) {
    const Reply published = co_await query("BooksPublished", with("objectId", storeId), 1);
    if (published.failed()) co_return showError(submission, published);
    // While a book is in the store, the store takes no later version of it. So what the child sends under
    // this title wouldn't appear there, and she has to choose another title.
    if (isInStore(published.first())) owner = RecordOwner::otherBook;
  }
  if (owner == RecordOwner::otherBook) co_return refuseTitle(submission);
  // If the book has a record, but isn't marked as submitted, the reply to an earlier submission was lost.
  // The app may know the record only by the URL of the earlier archive, and the next archive gets another
  // URL. So the record's `objectId` is saved first.
  if (owner == RecordOwner::thisBook && !submission.book.isBookPublished) saveSubmission(submission, record);
  if (textAt(record, "status") == "Reviewing") co_return refuseDuringReview(submission, owner);

  const Reply file = co_await uploadToBackend(submission.folder + ".zip", active.archive);
  if (file.failed()) co_return showError(submission, file);
  if (!saveArchiveUrl(submission, file.result)) co_return toast->show(freeSpaceHint(), 5200ms);
  const Reply sent = co_await sendRecord(submission, record, file.result);
  if (sent.failed()) co_return showError(submission, sent);
  saveSubmission(submission, with("objectId", textAt(sent.result, "objectId"), "status", "Uploaded"));
  showSuccess(submission);
}

}  // namespace

void CreatorClient::createOrUpdateBookUploadFile(const Path& archive) {
  submit(archive, {user().name(), projectName, creator::book});
}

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
