// The creator's backend client: packs of pictures, and what the store knows of the child's books.
#pragma once

#include <set>

#include "app/fields.h"

namespace app {

// Pictures for the shelf, as one folder below "Assets/".
struct AssetPack {
  std::string objectId;
  std::string folderName;  // "Assets/Farm"
  // "none", "DOWNLOAD" (it waits for its turn), "DOWNLOADING", "DOWNLOADED" or "NETWORK_ERR"
  std::string status = "none";
  std::string url, assetPromoUrl;  // below the web server's /VYP/; "NULL" when there is none
  bool isFree = true, isUpdateAvailable = false;

  std::string name() const { return folderName.substr(folderName.rfind('/') + 1); }
};

// Of a book that the child has sent to the store, as it was last asked for.
struct BookStats {
  std::string objectId = "none";
  std::string status = "Not Uploaded", message, editorRating = "none";
  bool hasSeen = true;  // the message
  double rating = 0, numUsersRated = 0, downloads = 0;
};

class CreatorClient {
 public:
  // ---- Packs (catalogue.cpp, packs.cpp) ----

  // What the shelf shows of a folder and hands to the questions of pack_questions.h. None: no pack stands
  // there.
  std::optional<AssetPack> getSchedulingData(const std::string& folderName) const;

  // One pack after the other comes, whatever screen is shown.
  void scheduleAssetsDownloads(const std::string& url, const std::string& fileName,
                               const std::string& objectId);
  void rescheduleDownloads();  // goes on with those that wait
  void cancelAssetDownload(const std::string& objectId);
  void forgetPack(const std::string& objectId);  // its files are gone

  // For a book from elsewhere: those of the folders that the store has.
  void fetchPacks(const std::set<std::string>& folders);

  // New and changed packs, since a time in seconds; 0 asks for all. `then` only when the answer has come.
  void queryAssetsSinceLast(std::int64_t since, std::function<void()> then = {});

  // Texts, bubbles and borders come with the app. Unpacks them when they are new or missing, and marks the
  // text pack as there; `again` also when the same have been unpacked before.
  void unpackBuiltInAssets(bool again = false);

  // ---- The child's books in the store (submission.cpp, statistics.cpp) ----

  // Sends the open book to the store's editors, or a new version of it. `archive` goes afterwards.
  void createOrUpdateBookUploadFile(const Path& archive);
  bool isSubmitting() const;
  // Where a submitted book lies among this user's projects. None: it was sent from another device.
  std::optional<std::string> folderOf(const std::string& user, const Json& submitted) const;
  void forgetSubmission(const std::string& projectFolder);  // the book is gone, and another may come there
  void queryBooksStatsSinceLast();                          // for the signed-in user
  void onPublishWriteBookStats(const std::string& user, const std::string& projectFolder,
                               const Json& submitted);
  std::optional<BookStats> getBookStats(const std::string& projectFolder) const;
};

// The line that tells of a pack's download, over whatever screen is shown.
inline Text assetDownloadProgText;
inline Object assetDownloadProgTextBg;

CreatorClient& creatorClient();

}  // namespace app
