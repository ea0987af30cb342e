// The all-in-one client's review: the shared operations, with their events in the log.
#include "app/parse/parsehandler_quillon.h"
#include "app/parse/quillon/lines.h"
#include "app/parse/review_lines.h"

namespace app {
namespace {

using News = ReviewNews;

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

const ReviewLine lines[] = {
    {News::sync, News::ownBooks,
     "ReviewModeonSyncQuery: {count} number of books where I am the editor. Some work to do ....",
     "ReviewModeonSyncQuery: " + noQuery, ownEntry},
    {News::sync, News::newBooks,
     "ReviewModeonGetUploadedBooksQuery: {count} number of new uploaded books found.",
     "ReviewModeonGetUploadedBooksQuery: " + noQuery, newEntry},
    {News::sync, News::noNewBooks, "ReviewModeonGetUploadedBooksQuery:  Zero new uploaded books found."},
    {News::sync, News::takenBooks, byReviewer + "{count} number of books where I am already working.",
     byReviewer + noQuery, ownEntry},
    {News::sync, News::assignedBooks, byReviewer + "{count} number of books newly assigned to me",
     byReviewer + noQuery, ownEntry},
    {News::sync, News::fetching, "Now download each book that is required to be downloaded one-by-one ...."},
    {News::sync, News::askingServer,
     "\n" + queue +
         "The download location for objectId = {objectId} looks like: "
         "{archive} from File Server"},
    {News::sync, News::askingStorage,
     queue + "Now downloading reviewed book with objectId = {objectId} from AWS S3"},
    {News::sync, News::storageAnswered,
     queue + "Successfully downloaded reviewed book with objectId = {objectId} from AWS S3",
     queue + "Failed to downloaded reviewed book with objectId = {objectId} from AWS S3. Error - {error}"},
    {News::sync, News::fetched, fetching + "Successfully downloaded book file for objectId = {objectId}",
     fetching + "Network error!"},
    {News::sync, News::fetchingAgain, fetching + "Trying to download the book again. Retry count = {}"},
    {News::sync, News::fetchingNoMore, fetching + "Bailing out...."},
    {News::sync, News::unpacking, "unzipMoveRename: Unzipping  filename = {archive}"},
    {News::sync, News::notUnpacked, "unzipMoveRename: Failed to unzip."},
    {News::sync, News::moved,
     fetching + "Successfully updated book status to {reviewstatus} for objectId = {objectId}",
     fetching + "Failed to update book status to {reviewstatus} for objectId = {objectId} Error = {error}"},

    {News::reviewers, News::notEditor, "ReviewModequeryListofReviewersByEditor" + editorsOnly},
    {News::reviewers, News::done, "ReviewModeonGetReviewersQuery: Returned with a list of {count} reviewers.",
     "", "{rule}\nusername = {username}\n"},

    {News::assignment, News::notEditor, "ReviewModeassignToReviewerByEditor" + editorsOnly},
    {News::assignment, News::book, assigning + noObject},
    {News::assignment, News::state, assigning + "Failed  to assign" + wrongState},
    {News::assignment, News::uploading, uploading},
    {News::assignment, News::uploaded,
     assigning + "Successfully uploaded book with objectId = {objectId} to the AWS S3."},
    {News::assignment, News::upload, assigning + noUpload},
    {News::assignment, News::update, assigning + noUpdate},
    {News::assignment, News::done,
     assigning + "Successfully assigned book with objectId = {} to the reviewer"},

    {News::rejection, News::book, rejecting + noObject},
    {News::rejection, News::state, rejecting + "Failed  to reject" + wrongState},
    {News::rejection, News::update,
     rejecting + "Failed to reject the book with objectId = {} error = {error}"},
    {News::rejection, News::done, rejecting + "Successfully rejected book with objectId = {}"},

    {News::verdict, News::book, judging + noObject},
    {News::verdict, News::state, judging + "Failed  to review" + wrongState},
    {News::verdict, News::uploading, uploading},
    {News::verdict, News::uploaded,
     judging + "Successfully uploaded reviewed book with objectId = {objectId} to the AWS S3."},
    {News::verdict, News::upload, judging + noUpload},
    {News::verdict, News::update, judging + noUpdate},
    {News::verdict, News::done, judging + "Successfully reviewed book with objectId = {}"},

    {News::approval, News::notEditor, "ReviewModeApproveBookByEditor" + editorsOnly},
    {News::approval, News::book, approving + noObject},
    {News::approval, News::state, approving + "Failed  to approve" + wrongState + ". Book status = {status}"},
    {News::approval, News::input, approving + "The name of the author or of the file can't be used."},
    {News::approval, News::placing, "Creating a new book object in published class"},
    {News::approval, News::storeBook,
     approving + "Failed to getObjects from published class. Error = {error}"},
    {News::approval, News::inStore,
     "Following book exists from same author with same title. Let us check it is version\n"
     "   title = {title} bookVersion = {bookVersion} objectId = {objectId}"},
    {News::approval, News::sameVersion,
     "This book already exists with same version number from same author in books published class. So "
     "ignoring it"},
    {News::approval, News::otherVersion,
     "This book already exists with older version number from same author in books published class. "
     "Ignoring the new version. And changing the book status to Published"},
    {News::approval, News::counted, "Total number of published books on the server = {}"},
    {News::approval, News::count, "Failed to get total number of published books. Error = {error}"},
    {News::approval, News::author, "Not able to get author's fullname"},
    {News::approval, News::placed,
     "New book object created successfully in books published class - bookObjectId = {}"},
    {News::approval, News::create, "onCreateBook failed - {error}"},
    {News::approval, News::published, "status update booksCreatedClassName class successful "},
    {News::approval, News::update, "Updating status in booksCreatedClassName Class failed - {error}"},
    {News::approval, News::makingFolder, "Now trying to create a directory for this user on FTP server: {}"},
    {News::approval, News::madeFolder, "Directory created: {}",
     "Directory could not be created: {error} Please create it manually"},
    {News::approval, News::sendingPackage, "Now trying to FTP book zip filename:{}"},
    {News::approval, News::sentPackage, "Book zip file uploaded to {}"},
    {News::approval, News::package, "ERROR: Book zip file could not be uploaded: " + byHand},
    {News::approval, News::sendingIcon, "Now trying to FTP book icon filename:{}"},
    {News::approval, News::sentIcon, "Book icon file uploaded to {}"},
    {News::approval, News::icon, "ERROR: Book icon file could not be uploaded: " + byHand},
    {News::approval, News::done, "Done"}};

}  // namespace

void logReviewNews(const ReviewNews& news) { logReview(lines, news); }

void AllInOneClient::ReviewModequerySyncByEditor(const Json& session, const std::string& booksClass) {
  shared_.ReviewModequerySyncByEditor(session, booksClass);
}
void AllInOneClient::ReviewModequerySyncByReviewer(const Json& session, const std::string& booksClass) {
  shared_.ReviewModequerySyncByReviewer(session, booksClass);
}
void AllInOneClient::ReviewModedownloadFileNext() { shared_.ReviewModedownloadFileNext(); }
Json AllInOneClient::booksArray() const { return shared_.implementation_->booksToFetch.books; }
void AllInOneClient::ReviewModequeryListofReviewersByEditor(const Json& session) {
  shared_.ReviewModequeryListofReviewersByEditor(session);
}
void AllInOneClient::ReviewModeassignToReviewerByEditor(const Json& session, const std::string& booksClass,
                                                        const std::string& objectId,
                                                        const std::string& reviewer) {
  shared_.ReviewModeassignToReviewerByEditor(session, booksClass, objectId, reviewer);
}
void AllInOneClient::ReviewModeRejectBookByEditor(const Json& session, const std::string& booksClass,
                                                  const std::string& objectId, const std::string& letter) {
  shared_.ReviewModeRejectBookByEditor(session, booksClass, objectId, letter);
}
void AllInOneClient::ReviewModeApproveBookByEditor(const Json& session, const Json& request) {
  shared_.ReviewModeApproveBookByEditor(session, request);
}
void AllInOneClient::ReviewModereviewDoneByReviewer(const Json& session, const std::string& booksClass,
                                                    const std::string& objectId, const std::string& verdict,
                                                    const std::string& comments,
                                                    const std::string& reviewcomments) {
  shared_.ReviewModereviewDoneByReviewer(session, booksClass, objectId, verdict, comments, reviewcomments);
}

}  // namespace app
