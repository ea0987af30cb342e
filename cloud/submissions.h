// Books that their authors have submitted, on their way through the review.
#pragma once

#include "cloud/accounts.h"

namespace cloud {

inline bool isSubmission(std::string_view cls) { return cls == "BooksCreated" || cls == "ComicsCreated"; }

// What may come next. Throws Refused when somebody else has gone on with the book, or its archive is gone.
// `before`: its record; null: there is none yet. What a caller may change at all stands in rights.h.
void checkSubmission(Objects& objects, const Caller& caller, const Json& changes, const Json& before = {});

}  // namespace cloud
