// The creator's backend client.
#pragma once

#include "app/fields.h"

namespace app {

class CreatorClient {
 public:
  // Takes up the asset packs whose download is unfinished. Empty until the packs' download queue is there.
  std::function<void()> rescheduleDownloads;
};

CreatorClient& creatorClient();

}  // namespace app
