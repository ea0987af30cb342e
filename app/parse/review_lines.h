// Log lines for the events of a review, for the older clients.
#pragma once

#include <span>

#include "app/parse/review.h"

namespace app {

// Placeholders in the texts: "{title}" is a field of `ReviewNews::with`, "{}" all of it, "{count}" its
// length, "{archive}" the name of the book's archive, "{error}" the error, and "{rule}" a horizontal line.
struct ReviewLine {
  ReviewNews::Operation operation;
  ReviewNews::Step step;
  std::string text;
  std::string failed = "";  // replaces `text` if there is an error
  std::string each = "";    // printed for each record of a list
};

// Logs an event with its line in `lines`, or else with the line that all clients share. Without a line logs
// nothing.
void logReview(std::span<const ReviewLine> lines, const ReviewNews& news);

}  // namespace app
