// The forms of records: which classes there are, what their records hold, and what may stand there.
#pragma once

#include "cloud/objects.h"

namespace cloud {

// These throw Refused, with the right form, when there is no such class or `fields` don't belong into it.
// Fields that `object` has already are known, too.
void checkForm(Objects& objects, const std::string& cls, const Json& fields, const Json& object = {});

// The same for what an app sends, who may have further fields: a value that is a text to one place and a
// number to another would be somebody else's.
void checkSent(const std::string& cls, const Json& fields);

// Before `fields` are stored in `object`, or make a new one where it is null: that one has to be whole.
void checkChange(Objects& objects, const std::string& cls, const Json& fields, const Json& object);

}  // namespace cloud
