// Log lines for the events of a review, for the older clients.
#pragma once

#include <span>
#include <variant>

#include "app/parse/review.h"

namespace app {

// Placeholders in the texts: "{title}" is a field of the event's `with`, "{}" all of `with`, "{count}" its
// length, "{archive}" the name of the book's archive, "{error}" the error, and "{rule}" a horizontal line.
struct ReviewLine {
  using Event = std::variant<ReviewResult::Code, ReviewProgress::Step>;
  ReviewOperation operation;
  Event event;
  std::string text;
  std::string failed = "";  // replaces `text` if there is an error
  std::string each = "";    // printed for each record of a list
};

// Log an event with its line in `lines`, or else with the line that the older clients share. Without a
// line they log nothing.
void logReview(std::span<const ReviewLine> lines, const ReviewResult& result);
void logReview(std::span<const ReviewLine> lines, const ReviewProgress& progress);

}  // namespace app
