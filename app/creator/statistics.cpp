// What the store says of the child's books.
#include <algorithm>

#include "app/creator/books.h"
#include "app/creator/parsehandler.h"
#include "app/parse/chain.h"
#include "app/parse/parsehandler.h"
#include "app/parse/review.h"
#include "app/user.h"

namespace app {

using namespace cloud;

namespace {

// `folder`: where the book lies on this device. `isSubmitted`: a moment ago, so that what the editors said of
// an older version no longer counts. All of it or nothing: by its row a book is known to be the child's own.
bool write(const std::string& user, const std::string& folder, const Json& book, bool isSubmitted = false) {
  const std::string id = textAt(book, "objectId"), comments = textAt(book, "comments");
  auto known = StorymintGlobalDb.rows("SELECT message FROM CreatedBooksStats WHERE objectId = ?", {id});
  return StorymintGlobalDb.runAll([&] {
    if (known.empty())  // perhaps it has been sent without hearing of it
      StorymintGlobalDb.run(
          "INSERT INTO CreatedBooksStats (objectId, hasSeen, field2) SELECT ?, 'false', (SELECT field2 FROM "
          "CreatedBooksStats WHERE title = ? AND field1 = ? AND objectId = '')",
          {id, folder, user});
    // The child may have deleted an earlier book of this folder.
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

// `published`: the book's place in the store, when it has one.
void writeFigures(const std::string& id, const Json& published) {
  auto count = [&](const char* name) { return numberAt(published, name).value_or(0); };
  StorymintGlobalDb.run(
      "UPDATE CreatedBooksStats SET downloads = ?, rating = ?, numUsersRated = ? WHERE objectId = ?",
      {count("downloadCount"), count("ratingVal"), count("numUsersRated"), id});
}

// In place of the letter that says that the book is there.
const std::string takenOut =
    "Your book is not in Jubra N Grow Store any more. You can make it better, and send it again by using "
    "\"Publish\" button.";

int submissions = 0;  // since the start

Chain askForStats(std::string user) {
  const int before = submissions;
  const Reply created = co_await query("BooksCreated", with("username", user));
  if (created.failed()) co_return;
  if (!created.result.empty()) {
    const Reply published = co_await query("BooksPublished", with("username", user));
    if (published.failed()) co_return;
    // What has come tells of an older version.
    if (submissions != before) co_return (void) askForStats(user);
    const auto mine = creator::booksIn("Project/" + user + "/");
    StorymintGlobalDb.runAll([&] {
      for (Json book : created.result) {
        // Another one may have the same title by now, and she may have opened it while this one went.
        const auto sentFrom = parseHandlerCreator->folderOf(user, book);
        auto local = std::ranges::find_if(mine, [&](auto& one) {
          return sentFrom
                     ? one.folder == *sentFrom
                     : one.details.isBookPublished && one.details.ActualProjectName == textAt(book, "title");
        });
        if (local == mine.end()) continue;  // it was sent from another device
        auto inStore = std::ranges::find(published.result, textAt(book, "bpobjectId"),
                                         [](auto& one) { return textAt(one, "objectId"); });
        if (inStore != published.result.end() && !isInStore(*inStore) && book["status"] == "Published")
          book.update(with("status", "UnPublished", "comments", takenOut));
        if (!write(user, local->folder, book)) return false;
        writeFigures(textAt(book, "objectId"), inStore == published.result.end() ? Json() : *inStore);
      }
      return true;
    });
  }
  gAppGlobalData["booksStatsPollFreqLastQueryTime"] = clockTime();
  gAppGlobalData["booksStatsPolledFor"] = user;
  parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
}

}  // namespace

void CreatorClient::onPublishWriteBookStats(const std::string& user, const std::string& projectFolder,
                                            const Json& submitted) {
  ++submissions;
  write(user, projectFolder, submitted, true);
}

void CreatorClient::queryBooksStatsSinceLast() { askForStats(user().name()); }

std::optional<BookStats> CreatorClient::getBookStats(const std::string& projectFolder) const {
  auto rows = StorymintGlobalDb.rows("SELECT * FROM CreatedBooksStats WHERE title = ? AND field1 = ?",
                                     {projectFolder, user().name()});
  if (rows.empty()) return std::nullopt;
  auto& row = rows.front();
  auto number = [&](const char* column) { return textNumber(row[column]).value_or(0); };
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
