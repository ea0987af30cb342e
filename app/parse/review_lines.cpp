#include "app/parse/review_lines.h"

#include <algorithm>

#include "app/main.h"

namespace app {
namespace {

using News = ReviewNews;

const std::string newerVersion = "There is a newer version of the book with objectId = {objectId}",
                  conflictLine = "Somebody else has gone on with this book.";

const ReviewLine commonLines[] = {
    {News::sync, News::noOwnBooks,
     "ReviewModeonSyncQuery: -  Zero books where I am the editor.  I can go on holiday now :-)"},
    {News::sync, News::notMoved, "ReviewModeupdateObjectNext - Network error!"},
    {News::sync, News::movingAgain,
     "ReviewModeupdateObjectNext: Trying to update the object again. Retry count = {}"},
    {News::sync, News::movingNoMore, "ReviewModeupdateObjectNext: Bailing out...."},
    {News::sync, News::savedCorrections, "The corrections of {title} are among your own books now"},
    {News::sync, News::bothLetters, "The feedback on {title} contains two letters now"},
    {News::sync, News::notEditor,
     "ReviewModequerySyncByEditor: This function can only be called for a user with editor role"},
    {News::sync, News::notReviewer,
     "ReviewModequerySyncByReviewer: This function can only be called for a user with reviewer role"},
    {News::reviewers, News::list,
     "ReviewModeonGetReviewersQuery: -  Zero reviewers found. Hmm - looks like I need to do all the work",
     "ReviewModeonGetReviewersQuery: Failed to query. Error - {error}"},
    {News::rejection, News::notEditor,
     "ReviewModeRejectBookByEditor: This function can only be called for a user with editor role"},
    {News::assignment, News::unread, newerVersion},
    {News::verdict, News::unread, newerVersion},
    {News::rejection, News::unread, newerVersion},
    {News::approval, News::unread, newerVersion},
    {News::assignment, News::conflict, conflictLine},
    {News::verdict, News::conflict, conflictLine},
    {News::rejection, News::conflict, conflictLine},
    {News::approval, News::conflict, conflictLine},
    {News::rejection, News::inStore, "The book with objectId = {objectId} is in the store already"},
    {News::verdict, News::notReviewer,
     "ReviewModereviewDoneByReviewer: This function can only be called for a user with reviewer role"},
    {News::verdict, News::noVerdict,
     "ReviewModereviewDoneByReviewer: You have not selected the bookstatus - Approved or Rejected."},
    {News::verdict, News::wrongVerdict,
     "ReviewModereviewDoneByReviewer: You have not selected the correct bookstatus. It can be only Approved "
     "or Rejected."},
    {News::verdict, News::input,
     "ReviewModereviewDoneByReviewer: You have not entered the comments to be sent to the author."},
    {News::packing, News::done, "Zip creation done ..."},
    {News::packing, News::pack, "Zip Error"}};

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

const ReviewLine* find(std::span<const ReviewLine> lines, const News& news) {
  auto line = std::ranges::find_if(
      lines, [&](auto& line) { return line.operation == news.operation && line.step == news.step; });
  return line == lines.end() ? nullptr : &*line;
}

}  // namespace

void logReview(std::span<const ReviewLine> lines, const ReviewNews& news) {
  const ReviewLine* line = find(lines, news);
  if (!line) line = find(commonLines, news);
  if (!line) return;
  printLines(news.error.empty() || line->failed.empty() ? line->text : line->failed, news.with, news.error);
  if (news.error.empty() && !line->each.empty())
    for (auto& record : news.with) printLines(line->each, record);
}

}  // namespace app
