// The lines that the older cloud clients (generations.h) write to the log while submitted books are reviewed.
#pragma once

#include <span>
#include <variant>

#include "app/parse/review.h"

namespace app {

// The texts can contain placeholders. Most of them stand for the data that comes with an event, for example a
// book: "{title}" is its field `title`, "{}" all of the data, "{count}" the number of its entries, and
// "{archive}" the name of the book's archive. "{error}" is the error, and "{rule}" a horizontal line.
struct ReviewLine {
  using Event = std::variant<ReviewResult::Code, ReviewProgress::Step>;
  ReviewOperation operation;
  Event event;
  std::string text;
  std::string failed = "";  // replaces `text` if there is an error
  std::string each = "";    // printed for each record of a list
};

// Write the line for an event to the log. If `lines` has none for this event, the line that all older clients
// share is used. If there is no such line either, nothing is written.
void logReview(std::span<const ReviewLine> lines, const ReviewResult& result);
void logReview(std::span<const ReviewLine> lines, const ReviewProgress& progress);

}  // namespace app
