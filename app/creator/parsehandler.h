// The creator's backend client: what the store knows of the child's books.
#pragma once

#include "app/fields.h"

namespace app {

// Of a book that the child has sent to the store, as it was last asked for.
struct BookStats {
  std::string objectId = "none";
  std::string status = "Not Uploaded", message, editorRating = "none";
  bool hasSeen = true;  // the message
  double rating = 0, numUsersRated = 0, downloads = 0;
};

class CreatorClient {
 public:
  // Takes up the asset packs whose download is unfinished. Empty until the packs' download queue is there.
  std::function<void()> rescheduleDownloads;

  std::optional<BookStats> getBookStats(const std::string& projectFolder) const;
};

CreatorClient& creatorClient();

}  // namespace app
