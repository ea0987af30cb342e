// Shows the events of a review in the live client.
#include "app/parse/review.h"

#include "app/main.h"
#include "app/parse/parts.h"
#include "app/progress.h"
#include "app/toast.h"

namespace app {
namespace {

using News = ReviewNews;

std::string codeOf(News::Operation operation) {
  switch (operation) {
    case News::sync:
      return "ReviewModequeryNewUploadedBooksByEditor";
    case News::reviewers:
      return "GetReviewersSuccess";
    case News::assignment:
      return "ReviewModeassignToReviewerByEditor";
    case News::verdict:
      return "reviewDoneByReviewer";
    case News::rejection:
      return "ReviewModeRejectBookByEditor";
    case News::approval:
      return "ReviewModeApproveBookByEditor";
    case News::packing:
      return "Project saved succesfully.";
  }
  return "";
}

std::string inWrongState(const std::string& operation, const Json& book) {
  return "Failed  to " + operation + " book with objectId = " + textAt(book, "objectId") +
         " to the reviewer because its current reviewstatus is incorrect. ReviewStatus = " +
         textAt(book, "reviewstatus");
}

const std::string continuedElsewhere =
    "Somebody has continued the review of this book. Please sync the books.";

std::string messageOf(const News& news) {
  if (news.step == News::notEditor) return "This function can only be called for a user with editor role";
  if (news.step == News::notReviewer) return "This function can only be called for a user with reviewer role";
  if (news.operation == News::packing) return "Failed saving project, please save again.";
  if (news.step == News::pack) return "This book could not be packed. " + freeSpaceHint();
  if (news.step == News::unread)
    return (ReviewedBook(news.with).hasLocalCopy() ? "There is a newer version of this book."s
                                                   : "The author has sent a newer version of this book."s) +
           " Please sync the books and read it.";
  if (news.step == News::conflict) return continuedElsewhere;
  if (news.step == News::upload && !textAt(news.with, "quotaMessage").empty())
    return "ERROR - This book could not be sent. " + textAt(news.with, "quotaMessage");
  if (news.operation == News::rejection && news.step == News::inStore)
    return "This book is in the store already. Please approve it once more.";
  if (news.step == News::state && (news.operation == News::rejection || news.operation == News::verdict))
    return continuedElsewhere;
  if (news.operation == News::rejection) return "Failed to reject book try again";
  if (news.operation == News::verdict &&
      (news.step == News::input || news.step == News::noVerdict || news.step == News::wrongVerdict))
    return "Please write a comment for the author first.";
  if (news.operation == News::verdict) return "Failed to approve/reject the book please try again.";

  const bool isApproval = news.operation == News::approval;
  switch (news.step) {
    case News::input:
      return "This book can't be published: the name of its author or file is not valid.";
    case News::state:
      if (isApproval)
        return inWrongState("approve", news.with) + ". Book status = " + textAt(news.with, "status");
      return inWrongState("assign", news.with);
    case News::list:
      if (news.operation == News::sync) return "Failed to connect to the server. Please retry again ...";
      if (news.error.empty()) return "There is no reviewer yet.";
      return "ERROR - Failed to get the list of reviewers. Please try again.";
    case News::fetch:
      return "ERROR - Failed to fetch the book \"" + textAt(news.with, "title") + "\". Please try again.";
    case News::book:
      return "Failed to getObject. Error - " + news.error;
    case News::upload:
      return "Failed to uploadFile to S3. Error - " + news.error;
    case News::update:
      if (news.operation == News::sync) return "Not able to connect to the server. Please retry ...";
      if (isApproval) return "Updating status in booksCreatedClassName Class failed - " + news.error;
      return "Failed to updateObject. Error - " + news.error;
    case News::storeBook:
      return "Failed to getObjects from published class. Error = " + news.error;
    case News::sameVersion:
      return "This book already exists with same version number from same author - so ignoring it.";
    case News::count:
      return "Failed to get total number of published books. Error = " + news.error;
    case News::author:
      return "Failed to get author's fullname";
    case News::create:
      return "onCreateBook failed - " + news.error;
    case News::package:
      return "ERROR: Book zip file could not be uploaded: " + news.error + " Please try again.";
    case News::icon:
      return "ERROR: Book icon file could not be uploaded: " + news.error + " Please try again.";
    default:
      return "";
  }
}

}  // namespace

void endReviewDialog(const ReviewNews& news) {
  if (news.step == News::done)
    stopProgressDialog(codeOf(news.operation), {.payload = news.with});
  else
    stopProgressDialog(messageOf(news));
}

void showSyncMessages(const ReviewNews& news) {
  if (news.step == News::savedCorrections)
    toast->show("The review of " + textAt(news.with, "title") +
                    " has continued without your corrections. They are in \"Open Existing Book\".",
                7s);
  if (news.step == News::bothLetters)
    toast->show(
        "The feedback on \"" + textAt(news.with, "title") +
            "\" was also written on another device. Both texts are there now: please make one of them.",
        7s);
  if (news.step == News::damaged)
    toast->show("ERROR - Books that can't be opened were left out: " + news.with.dump(), 5000ms);
  if (news.step == News::tooMany) toast->show("Not all books could be saved. " + freeSpaceHint(), 5000ms);
}

}  // namespace app
