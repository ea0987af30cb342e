// How a call can end besides with its result. Thrown where it is noticed, answered in one place.
#pragma once

#include <string>

namespace cloud {

// Told to the user as it is, so a whole sentence.
struct Refused {
  std::string text;
};

// The caller did something that no app does: no such call or object, arguments that make no sense.
struct HttpError {
  int status;
};

}  // namespace cloud
