// A book on its way to the store's editors. The service gives it an `objectId`, and the row of its statistics
// keeps that with the book's folder: two books may have one title, and one title two folders.
#include "app/creator/files.h"
#include "app/creator/parsehandler.h"
#include "app/creator/project_page.h"
#include "app/main.h"
#include "app/parse/chain.h"
#include "app/parse/review.h"
#include "app/toast.h"
#include "app/user.h"

namespace app {

using namespace cloud;

namespace {

bool submitting = false;

struct Submitting {  // as long as a book is on its way; the next try packs it again
  explicit Submitting(Path archive) : archive(std::move(archive)) { submitting = true; }
  ~Submitting() {
    submitting = false;
    removeFile(archive);
  }
  Submitting(const Submitting&) = delete;
  const Path archive;
};

std::string projectOf(const std::string& user, const std::string& folder) {
  return "Project/" + user + "/" + folder;
}

// Until its `objectId` comes, a book is known by its archive's address: when no answer comes, the service may
// have it all the same. False: the disk is full.
bool noteSending(const std::string& user, const std::string& folder, const std::string& address) {
  return StorymintGlobalDb.runAll([&] {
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

// By what the services know the book of this folder, if it has been sent. The title may have changed since,
// as long as nobody has heard that it has arrived. Older apps have noted no address, and may have left the
// row of a deleted book.
std::optional<Json> markOf(const std::string& user, const std::string& folder) {
  for (auto& row : StorymintGlobalDb.rows(
           "SELECT objectId, field2 FROM CreatedBooksStats WHERE field1 = ? AND title = ? AND field2 <> ''",
           {user, folder}))
    return row["objectId"].empty() ? with("username", user, "bookXml", row["field2"])
                                   : with("username", user, "objectId", row["objectId"]);
  return std::nullopt;
}

// From now on the list of the child's books tells what becomes of it, whichever book is open by now.
void noteSubmitted(const std::string& user, const std::string& folder, const Json& submitted) {
  parseHandlerCreator->onPublishWriteBookStats(user, folder, submitted);
  if (!creator::markPublished(projectOf(user, folder), true)) toast->show(makeRoom(), 5200ms);
}

// What the services have of a book: under its mark, or else under its title.
AwaitedReply submittedAs(std::string user, std::string folder, Json ofTitle) {
  const Reply marked = co_await query("BooksCreated", markOf(user, folder).value_or(ofTitle), 1);
  if (marked.failed() || !marked.first().is_null()) co_return marked;
  co_return co_await query("BooksCreated", ofTitle, 1);
}

// Makes the record of a book whose archive has got this address, or of the next version when it is `known`.
AwaitedReply recorded(Json known, Json ofTitle, creator::BookDetails book, Json address) {
  Json fields =
      with("description", book.bookDescription, "category", book.bookCategory, "language", book.bookLanguage,
           "status", "Uploaded", "comments", "", "bookXml", address, "bookVersion", 1);
  if (known.is_null()) {
    Json first = ofTitle;
    first.update(fields);
    first.update(with("isFree", true, "bookType", book.bookType));
    const Reply created = co_await createObject("BooksCreated", first);
    if (created.error != "Somebody else has just done the same.") co_return created;
    // Another tablet of hers had the same thought: this is the next version then.
    const Reply theirs = co_await query("BooksCreated", ofTitle, 1);
    if (theirs.first().is_null()) co_return created;
    known = theirs.first();
  }
  fields["bookVersion"] = int(numberAt(known, "bookVersion").value_or(0)) + 1;
  // An old one may be longer than the services take by now.
  if (textAt(known, "title") != book.ActualProjectName) fields["title"] = book.ActualProjectName;
  co_return co_await updateObject("BooksCreated", textAt(known, "objectId"), fields);
}

Chain submit(Path archive, std::string folder) {
  const Submitting underWay(archive);
  const std::string user = app::user().name();
  const creator::BookDetails book = creator::book;
  const Json ofTitle = with("username", user, "title", book.ActualProjectName);
  const auto isHere = [user] { return app::user().name() == user; };  // else it is nobody's business
  const auto failed = [=](const Reply& reply) {
    if (!isHere()) return;
    toast->show(reply.refused ? reply.error : "Error: Network Error. Please try again later...", 3000ms);
  };
  const auto tell = [=](const std::string& message) {
    if (isHere()) creator::showMsg(message, "none", {folder});
  };

  const Reply found = co_await submittedAs(user, folder, ofTitle);
  if (found.failed()) co_return failed(found);
  const Json known = found.first();
  const std::string inStore = textAt(known, "bpobjectId");
  const auto sentFrom = parseHandlerCreator->folderOf(user, known);
  // Then it may be this book, sent from another tablet, or one that only has the same title.
  const bool isUnsure = !sentFrom && !book.isBookPublished;
  bool isAnother = sentFrom && *sentFrom != folder;
  if (isUnsure && !inStore.empty()) {  // the store would ignore what is sent now
    const Reply published = co_await query("BooksPublished", with("objectId", inStore), 1);
    if (published.failed()) co_return failed(published);
    isAnother = isInStore(published.first());
  }
  if (isAnother) {
    // Once, the later of the two was taken for the next version of the other, and its title couldn't change.
    if (!creator::markPublished(projectOf(user, folder), false)) toast->show(makeRoom(), 5200ms);
    co_return tell("You have already sent another book with the same title - \"" + book.ActualProjectName +
                   "\".\nPlease enter some other title of the book, and publish it then.");
  }
  // No answer has told of it, and its address won't do any more once another archive has been sent.
  if (sentFrom && !book.isBookPublished) noteSubmitted(user, folder, known);
  const bool isReviewed = textAt(known, "status") == "Reviewing";
  if (isReviewed && isUnsure)
    co_return tell("A book with the same title - \"" + book.ActualProjectName +
                   "\" - is currently being reviewed by Jubra N Grow Store team.\nPlease enter some other "
                   "title. If this is a new version of that book, please wait till it is reviewed.");
  if (isReviewed) {
    parseHandlerCreator->queryBooksStatsSinceLast();  // else the list may still say what was before
    co_return tell(
        "This book is currently being reviewed by Jubra N Grow Store team.\nPlease wait till the status of "
        "this book changes from Reviewing to some other status - in \"Open Existing Book\" page");
  }

  const Reply file = co_await uploaded(folder + ".zip", archive);
  if (file.failed()) co_return failed(file);
  if (!noteSending(user, folder, file.result)) co_return toast->show(makeRoom(), 5200ms);
  const Reply stored = co_await recorded(known, ofTitle, book, file.result);
  if (stored.failed()) co_return failed(stored);
  noteSubmitted(user, folder, with("objectId", textAt(stored.result, "objectId"), "status", "Uploaded"));
  if (!isHere()) co_return;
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
