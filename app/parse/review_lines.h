// The news of a review as lines of the log, for the older clients.
#pragma once

#include <span>

#include "app/parse/review.h"

namespace app {

// "{title}" stands for a field of what the news come with, "{}" for all of it, "{count}" for its length,
// "{archive}" for the name of the book's archive, "{error}" for the error, and "{rule}" for a line across.
struct ReviewLine {
  ReviewNews::Task task;
  ReviewNews::Step step;
  std::string text;
  std::string failed = "";  // in its place when there is an error
  std::string each = "";    // follows for each record of a list
};

// What isn't among the lines may be among those that all of them have; else the log stays silent.
void logReview(std::span<const ReviewLine> lines, const ReviewNews& news);

}  // namespace app
