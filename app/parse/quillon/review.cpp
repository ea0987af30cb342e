// The review of submitted books in the all-in-one client, an older client for the services. It calls the same
// operations as the app's own client, and writes their events to the log. `lines` has the texts.
#include "app/parse/parsehandler_quillon.h"
#include "app/parse/quillon/lines.h"
#include "app/parse/review_lines.h"

namespace app {
namespace {

using Operation = ReviewOperation;
using Result = ReviewResult;
using Progress = ReviewProgress;

// Pieces shared by the table below. The names in braces are placeholders and stay in the text
// until it is logged. The pieces rely on their edges to join well: editorsOnly begins with a colon
// and follows a bare method name, the prefixes such as assigning end with a colon and a space, and
// wrongState begins with a space and follows a verb. "Failed  to assign" + wrongState reads
// "Failed  to assign book with objectId = ...". `entry` must come before ownEntry and newEntry,
// because the declarators are initialised from left to right.
const std::string editorsOnly = ": This function can only be called for a user with editor role",
                  entry = "title = {title} reviewstatus = {reviewstatus} download status = {status}",
                  ownEntry = "{rule}\n" + entry + "\n", newEntry = "{rule}\n\n" + entry,
                  byReviewer = "ReviewModequerySyncByReviewer: ",
                  assigning = "ReviewModeassignToReviewerByEditor: ",
                  rejecting = "ReviewModeRejectBookByEditor: ", judging = "ReviewModereviewDoneByReviewer: ",
                  approving = "ReviewModeApproveBookByEditor: ", queue = "ReviewModedownloadFileNext: ",
                  fetching = "ReviewModeonFileDownload: ", noQuery = "Failed to query. Error - {error}",
                  noObject = "Failed to getObject. Error - {error}",
                  noUpdate = "Failed to updateObject. Error - {error}",
                  noUpload = "Failed to uploadFile to S3. Error - {error}",
                  uploading = "Now uploading book with objectId = {objectId} to AWS S3.",
                  wrongState =
                      " book with objectId = {objectId} to the reviewer because its current "
                      "reviewstatus is incorrect. ReviewStatus = {reviewstatus}",
                  byHand = "{error} Please do it manually !";

// Maps an event of a review operation to its texts. The key is the operation together with a
// result or a progress value, because the same event is worded differently in each: wrongState has
// four rows, for assignment, rejection, verdict and approval. After the key come the main text,
// the text for a failure and the text for one item of a list. A row that needs the last but not
// the second must pass "" between them, as the list of reviewers does. The table has to stay below
// the strings above, since its rows are built from them at start-up.
const ReviewLine lines[] = {
    {Operation::sync, Progress::ownBooks,
     "ReviewModeonSyncQuery: {count} number of books where I am the editor. Some work to do ....",
     "ReviewModeonSyncQuery: " + noQuery, ownEntry},
    {Operation::sync, Progress::newBooks,
     "ReviewModeonGetUploadedBooksQuery: {count} number of new uploaded books found.",
     "ReviewModeonGetUploadedBooksQuery: " + noQuery, newEntry},
    {Operation::sync, Progress::noNewBooks,
     "ReviewModeonGetUploadedBooksQuery:  Zero new uploaded books found."},
    {Operation::sync, Progress::takenBooks,
     byReviewer + "{count} number of books where I am already working.", byReviewer + noQuery, ownEntry},
    {Operation::sync, Progress::assignedBooks, byReviewer + "{count} number of books newly assigned to me",
     byReviewer + noQuery, ownEntry},
    {Operation::sync, Progress::fetching,
     "Now download each book that is required to be downloaded one-by-one ...."},
    {Operation::sync, Progress::askingServer,
     "\n" + queue +
         "The download location for objectId = {objectId} looks like: "
         "{archive} from File Server"},
    {Operation::sync, Progress::askingStorage,
     queue + "Now downloading reviewed book with objectId = {objectId} from AWS S3"},
    {Operation::sync, Progress::storageAnswered,
     queue + "Successfully downloaded reviewed book with objectId = {objectId} from AWS S3",
     queue + "Failed to downloaded reviewed book with objectId = {objectId} from AWS S3. Error - {error}"},
    {Operation::sync, Progress::fetched,
     fetching + "Successfully downloaded book file for objectId = {objectId}", fetching + "Network error!"},
    {Operation::sync, Progress::fetchingAgain,
     fetching + "Trying to download the book again. Retry count = {}"},
    {Operation::sync, Progress::fetchingNoMore, fetching + "Bailing out...."},
    {Operation::sync, Progress::unpacking, "unzipMoveRename: Unzipping  filename = {archive}"},
    {Operation::sync, Progress::notUnpacked, "unzipMoveRename: Failed to unzip."},
    {Operation::sync, Progress::moved,
     fetching + "Successfully updated book status to {reviewstatus} for objectId = {objectId}",
     fetching + "Failed to update book status to {reviewstatus} for objectId = {objectId} Error = {error}"},

    {Operation::reviewers, Result::notEditor, "ReviewModequeryListofReviewersByEditor" + editorsOnly},
    {Operation::reviewers, Result::done,
     "ReviewModeonGetReviewersQuery: Returned with a list of {count} reviewers.", "",
     "{rule}\nusername = {username}\n"},

    {Operation::assignment, Result::notEditor, "ReviewModeassignToReviewerByEditor" + editorsOnly},
    {Operation::assignment, Result::noBook, assigning + noObject},
    {Operation::assignment, Result::wrongState, assigning + "Failed  to assign" + wrongState},
    {Operation::assignment, Progress::uploading, uploading},
    {Operation::assignment, Progress::uploaded,
     assigning + "Successfully uploaded book with objectId = {objectId} to the AWS S3."},
    {Operation::assignment, Result::notUploaded, assigning + noUpload},
    {Operation::assignment, Result::notUpdated, assigning + noUpdate},
    {Operation::assignment, Result::done,
     assigning + "Successfully assigned book with objectId = {} to the reviewer"},

    {Operation::rejection, Result::noBook, rejecting + noObject},
    {Operation::rejection, Result::wrongState, rejecting + "Failed  to reject" + wrongState},
    {Operation::rejection, Result::notUpdated,
     rejecting + "Failed to reject the book with objectId = {} error = {error}"},
    {Operation::rejection, Result::done, rejecting + "Successfully rejected book with objectId = {}"},

    {Operation::verdict, Result::noBook, judging + noObject},
    {Operation::verdict, Result::wrongState, judging + "Failed  to review" + wrongState},
    {Operation::verdict, Progress::uploading, uploading},
    {Operation::verdict, Progress::uploaded,
     judging + "Successfully uploaded reviewed book with objectId = {objectId} to the AWS S3."},
    {Operation::verdict, Result::notUploaded, judging + noUpload},
    {Operation::verdict, Result::notUpdated, judging + noUpdate},
    {Operation::verdict, Result::done, judging + "Successfully reviewed book with objectId = {}"},

    {Operation::approval, Result::notEditor, "ReviewModeApproveBookByEditor" + editorsOnly},
    {Operation::approval, Result::noBook, approving + noObject},
    {Operation::approval, Result::wrongState,
     approving + "Failed  to approve" + wrongState + ". Book status = {status}"},
    {Operation::approval, Result::invalidInput,
     approving + "The name of the author or of the file can't be used."},
    {Operation::approval, Progress::placing, "Creating a new book object in published class"},
    {Operation::approval, Result::noStoreRecord,
     approving + "Failed to getObjects from published class. Error = {error}"},
    {Operation::approval, Progress::inStore,
     "Following book exists from same author with same title. Let us check it is version\n"
     "   title = {title} bookVersion = {bookVersion} objectId = {objectId}"},
    {Operation::approval, Result::sameVersion,
     "This book already exists with same version number from same author in books published class. So "
     "ignoring it"},
    {Operation::approval, Progress::otherVersion,
     "This book already exists with older version number from same author in books published class. "
     "Ignoring the new version. And changing the book status to Published"},
    {Operation::approval, Progress::counted, "Total number of published books on the server = {}"},
    {Operation::approval, Result::noCount, "Failed to get total number of published books. Error = {error}"},
    {Operation::approval, Result::noAuthor, "Not able to get author's fullname"},
    {Operation::approval, Progress::placed,
     "New book object created successfully in books published class - bookObjectId = {}"},
    {Operation::approval, Result::notPlaced, "onCreateBook failed - {error}"},
    {Operation::approval, Progress::published, "status update booksCreatedClassName class successful "},
    {Operation::approval, Result::notUpdated,
     "Updating status in booksCreatedClassName Class failed - {error}"},
    {Operation::approval, Progress::makingFolder,
     "Now trying to create a directory for this user on FTP server: {}"},
    {Operation::approval, Progress::madeFolder, "Directory created: {}",
     "Directory could not be created: {error} Please create it manually"},
    {Operation::approval, Progress::sendingPackage, "Now trying to FTP book zip filename:{}"},
    {Operation::approval, Progress::sentPackage, "Book zip file uploaded to {}"},
    {Operation::approval, Result::packageNotSent, "ERROR: Book zip file could not be uploaded: " + byHand},
    {Operation::approval, Progress::sendingIcon, "Now trying to FTP book icon filename:{}"},
    {Operation::approval, Progress::sentIcon, "Book icon file uploaded to {}"},
    {Operation::approval, Result::iconNotSent, "ERROR: Book icon file could not be uploaded: " + byHand},
    {Operation::approval, Result::done, "Done"}};

}  // namespace

// Results and progress share one table and differ in the type of the event, which selects the
// matching rows. A new event of either kind needs a row in `lines` to have a text of its own.
void logReviewResult(const ReviewResult& result) { logReview(lines, result); }
// Takes the steps within an operation, such as uploading and uploaded, while the overload for
// results takes the values that end one, such as notUploaded or done.
void logReviewProgress(const ReviewProgress& progress) { logReview(lines, progress); }

// This method and the other review methods below hand their arguments to the shared client
// unchanged and hold no review rules. A change of the rules therefore belongs in the shared
// client, and a change of the wording in the table above.
void AllInOneClient::ReviewModequerySyncByEditor(const Json& session, const std::string& booksClass) {
  shared_.ReviewModequerySyncByEditor(session, booksClass);
}
// The reviewer's counterpart of the editor's sync. Both log under the same operation, so their
// rows are told apart by the progress value: takenBooks and assignedBooks carry the reviewer's
// texts, ownBooks and newBooks the editor's.
void AllInOneClient::ReviewModequerySyncByReviewer(const Json& session, const std::string& booksClass) {
  shared_.ReviewModequerySyncByReviewer(session, booksClass);
}
// Takes no arguments because the position in the list of downloads is kept by the shared client,
// not by this class.
void AllInOneClient::ReviewModedownloadFileNext() { shared_.ReviewModedownloadFileNext(); }
// Returns the list of the shared client's latest review query as JSON. It is built anew on each
// call and returned by value, so a caller can change the result without changing the list, and
// must call again to see later changes. The list itself lives in the shared client, so this class
// has no second copy to keep in step.
Json AllInOneClient::booksArray() const { return shared_.implementation_->lastReviewList.toJson(); }
// The reviewers are logged by the row of this operation whose item text has {username}, once for
// each reviewer.
void AllInOneClient::ReviewModequeryListofReviewersByEditor(const Json& session) {
  shared_.ReviewModequeryListofReviewersByEditor(session);
}
// The last three arguments are all strings, so the compiler won't notice if the objectId and the
// reviewer change places. Keep the order the same here and in the shared client. The table has
// rows for a user who isn't an editor, a missing book, a wrong state, a failed upload and a failed
// update.
void AllInOneClient::ReviewModeassignToReviewerByEditor(const Json& session, const std::string& booksClass,
                                                        const std::string& objectId,
                                                        const std::string& reviewer) {
  shared_.ReviewModeassignToReviewerByEditor(session, booksClass, objectId, reviewer);
}
// The last argument is the letter for the rejected book, passed on as it is. The rows of a
// rejection have no upload step, unlike those of an assignment or a verdict.
void AllInOneClient::ReviewModeRejectBookByEditor(const Json& session, const std::string& booksClass,
                                                  const std::string& objectId, const std::string& letter) {
  shared_.ReviewModeRejectBookByEditor(session, booksClass, objectId, letter);
}
// Takes one JSON request where the other decisions take separate strings. The approval has the
// longest series of events in the table: the record in the published class, the author's folder,
// the package and the icon. The texts for a package or an icon that wasn't sent ask for manual
// work, because they belong to steps after the book record.
void AllInOneClient::ReviewModeApproveBookByEditor(const Json& session, const Json& request) {
  shared_.ReviewModeApproveBookByEditor(session, request);
}
// Ends in three strings of the same type: the verdict, the comments and the review comments.
// Swapping two of them still compiles but stores the wrong text, so check the order when you edit
// a call.
void AllInOneClient::ReviewModereviewDoneByReviewer(const Json& session, const std::string& booksClass,
                                                    const std::string& objectId, const std::string& verdict,
                                                    const std::string& comments,
                                                    const std::string& reviewcomments) {
  shared_.ReviewModereviewDoneByReviewer(session, booksClass, objectId, verdict, comments, reviewcomments);
}

}  // namespace app
