// Submitted books on their way through the review, and what it has to tell. The news hold no texts: each
// generation of the client tells them in its way, the live one by ending the busy dialog with a result or a
// message.
#pragma once

#include "app/fields.h"
#include "app/parse/chain.h"

namespace app {

// Where a submitted book lies: "x1-My_Book.zip" of the review storage, and "Review/x1-My_Book/". Both names
// are empty when its address gives none that can be used.
struct ReviewedBook {
  explicit ReviewedBook(const Json& submitted);
  bool isHere() const;  // this device has a copy of what its author has sent
  std::string archive, folder;
};

// Packs this device's copy of a book for whoever gets it next, as "<folder>.zip" among the documents. While
// that stands there, the book counts as read. False: there is no copy, or no room.
cloud::Awaited<bool> packReviewedBook(const std::string& folder);

std::string congratulation(bool isFeatured);  // the letter to the author of a published book

// Asks for what the store has, or had, of this version: an approval may have failed behind that.
cloud::AwaitedReply placeInStore(const std::string& storeClass, const Json& submitted);

bool isInStore(const Json& published);  // else the maker has taken it out again

struct ReviewNews {
  enum Task { sync, reviewers, assignment, verdict, rejection, approval, packing } task;
  enum Step {  // where it ended
    done,
    notEditor,
    notReviewer,
    input,  // what was given can't be used
    noVerdict,
    wrongVerdict,
    state,      // the book is in somebody else's hands; `with` is the book
    unread,     // there is a newer version, which isn't here; `with` is the book
    overtaken,  // somebody else has gone on with the book while this was under way
    list,
    fetch,  // `with` is the book
    book,
    pack,
    upload,
    update,
    // Of an approval: the store's record, its version, ...
    storeBook,
    sameVersion,
    count,
    author,
    create,
    package,
    icon,

    // On the way there. Of a sync: the lists, and then the books, one after another.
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
    moved,  // on the service, to its next state
    notMoved,
    movingAgain,
    movingNoMore,
    kept,         // what was corrected here in books whose review has gone on; `with` has their titles
    bothLetters,  // to the author of `with`: what was written here, behind what others have written
    damaged,      // books that were left out; `with` is their number
    tooMany,      // for the room on this device
    uploading,
    uploaded,
    // Of an approval.
    placing,
    inStore,  // ends a rejection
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

// Whether this device has the book as it was handed on last. `done`, or why `task` can't go on: `unread`, or
// `book`, when nobody answers.
cloud::Awaited<ReviewNews> newestHere(ReviewNews::Task task, Json submitted);

struct ReviewTeller {
  void (*end)(const ReviewNews&);                        // hears how an operation came out, once
  void (*note)(const ReviewNews&) = [](const auto&) {};  // hears what happens on the way
  void operator()(const ReviewNews& news) const { end(news); }
};
// The live client's way.
void endReviewDialog(const ReviewNews& news);
void showBesideList(const ReviewNews& news);  // what a sync has to tell besides

// What a sync has to fetch, or has left.
struct BooksToFetch {
  std::string user, booksClass;
  Json books = Json::array();
  std::vector<std::string> kept{};  // titles of books that were corrected here, and are own books now
};

}  // namespace app
