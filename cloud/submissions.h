// Submitted books, and the order of steps in their review.
#pragma once

#include "cloud/accounts.h"

namespace cloud {

inline bool isSubmission(std::string_view cls) { return cls == "BooksCreated" || cls == "ComicsCreated"; }

// Checks that `changes` are a valid next step. Throws Refused if somebody else has changed the book since, or
// if its archive is gone. `before` is its record, null for a new one. The fields that a caller may change at
// all are listed in rights.cpp.
void checkSubmission(Objects& objects, const Caller& caller, const Json& changes, const Json& before = {});

}  // namespace cloud
