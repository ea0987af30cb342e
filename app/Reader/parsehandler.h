// The library's backend client.
#pragma once

#include "app/fields.h"

namespace app {

class LibraryClient {
 public:
  // The library's own session record, from the caches; `isLoggedIn` is true when it holds a token.
  Json init();
  void doRating(const std::string& objectId, int stars);
};

LibraryClient& libraryClient();

}  // namespace app
