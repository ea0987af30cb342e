// The creator's backend client.
#pragma once

#include "app/fields.h"

namespace app {

class CreatorClient {
 public:
  // Takes up the asset packs whose download is unfinished. Empty until the packs' download queue is there.
  std::function<void()> rescheduleDownloads;

  // Behind the creator's account pages. The outcome is told by toast; success closes the page.
  void createUser(const std::string& username, const std::string& password, const std::string& email,
                  const std::string& fullname, const std::string& age);
  void loginUser(const std::string& username, const std::string& password);
  void requestPasswordReset(const std::string& email);
};

CreatorClient& creatorClient();

}  // namespace app
