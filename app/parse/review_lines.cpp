#include "app/parse/review_lines.h"

#include <algorithm>

#include "app/main.h"

namespace app {
namespace {

using Operation = ReviewOperation;
using Result = ReviewResult;
using Progress = ReviewProgress;

const std::string newerVersion = "There is a newer version of the book with objectId = {objectId}",
                  conflictLine = "Somebody else has gone on with this book.",
                  packed = "Zip creation done ...", notPacked = "Zip Error";

const ReviewLine commonLines[] = {
    {Operation::sync, Progress::noOwnBooks,
     "ReviewModeonSyncQuery: -  Zero books where I am the editor.  I can go on holiday now :-)"},
    {Operation::sync, Progress::notMoved, "ReviewModeupdateObjectNext - Network error!"},
    {Operation::sync, Progress::movingAgain,
     "ReviewModeupdateObjectNext: Trying to update the object again. Retry count = {}"},
    {Operation::sync, Progress::movingNoMore, "ReviewModeupdateObjectNext: Bailing out...."},
    {Operation::sync, Progress::savedCorrections, "The corrections of {title} are among your own books now"},
    {Operation::sync, Progress::bothLetters, "The feedback on {title} contains two letters now"},
    {Operation::sync, Result::notEditor,
     "ReviewModequerySyncByEditor: This function can only be called for a user with editor role"},
    {Operation::sync, Result::notReviewer,
     "ReviewModequerySyncByReviewer: This function can only be called for a user with reviewer role"},
    {Operation::reviewers, Result::noList,
     "ReviewModeonGetReviewersQuery: -  Zero reviewers found. Hmm - looks like I need to do all the work",
     "ReviewModeonGetReviewersQuery: Failed to query. Error - {error}"},
    {Operation::rejection, Result::notEditor,
     "ReviewModeRejectBookByEditor: This function can only be called for a user with editor role"},
    {Operation::assignment, Result::outdated, newerVersion},
    {Operation::verdict, Result::outdated, newerVersion},
    {Operation::rejection, Result::outdated, newerVersion},
    {Operation::approval, Result::outdated, newerVersion},
    {Operation::assignment, Result::conflict, conflictLine},
    {Operation::verdict, Result::conflict, conflictLine},
    {Operation::rejection, Result::conflict, conflictLine},
    {Operation::approval, Result::conflict, conflictLine},
    {Operation::rejection, Result::alreadyInStore,
     "The book with objectId = {objectId} is in the store already"},
    {Operation::verdict, Result::notReviewer,
     "ReviewModereviewDoneByReviewer: This function can only be called for a user with reviewer role"},
    {Operation::verdict, Result::noVerdict,
     "ReviewModereviewDoneByReviewer: You have not selected the bookstatus - Approved or Rejected."},
    {Operation::verdict, Result::wrongVerdict,
     "ReviewModereviewDoneByReviewer: You have not selected the correct bookstatus. It can be only Approved "
     "or Rejected."},
    {Operation::verdict, Result::invalidInput,
     "ReviewModereviewDoneByReviewer: You have not entered the comments to be sent to the author."},
    {Operation::packing, Result::done, packed},
    {Operation::packing, Result::notPacked, notPacked},
    {Operation::packing, Progress::packed, packed},
    {Operation::packing, Progress::notPacked, notPacked}};

std::string valueOf(const std::string& name, const Json& about, const std::string& error) {
  if (name == "error") return error;
  if (name == "rule") return std::string(71, '-');
  if (name == "count") return std::to_string(about.size());
  if (name == "archive") return ReviewedBook(about).archive;
  return name.empty() ? textAt(cloud::with("all", about), "all") : textAt(about, name);
}

void printLines(const std::string& text, const Json& about, const std::string& error = "") {
  std::string filled;
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t open = std::min(text.find('{', at), text.size()), close = text.find('}', open);
    filled += text.substr(at, open - at);
    if (open < text.size()) filled += valueOf(text.substr(open + 1, close - open - 1), about, error);
    at = open < text.size() ? close + 1 : open;
  }
  for (auto& line : split(filled, "\n")) print(line);
}

const ReviewLine* find(std::span<const ReviewLine> lines, Operation operation, ReviewLine::Event event) {
  auto line = std::ranges::find_if(
      lines, [&](auto& line) { return line.operation == operation && line.event == event; });
  return line == lines.end() ? nullptr : &*line;
}

template <class ResultOrProgress>
void log(std::span<const ReviewLine> lines, const ResultOrProgress& about, ReviewLine::Event event) {
  const ReviewLine* line = find(lines, about.operation, event);
  if (!line) line = find(commonLines, about.operation, event);
  if (!line) return;
  printLines(about.error.empty() || line->failed.empty() ? line->text : line->failed, about.with,
             about.error);
  if (about.error.empty() && !line->each.empty())
    for (auto& record : about.with) printLines(line->each, record);
}

}  // namespace

void logReview(std::span<const ReviewLine> lines, const ReviewResult& result) {
  log(lines, result, result.code);
}
void logReview(std::span<const ReviewLine> lines, const ReviewProgress& progress) {
  log(lines, progress, progress.step);
}

}  // namespace app
