// What the list of books says of a book.
#pragma once

#include "app/creator/books.h"
#include "app/creator/parsehandler.h"

namespace app::creator {

struct Cell {
  std::string shows = "-", message{};
};
struct BookRow {
  Cell status, editor, readers, downloads;
  std::string objectId = "none";  // the news that a touch on the status shows for the first time
  std::string editorRating = "none";
};
bool isLiveInStore(const KnownBook& known);  // so that asking for its figures makes sense
BookRow describe(const KnownBook& known, const std::optional<BookStats>& stats);

}  // namespace app::creator
