// The texts of a row in the list of books.
#pragma once

#include "app/creator/books.h"
#include "app/creator/parsehandler.h"

namespace app::creator {

struct BookRow {
  struct Cell {
    std::string text = "-", message{};  // the message appears when the cell is touched
  };
  Cell status, editor, readers, downloads;
  std::string objectId = "none";  // of the statistics if their message is unread
  std::string editorRating = "none";
};
bool mayHaveNewStats(const KnownBook& known);  // whether to query the store's data about it
BookRow describe(const KnownBook& known, const std::optional<BookStats>& stats);

}  // namespace app::creator
