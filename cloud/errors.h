// The exceptions that end a request. The servers turn them into a response.
#pragma once

#include <string>

namespace cloud {

// A request that is refused for a reason that the user can understand. `text` is a whole sentence, shown as
// it is.
struct Refused {
  std::string text;
};

// Any other failure: 400 to 499 for errors in the request, such as invalid arguments or a missing file, and
// 500 and above for errors of the service.
struct HttpError {
  int status;
};

}  // namespace cloud
