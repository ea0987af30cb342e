// The schema of the records: which classes exist, which fields their records have, and which values are
// valid.
#pragma once

#include "cloud/objects.h"

namespace cloud {

// Checks the names and the values in `fields`. Throws Refused if the class `cls` doesn't exist or has no such
// field, or if a value isn't valid. The message says what is valid. Fields that the stored record `object`
// already has are accepted even if the class doesn't define them.
void checkForm(Objects& objects, const std::string& cls, const Json& fields, const Json& object = {});

// Checks the arguments of an API call. Throws HttpError 400 if a known field has the wrong type; "" and null
// are always accepted. Throws Refused if a name or title is too long to be shown in a list, or has several
// lines. Apps may also send fields that aren't known here.
void checkArguments(const Json& arguments);

bool hasOneLine(const std::string& text);  // no line breaks or other control characters

// Checks an admin's change: `fields` are to be stored in `object`, or in a new record if that is null. A new
// record needs all its required fields.
void checkChange(Objects& objects, const std::string& cls, const Json& fields, const Json& object);

}  // namespace cloud
