// The library's backend client.
#pragma once

#include "app/fields.h"

namespace app {

class LibraryClient {
 public:
  // The library's own session record, from the caches; `isLoggedIn` is true when it holds a token.
  Json init();
  void doRating(const std::string& objectId, int stars);

  // Behind the reader's account pages. The outcome is told by toast; success closes the page.
  void createUser(const std::string& username, const std::string& password, const std::string& email,
                  const std::string& fullname);
  void loginUser(const std::string& username, const std::string& password);
  void requestPasswordReset(const std::string& email);
};

LibraryClient& libraryClient();

}  // namespace app
