// A book on its way to the store's editors.
#include "app/creator/files.h"
#include "app/creator/parsehandler.h"
#include "app/creator/project_page.h"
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

// From now on the list of the child's books tells what becomes of it.
void noteSubmitted(const std::string& folder, const Json& submitted) {
  parseHandlerCreator->onPublishWriteBookStats(folder, submitted);
  if (projectName != folder) return;  // the child has gone on to another book
  creator::book.isBookPublished = true;
  creator::globalSaveProject();
}

// The store knows a book by its author and title, but here two may have the same one. The archive's name
// tells them apart.
bool isAnother(const Json& submitted, const std::string& folder) {
  const std::string sent = ReviewedBook(submitted).folder;
  return !sent.empty() && sent.substr(sent.find('-') + 1) != folder;
}

Chain submit(Path archive, std::string folder) {
  const Submitting underWay(archive);
  const std::string user = app::user().name();
  const auto failed = [](const Reply& reply) {
    toast->show(reply.refused ? reply.error : "Error: Network Error. Please try again later...", 3000ms);
  };
  const creator::BookDetails book = creator::book;
  const Reply known =
      co_await query("BooksCreated", with("username", user, "title", book.ActualProjectName), 1);
  if (known.failed()) co_return failed(known);
  if (!book.isBookPublished && isAnother(known.first(), folder))
    co_return creator::showMsg("You have already sent another book with the same title - \"" +
                                   book.ActualProjectName +
                                   "\".\nPlease enter some other title of the book, and publish it then.",
                               "none", {folder});
  if (textAt(known.first(), "status") == "Reviewing") {
    if (!book.isBookPublished) noteSubmitted(folder, known.first());  // the answer that it is there got lost
    co_return creator::showMsg(
        "This book is currently being reviewed by Jubra N Grow Store team.\nPlease wait till the status of "
        "this book changes from Reviewing to some other status - in \"Open Existing Book\" page",
        "none", {folder});
  }

  const Reply file = co_await uploaded(folder + ".zip", archive);
  if (file.failed()) co_return failed(file);
  Json fields = with("description", book.bookDescription, "category", book.bookCategory, "language",
                     book.bookLanguage, "status", "Uploaded", "comments", "", "bookXml", file.result,
                     "bookVersion", int(numberAt(known.first(), "bookVersion").value_or(0)) + 1);
  Reply stored;
  if (known.first().is_null()) {
    fields.update(
        with("username", user, "title", book.ActualProjectName, "isFree", true, "bookType", book.bookType));
    stored = co_await createObject("BooksCreated", fields);
  } else {
    stored = co_await updateObject("BooksCreated", textAt(known.first(), "objectId"), fields);
  }
  if (stored.failed()) co_return failed(stored);

  fields["objectId"] = textAt(stored.result, "objectId");
  noteSubmitted(folder, fields);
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

}  // namespace app
