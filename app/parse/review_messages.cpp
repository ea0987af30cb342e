// Reports the review of submitted books to the user. When an operation ends, closes the busy dialog with a
// result code, which a screen handles, or with a message. Shows some events of a sync as message bubbles.
#include "app/parse/review.h"

#include "app/parse/parts.h"
#include "app/progress.h"
#include "app/toast.h"

namespace app {
namespace {

using Operation = ReviewOperation;
using Result = ReviewResult;
using Progress = ReviewProgress;

std::string codeOf(Operation operation) {
  switch (operation) {
    case Operation::sync:
      return "ReviewModequeryNewUploadedBooksByEditor";
    case Operation::reviewers:
      return "GetReviewersSuccess";
    case Operation::assignment:
      return "ReviewModeassignToReviewerByEditor";
    case Operation::verdict:
      return "reviewDoneByReviewer";
    case Operation::rejection:
      return "ReviewModeRejectBookByEditor";
    case Operation::approval:
      return "ReviewModeApproveBookByEditor";
    case Operation::packing:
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

std::string messageOf(const Result& result) {
  using enum Operation;
  using enum Result::Code;
  const auto& [operation, code, error, with] = result;
  if (code == notEditor) return "This function can only be called for a user with editor role";
  if (code == notReviewer) return "This function can only be called for a user with reviewer role";
  if (operation == packing) return "Failed saving project, please save again.";
  if (code == notPacked) return "This book could not be packed. " + freeSpaceHint();
  if (code == outdated)
    return (ReviewedBook(with).hasLocalCopy() ? "There is a newer version of this book."s
                                              : "The author has sent a newer version of this book."s) +
           " Please sync the books and read it.";
  if (code == conflict) return continuedElsewhere;
  if (code == notUploaded && !textAt(with, "quotaMessage").empty())
    return "ERROR - This book could not be sent. " + textAt(with, "quotaMessage");
  if (code == alreadyInStore) return "This book is in the store already. Please approve it once more.";
  if (operation == rejection)
    return code == wrongState ? continuedElsewhere : "Failed to reject book try again";
  if (operation == verdict) {
    if (code == wrongState) return continuedElsewhere;
    if (code == invalidInput || code == noVerdict || code == wrongVerdict)
      return "Please write a comment for the author first.";
    return "Failed to approve/reject the book please try again.";
  }

  switch (code) {
    case invalidInput:
      return "This book can't be published: the name of its author or file is not valid.";
    case wrongState:
      if (operation == approval)
        return inWrongState("approve", with) + ". Book status = " + textAt(with, "status");
      return inWrongState("assign", with);
    case noList:
      if (operation == sync) return "Failed to connect to the server. Please retry again ...";
      if (error.empty()) return "There is no reviewer yet.";
      return "ERROR - Failed to get the list of reviewers. Please try again.";
    case notFetched:
      return "ERROR - Failed to fetch the book \"" + textAt(with, "title") + "\". Please try again.";
    case noBook:
      return "Failed to getObject. Error - " + error;
    case notUploaded:
      return "Failed to uploadFile to S3. Error - " + error;
    case notUpdated:
      if (operation == sync) return "Not able to connect to the server. Please retry ...";
      if (operation == approval) return "Updating status in booksCreatedClassName Class failed - " + error;
      return "Failed to updateObject. Error - " + error;
    case noStoreRecord:
      return "Failed to getObjects from published class. Error = " + error;
    case sameVersion:
      return "This book already exists with same version number from same author - so ignoring it.";
    case noCount:
      return "Failed to get total number of published books. Error = " + error;
    case noAuthor:
      return "Failed to get author's fullname";
    case notPlaced:
      return "onCreateBook failed - " + error;
    case packageNotSent:
      return "ERROR: Book zip file could not be uploaded: " + error + " Please try again.";
    case iconNotSent:
      return "ERROR: Book icon file could not be uploaded: " + error + " Please try again.";
    default:
      return "";
  }
}

}  // namespace

void endReviewDialog(const ReviewResult& result) {
  if (result.code == Result::done)
    stopProgressDialog(codeOf(result.operation), {.payload = result.with});
  else
    stopProgressDialog(messageOf(result));
}

void showSyncMessages(const ReviewProgress& progress) {
  if (progress.step == Progress::savedCorrections)
    toast->show("The review of " + textAt(progress.with, "title") +
                    " has continued without your corrections. They are in \"Open Existing Book\".",
                7s);
  if (progress.step == Progress::bothLetters)
    toast->show(
        "The feedback on \"" + textAt(progress.with, "title") +
            "\" was also written on another device. Both texts are there now: please make one of them.",
        7s);
  if (progress.step == Progress::damaged)
    toast->show("ERROR - Books that can't be opened were left out: " + progress.with.dump(), 5000ms);
  if (progress.step == Progress::tooMany)
    toast->show("Not all books could be saved. " + freeSpaceHint(), 5000ms);
}

}  // namespace app
