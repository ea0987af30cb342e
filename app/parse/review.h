// What the review of submitted books has to tell. It holds no texts of its own: each generation of the client
// tells the news in its way, the live one by ending the busy dialog with a result or a message.
#pragma once

#include "app/fields.h"

namespace app {

struct ReviewNews {
  enum Task { sync, reviewers, assignment, verdict, rejection, approval, packing } task;
  enum Step {  // where it ended
    done,
    notEditor,
    notReviewer,
    input,  // what was given can't be used
    state,  // the book is in somebody else's hands; `with` is the book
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
    icon
  } step = done;
  std::string error{};  // of the service, the storage or the web server
  Json with{};          // done: the list, or the book's objectId
};
using TellReview = void (*)(const ReviewNews&);

void endReviewDialog(const ReviewNews& news);  // the live client's way

}  // namespace app
