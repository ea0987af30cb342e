// The creator's backend client: asset packs, and the store's data about the child's books.
#pragma once

#include <set>

#include "app/globals.h"

namespace app {

// A pack of pictures that children can add to their pages. It is a folder in "Assets/", and the editor shows
// it on the asset shelf.
struct AssetPack {
  std::string objectId;
  std::string folderName;  // "Assets/Farm"
  // "none", "DOWNLOAD" (queued), "DOWNLOADING", "DOWNLOADED" or "NETWORK_ERR"
  std::string status = "none";
  std::string url, assetPromoUrl;  // relative to /VYP/ on the web server; "NULL": none
  bool isFree = true, isUpdateAvailable = false;

  std::string name() const { return folderName.substr(folderName.rfind('/') + 1); }
};

// The store's data about a book that the child has submitted, as of the last query.
struct BookStats {
  std::string objectId = "none";
  std::string status = "Not Uploaded", message, editorRating = "none";
  bool hasSeen = true;  // whether the child has read `message`
  double rating = 0, numUsersRated = 0, downloads = 0;
};

class CreatorClient {
 public:
  // ---- Packs (catalogue.cpp, packs.cpp) ----

  // Returns the pack that belongs in a folder, if any.
  std::optional<AssetPack> getSchedulingData(const std::string& folderName) const;

  // Adds a pack to the download queue. One pack at a time is downloaded, whatever screen is open.
  void scheduleAssetsDownloads(const std::string& url, const std::string& fileName,
                               const std::string& objectId);
  // Continues the downloads that an error or the end of the app has interrupted. Called when the title page
  // opens.
  void rescheduleDownloads();
  void cancelAssetDownload(const std::string& objectId);
  void forgetPack(const std::string& objectId);  // marks a pack whose files were deleted as not downloaded

  // Downloads the packs of these folders, if the store has them. A book from another device may use packs
  // that aren't on this one.
  void fetchPacks(const std::set<std::string>& folders);

  // Queries packs that are new or changed since a time in seconds (0: all). `then` is only called if the
  // query succeeds.
  void queryAssetsSinceLast(std::int64_t since, std::function<void()> then = {});

  // Unpacks the pictures that come with the app, such as speech bubbles and borders, if they are missing or
  // outdated, or if `again` is true. Then marks the text pack ("Assets/Abc") as downloaded.
  void unpackBuiltInAssets(bool again = false);

  // ---- The child's books in the store (submission.cpp, statistics.cpp) ----

  // Submits the open book, or a new version of it, to the store's editors. Deletes `archive` afterwards.
  void createOrUpdateBookUploadFile(const Path& archive);
  bool isSubmitting() const;
  // Returns the project folder of a submitted book, or nothing if it isn't on this device.
  std::optional<std::string> folderOf(const std::string& user, const Json& submitted) const;
  // Deletes the stored data about the submission of a deleted book. Otherwise a new book in a folder of the
  // same name would seem to be submitted already.
  void forgetSubmission(const std::string& projectFolder);
  void queryBooksStatsSinceLast();  // for the signed-in user
  void onPublishWriteBookStats(const std::string& user, const std::string& projectFolder,
                               const Json& submitted);
  std::optional<BookStats> getBookStats(const std::string& projectFolder) const;
};

// The progress line of a pack's download. It is visible at the bottom of every screen.
inline Text assetDownloadProgText;
inline Object assetDownloadProgTextBg;

CreatorClient& creatorClient();

}  // namespace app
