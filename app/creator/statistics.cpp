// The store's data about the child's books.
#include <algorithm>

#include "app/creator/books.h"
#include "app/creator/parsehandler.h"
#include "app/parse/parsehandler.h"
#include "app/parse/review.h"
#include "app/parse/tasks.h"
#include "app/user.h"

namespace app {

using namespace cloud;

namespace {

// Saves the data of a submitted book. `folder`: its folder on this device. `isSubmitted`: it was sent just
// now, so the editors' comments on an older version are obsolete. The app recognizes a submitted book by its
// row in the table CreatedBooksStats, so a transaction makes sure that the row is never missing.
bool saveBook(const std::string& user, const std::string& folder, const Json& book,
              bool isSubmitted = false) {
  const std::string id = textAt(book, "objectId"), comments = textAt(book, "comments");
  auto known = StorymintGlobalDb.rows("SELECT message FROM CreatedBooksStats WHERE objectId = ?", {id});
  return StorymintGlobalDb.runTransaction([&] {
    // After its first upload, a book has a row without `objectId` until the services' reply arrives. The new
    // row takes over the URL of the uploaded archive (`field2`) from that row.
    if (known.empty())
      StorymintGlobalDb.run(
          "INSERT INTO CreatedBooksStats (objectId, hasSeen, field2) SELECT ?, 'false', (SELECT field2 FROM "
          "CreatedBooksStats WHERE title = ? AND field1 = ? AND objectId = '')",
          {id, folder, user});
    // Deletes the row without `objectId`, and the row of a deleted book that had the same folder.
    StorymintGlobalDb.run("DELETE FROM CreatedBooksStats WHERE title = ? AND field1 = ? AND objectId <> ?",
                          {folder, user, id});
    if (isSubmitted || known.empty() || (!comments.empty() && comments != known.front()["message"]))
      StorymintGlobalDb.run("UPDATE CreatedBooksStats SET message = ?, hasSeen = 'false' WHERE objectId = ?",
                            {comments, id});
    StorymintGlobalDb.run(
        "UPDATE CreatedBooksStats SET bpobjectId = ?, status = ?, title = ?, editorRating = ?, field1 = ? "
        "WHERE objectId = ?",
        {textAt(book, "bpobjectId"), textAt(book, "status"), folder, textAt(book, "editorRating"), user, id});
    return true;
  });
}

// `published`: the book's record in the store, if any.
void saveStatistics(const std::string& id, const Json& published) {
  auto count = [&](const char* name) { return numberAt(published, name).value_or(0); };
  StorymintGlobalDb.run(
      "UPDATE CreatedBooksStats SET downloads = ?, rating = ?, numUsersRated = ? WHERE objectId = ?",
      {count("downloadCount"), count("ratingVal"), count("numUsersRated"), id});
}

// Replaces the message that says that the book is in the store.
const std::string removedFromStore =
    "Your book is not in Jubra N Grow Store any more. You can make it better, and send it again by using "
    "\"Publish\" button.";

// Returns the local book that was submitted as `submitted`, or nullptr if it isn't on this device.
const creator::KnownBook* findLocalBook(const std::vector<creator::KnownBook>& books, const std::string& user,
                                        const Json& submitted) {
  // The folder is more reliable than the title: another book may have got the same title since.
  const auto sentFrom = parseHandlerCreator->folderOf(user, submitted);
  auto found = std::ranges::find_if(books, [&](auto& book) {
    return sentFrom
               ? book.folder == *sentFrom
               : book.details.isBookPublished && book.details.ActualProjectName == textAt(submitted, "title");
  });
  return found == books.end() ? nullptr : &*found;
}

int submissionCount = 0;  // since the app's start

DetachedTask queryStats(std::string user) {
  const int before = submissionCount;
  const Reply created = co_await query("BooksCreated", with("username", user));
  if (created.failed()) co_return;
  if (!created.result.empty()) {
    const Reply published = co_await query("BooksPublished", with("username", user));
    if (published.failed()) co_return;
    // If a book was submitted in the meantime, the replies may be about its older version. Then both are
    // requested again.
    if (submissionCount != before) co_return (void) queryStats(user);
    const auto localBooks = creator::booksIn("Project/" + user + "/");
    StorymintGlobalDb.runTransaction([&] {
      for (Json book : created.result) {
        const auto* local = findLocalBook(localBooks, user, book);
        if (!local) continue;
        auto inStore = std::ranges::find(published.result, textAt(book, "bpobjectId"),
                                         [](auto& record) { return textAt(record, "objectId"); });
        if (inStore != published.result.end() && !isInStore(*inStore) && book["status"] == "Published")
          book.update(with("status", "UnPublished", "comments", removedFromStore));
        if (!saveBook(user, local->folder, book)) return false;
        saveStatistics(textAt(book, "objectId"), inStore == published.result.end() ? Json() : *inStore);
      }
      return true;
    });
  }
  gAppGlobalData["booksStatsPollFreqLastQueryTime"] = unixTime();
  gAppGlobalData["booksStatsPolledFor"] = user;
  parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
}

}  // namespace

void CreatorClient::onPublishWriteBookStats(const std::string& user, const std::string& projectFolder,
                                            const Json& submitted) {
  ++submissionCount;
  saveBook(user, projectFolder, submitted, true);
}

void CreatorClient::queryBooksStatsSinceLast() { queryStats(user().name()); }

std::optional<BookStats> CreatorClient::getBookStats(const std::string& projectFolder) const {
  auto rows = StorymintGlobalDb.rows("SELECT * FROM CreatedBooksStats WHERE title = ? AND field1 = ?",
                                     {projectFolder, user().name()});
  if (rows.empty()) return std::nullopt;
  auto& row = rows.front();
  auto number = [&](const char* column) { return parseNumber(row[column]).value_or(0); };
  return BookStats{.objectId = row["objectId"],
                   .status = row["status"],
                   .message = row["message"],
                   .editorRating = row["editorRating"],
                   .hasSeen = row["hasSeen"] != "false",
                   .rating = number("rating"),
                   .numUsersRated = number("numUsersRated"),
                   .downloads = number("downloads")};
}

}  // namespace app
