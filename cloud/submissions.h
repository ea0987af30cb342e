// Submitted books, and the order of steps in their review.
#pragma once

#include "cloud/accounts.h"

namespace cloud {

inline bool isSubmission(std::string_view cls) { return cls == "BooksCreated" || cls == "ComicsCreated"; }

// Checks that `changes` to a book's record are a valid next step of its review. Throws Refused if somebody
// else has changed the book since the caller read it, or if its archive is gone. `before` is the book's
// present record, null for a new book. The fields that a caller may change at all are listed in rights.cpp.
void checkSubmission(Objects& objects, const Caller& caller, const Json& changes, const Json& before = {});

}  // namespace cloud
