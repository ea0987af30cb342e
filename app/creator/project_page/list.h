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
  // The id of the record that contains the store's message about the book, until the child has read the
  // message. Otherwise "none".
  std::string objectId = "none";
  // The editors' rating of the book, or "none". If there is a rating, a touch on the cell `editor` shows it
  // instead of the cell's message.
  std::string editorRating = "none";
};
bool mayHaveNewStats(const KnownBook& known);  // whether to ask the store for data about the book
BookRow describe(const KnownBook& known, const std::optional<BookStats>& stats);

}  // namespace app::creator
