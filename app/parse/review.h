// The review of submitted books, and the events that it reports. The events contain no texts for the user. A
// ReviewListener turns them into messages on the screen, or into lines in the log.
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

// Packs this device's copy of a book as "<folder>.zip" in the documents folder, so that it can be sent to the
// next editor or reviewer. As long as this archive exists, the review screen assumes that the user has read
// the book. Returns false if there is no copy, or the disk is full.
cloud::Task<bool> packReviewedBook(const std::string& folder);

std::string congratulation(bool isFeatured);  // the letter to the author of a published book

// Looks up the store's record of this version of the book. The record may exist before the book is approved:
// an earlier approval may have created it, and failed after that.
cloud::ReplyTask findInStore(const std::string& storeClass, const Json& submitted);

bool isInStore(const Json& storeRecord);  // false if there is no record, or the book was withdrawn

enum class ReviewOperation { sync, reviewers, assignment, verdict, rejection, approval, packing };

// The result of an operation. For some codes, the field `with` contains more data. The comment at the code
// says what it contains.
struct ReviewResult {
  ReviewOperation operation;
  enum Code {
    // `with`: the list of books for `sync`, the list of reviewers for `reviewers`, nothing for `packing`.
    // For the other operations it is the book's objectId.
    done,
    notEditor,
    notReviewer,
    invalidInput,
    noVerdict,
    wrongVerdict,
    wrongState,  // it isn't this user's turn to work on the book; `with`: the book
    outdated,    // this device lacks the newest version; `with`: the book
    conflict,    // somebody else has changed the book's record meanwhile

    // A step has failed.
    noList,
    notFetched,  // `with`: the book
    noBook,      // a record couldn't be read, or the storage didn't answer
    notPacked,
    notUploaded,  // `with`: {"quotaMessage"} if a quota is exceeded
    notUpdated,   // `with`: for a rejection, the book's objectId

    // Only for a rejection: readers have the book already. `with`: the book.
    alreadyInStore,

    // Only for an approval.
    noStoreRecord,
    sameVersion,  // readers have this version already
    noCount,
    noAuthor,
    notPlaced,
    packageNotSent,
    iconNotSent,
  } code = done;
  std::string error{};  // of the service, the storage or the web server
  Json with{};
};

// A step of an operation. For some steps, the field `with` contains more data, such as the book.
struct ReviewProgress {
  ReviewOperation operation;
  enum Step {
    // A sync: first the lists, then each book.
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
    // The first request to move a book's record to its next state has ended. If it has failed, `error` isn't
    // empty.
    moved,
    notMoved,
    movingAgain,
    movingNoMore,
    // A letter to the author was written on this device, and another one on another device. The book's letter
    // now contains both texts. `with`: the book.
    bothLetters,

    // Reported after the result of a sync.
    damaged,  // books were left out; `with` is their number
    tooMany,  // not all books fit on this device
    // The review of some books has continued without this user's corrections. The corrected copies are now
    // among the user's own books. `with`: their titles.
    savedCorrections,

    // Passing a book on.
    packed,
    notPacked,
    uploading,
    uploaded,

    // An approval.
    placing,
    inStore,
    otherVersion,
    counted,
    placed,
    makingFolder,
    madeFolder,
    sendingPackage,
    sentPackage,
    sendingIcon,
    sentIcon,
    published,
  } step;
  std::string error{};  // of the service, the storage or the web server
  Json with{};
};

// Checks whether this device has the newest version of a book. Returns `done`, or why the operation can't
// continue: `outdated`, or `noBook` if the storage doesn't answer.
cloud::Task<ReviewResult> checkNewestVersion(ReviewOperation operation, Json submitted);

struct ReviewListener {
  void (*end)(const ReviewResult&);                          // called once for each operation
  void (*note)(const ReviewProgress&) = [](const auto&) {};  // a sync may report some steps after its result
};
// These two functions are the listener of the cloud client that the screens use.
void endReviewDialog(const ReviewResult& result);
void showSyncMessages(const ReviewProgress& progress);  // for the steps that the user has to know about

// A book in the list of an editor or a reviewer.
struct ReviewEntry {
  enum State {
    ready,     // this device has the newest version
    waiting,   // to be downloaded, and then moved to its next state on the service
    outdated,  // to be downloaded; keeps its state on the service
    moved,     // downloaded, and moved
    notMoved,  // downloaded, but the service didn't confirm the next state

    // Left out of the list.
    unreadable,
    notSaved,  // this device is full
    takenByOthers,
  };
  // The fields of the book's record that the app uses. If the book has to move to its next state,
  // `reviewstatus` is already the next state.
  Json book;
  State state = ready;
  bool isFromAuthor = false;  // its newest version is the author's upload, not an archive in the storage

  // Returns `book` with an additional field `status`. If the entry is ready, this is the book's
  // `reviewstatus`, otherwise a text for `state`.
  Json toJson() const;
};

// The list of a sync. Some of its books may still have to be downloaded.
struct ReviewList {
  std::string user, booksClass;
  std::vector<ReviewEntry> books{};
  std::vector<std::string> savedCorrections{};  // titles of the corrected copies, as in ReviewProgress

  Json toJson() const;  // an array of the books
};

}  // namespace app
