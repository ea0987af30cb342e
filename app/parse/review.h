// The review of submitted books, and the events that it reports. Events have no texts: each generation of the
// client presents them in its own way. The live client ends the busy dialog with a result or a message.
#pragma once

#include "app/globals.h"
#include "app/parse/tasks.h"

namespace app {

// The names of a submitted book: "x1-My_Book.zip" in the review storage, and "x1-My_Book" for its folder in
// "Review/". Both are empty if the book's URL has no valid file name.
struct ReviewedBook {
  explicit ReviewedBook(const Json& submitted);
  bool hasLocalCopy() const;  // this device has a copy of the author's last upload
  std::string archive, folder;
};

// Packs this device's copy of a book as "<folder>.zip" in the documents folder, for the next user of the
// book. As long as this archive exists, the book counts as read. Returns false if there is no copy, or the
// disk is full.
cloud::Task<bool> packReviewedBook(const std::string& folder);

std::string congratulation(bool isFeatured);  // the letter to the author of a published book

// Looks up the store's record of this version. An earlier approval may have created it before it failed.
cloud::ReplyTask findInStore(const std::string& storeClass, const Json& submitted);

bool isInStore(const Json& storeRecord);  // false if there is no record, or the book was withdrawn

struct ReviewNews {
  enum Operation { sync, reviewers, assignment, verdict, rejection, approval, packing } operation;
  enum Step {  // the result of an operation, or its progress
    done,
    notEditor,
    notReviewer,
    input,  // invalid arguments
    noVerdict,
    wrongVerdict,
    state,     // somebody else has the book; `with` is the book
    unread,    // a newer version hasn't been downloaded yet; `with` is the book
    conflict,  // somebody else has changed the book's record meanwhile
    list,
    fetch,  // `with` is the book
    book,
    pack,
    upload,  // `with` has the "quotaMessage" for the user if the storage quota is exceeded
    update,
    // Only for an approval.
    storeBook,
    sameVersion,
    count,
    author,
    create,
    package,
    icon,

    // Progress of a sync: first the lists, then each book.
    ownBooks,
    noOwnBooks,
    newBooks,
    noNewBooks,
    takenBooks,
    assignedBooks,
    fetching,
    askingServer,
    askingStorage,
    storageAnswered,
    fetched,
    fetchingAgain,
    fetchingNoMore,
    unpacking,
    notUnpacked,
    moved,  // the request to move the book's record to its next state has ended
    notMoved,
    movingAgain,
    movingNoMore,
    savedCorrections,  // corrections became own books, since the review continues without them; `with`:
                       // titles
    bothLetters,  // `with` is the book: its letter has the text of others, and then the text of this device
    damaged,      // books that were left out; `with` is their number
    tooMany,      // books for the free space on this device
    uploading,
    uploaded,
    // Progress of an approval.
    placing,
    inStore,  // also the result of a rejection
    otherVersion,
    counted,
    placed,
    makingFolder,
    madeFolder,
    sendingPackage,
    sentPackage,
    sendingIcon,
    sentIcon,
    published
  } step = done;
  std::string error{};  // of the service, the storage or the web server
  Json with{};          // done: the list, or the book's objectId
};

// Checks whether this device has the newest version of a book. Returns `done`, or why `operation` can't
// continue: `unread`, or `book` if the storage doesn't answer.
cloud::Task<ReviewNews> checkNewestVersion(ReviewNews::Operation operation, Json submitted);

struct ReviewListener {
  void (*end)(const ReviewNews&);                        // called once, with the result of an operation
  void (*note)(const ReviewNews&) = [](const auto&) {};  // called for its progress
};
// The functions of the live client.
void endReviewDialog(const ReviewNews& news);
void showSyncMessages(const ReviewNews& news);  // shows the additional messages of a sync

// The books that a sync has to download, or has left.
struct BooksToFetch {
  std::string user, booksClass;
  Json books = Json::array();
  std::vector<std::string> savedCorrections{};  // titles of corrected books that became own books
};

}  // namespace app
