// What the store says of the child's books.
#include "app/creator/parsehandler.h"

namespace app {

std::optional<BookStats> CreatorClient::getBookStats(const std::string& projectFolder) const {
  auto rows = StorymintGlobalDb.rows("SELECT * FROM CreatedBooksStats WHERE title = ? AND field1 = ?",
                                     {projectFolder, textAt(usersessiondata, "username")});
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
