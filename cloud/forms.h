// The forms of records: which classes there are, what their records hold, and what may stand there.
#pragma once

#include "cloud/objects.h"

namespace cloud {

// These throw Refused, with the right form, when there is no such class or `fields` don't belong into it.
// Fields that `object` has already are known, too.
void checkForm(Objects& objects, const std::string& cls, const Json& fields, const Json& object = {});

// The door of the services: what a call of an app brings has one form from here on, and all behind it
// compares texts. Throws where a known field is of another kind, and Refused where a name or title would push
// the others out of a list. Apps may send further fields.
void checkSent(const Json& arguments);

bool hasOneLine(const std::string& text);  // on every screen

// Before `fields` are stored in `object`, or make a new one where it is null: that one has to be whole.
void checkChange(Objects& objects, const std::string& cls, const Json& fields, const Json& object);

}  // namespace cloud
