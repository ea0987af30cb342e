// What editors and reviewers ask of the client, for `Person::ends`.
#pragma once

#include "tests/app/client/person.h"

namespace app {

inline void sync(const Json&) {
  if (textAt(usersessiondata, "reviewrole") == "Editor")
    parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated");
  else
    parseHandlerPBF->ReviewModequerySyncByReviewer(usersessiondata, "BooksCreated");
}
inline void assign(const Json& in) {  // the book, and the reviewer
  parseHandlerPBF->ReviewModeassignToReviewerByEditor(usersessiondata, "BooksCreated", in[0], in[1]);
}

}  // namespace app
