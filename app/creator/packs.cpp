// The download queue for asset packs.
#include <algorithm>
#include <set>

#include "app/creator/catalogue.h"
#include "app/creator/pack_dialogs.h"
#include "app/creator/shared.h"
#include "app/databases.h"
#include "app/main.h"
#include "app/parse/backend.h"
#include "app/toast.h"

namespace app {
namespace {

struct Entry {
  std::string url, fileName, objectId;
  std::string version;  // the store's version when the download was requested
};
std::vector<Entry> queue;  // cleared after the last download
std::size_t current = 0;   // the index of the current entry
bool isDownloading = false;
HttpCall request;

const Path archive = temporary / computerName() / "pack.zip";

std::string column(const std::string& objectId, const char* name) {
  auto rows = StorymintGlobalDb.rows("SELECT * FROM Assets WHERE objectId = ?", {objectId});
  return rows.empty() ? "" : rows.front()[name];
}
bool setStatus(const std::string& objectId, const char* status) {
  return updateDatabase("Assets", status, objectId, "status");
}

void rebuildShelf() {
  if (creator::rebuildAssetShelf) creator::rebuildAssetShelf();
}

// The reason for a failure is shown once. Further attempts fail silently until somebody requests a pack.
std::set<std::string> reported;
void reportOnce(const Entry& entry, const std::string& reason, Ms time = 3000ms) {
  if (reported.insert(entry.objectId).second) toast->show(reason, time);
}

// ---- The progress line at the bottom of the screen ----

void removeProgressLine() {
  assetDownloadProgText.remove();
  assetDownloadProgTextBg.remove();
}

void showProgressLine() {
  removeProgressLine();
  assetDownloadProgText = text(
      "Downloading Assets pack " + std::to_string(current + 1) + "/" + std::to_string(queue.size()) + "..",
      {.size = 20});
  assetDownloadProgTextBg = rectangle(assetDownloadProgText.width() + 10, 30).fill(black).alpha(0.8);
  assetDownloadProgTextBg.anchor(left).at(5, canvasHeight - 20).floating();
  assetDownloadProgText.anchor(left).at(7, canvasHeight - 20).floating();
}

// ---- The queue ----

void start(const Entry& entry);

void startNext() {
  for (; current < queue.size(); ++current)
    if (isDownloadPending(column(queue[current].objectId, "status"))) return start(Entry(queue[current]));
  queue.clear();
  current = 0;
}

void finishCurrent() {
  ++current;
  isDownloading = false;
  startNext();
}

// Filters the files of a pack: it may only add pictures and characters.
bool belongsInPack(std::string_view member) {
  return member.starts_with("Assets/") || member.starts_with("SpineAnimation/") ||
         member.starts_with("Common/");
}

void install(const Entry& entry) {
  backend::run("incrementcounter", {{"class", "Assets"}, {"objectId", entry.objectId}, {"downloadCount", 1}},
               [](auto&) {});
  unzip(
      archive, documents / "",
      [entry](bool isError) {
        removeFile(archive);
        removeProgressLine();
        if (isError) {
          setStatus(entry.objectId, "NETWORK_ERR");
          reportOnce(entry, "The pictures could not be unpacked. " + freeSpaceHint(), 5200ms);
        } else {
          StorymintGlobalDb.run(
              "UPDATE Assets SET status = 'DOWNLOADED', isUpdateAvailable = 'false', myVersion = ? WHERE "
              "objectId = ?",
              {entry.version, entry.objectId});
        }
        creator::helpAnimation::updateAssetsProgress("remove");
        finishCurrent();
      },
      belongsInPack);
}

void handleResponse(const Entry& entry, const HttpResponse& response) {
  request = {};
  if (response.ok()) return install(entry);
  setStatus(entry.objectId, "NETWORK_ERR");
  removeProgressLine();
  rebuildShelf();
  if (response.error.empty()) {
    reportOnce(entry, "Error: Network error - Asset pack Download Failed.");
    return finishCurrent();
  }
  // Without a connection or free space, the next download would fail, too. So the queue stops here. It
  // continues when the title page opens or a pack is requested.
  isDownloading = false;
  reportOnce(entry, downloadErrorText(
                        response,
                        "Network error - Asset download failed. Please check your Internet connection..."));
  for (auto& waiting : queue) reported.insert(waiting.objectId);
}

void start(const Entry& entry) {
  isDownloading = true;
  HttpEvents events;
  events.began = [entry](auto&) {
    setStatus(entry.objectId, "DOWNLOADING");
    if (!reported.contains(entry.objectId))
      toast->show("Asset pack \"" + entry.fileName + "\" Download started...", 3000ms);
    showProgressLine();
  };
  events.progress = [entry](double bytes, double expected) {
    if (expected > 0)
      creator::helpAnimation::updateAssetsProgress(
          entry.fileName, "Progress: " + std::to_string(int(100 * bytes / expected)) + "%");
  };
  events.ended = [entry](const HttpResponse& response) { handleResponse(entry, response); };
  std::string url = entry.url;
  if (deviceName == "Win32") url.insert(url.rfind('/') + 1, "e");  // the desktop build gets encrypted packs
  request = http({.url = withServer(url), .into = archive}, events);
}

// Returns false if the pack's status can't be saved, as on a full disk.
bool enqueue(const std::string& url, const std::string& fileName, const std::string& objectId) {
  queue.push_back({url, fileName, objectId, column(objectId, "storeVersion")});
  const bool isSaved = column(objectId, "status") == "DOWNLOAD" || setStatus(objectId, "DOWNLOAD");
  if (!isDownloading) startNext();
  return isSaved;
}

}  // namespace

std::optional<AssetPack> CreatorClient::getSchedulingData(const std::string& folderName) const {
  auto rows = StorymintGlobalDb.rows("SELECT * FROM Assets WHERE folderName = ?", {folderName});
  if (rows.empty()) return std::nullopt;
  auto& row = rows.front();
  return AssetPack{.objectId = row["objectId"],
                   .folderName = folderName,
                   .status = row["status"],
                   .url = row["fullUrl"],
                   .assetPromoUrl = row["assetPromoUrl"],
                   .isFree = row["isFree"] == "true",
                   .isUpdateAvailable = row["isUpdateAvailable"] == "true"};
}

void CreatorClient::scheduleAssetsDownloads(const std::string& url, const std::string& fileName,
                                            const std::string& objectId) {
  reported.clear();
  if (!enqueue(url, fileName, objectId)) toast->show(freeSpaceHint(), 3000ms);
}

void CreatorClient::fetchPacks(const std::set<std::string>& folders) {
  auto fetch = [=, this] {
    for (auto& folder : folders)
      if (auto pack = getSchedulingData(folder);
          pack && !isDownloadPending(pack->status) && !pack->url.empty() && pack->url != "NULL")
        scheduleAssetsDownloads(pack->url, folder, pack->objectId);
  };
  const bool areKnown =
      std::ranges::all_of(folders, [&](auto& folder) { return getSchedulingData(folder).has_value(); });
  if (areKnown)
    fetch();
  else
    queryAssetsSinceLast(0, fetch);
}

void CreatorClient::rescheduleDownloads() {
  if (isDownloading) return;
  if (!queue.empty()) {  // the failed pack moves to the end: perhaps the others can be downloaded
    std::rotate(queue.begin() + long(current), queue.begin() + long(current) + 1, queue.end());
    return startNext();
  }
  Rows waiting = StorymintGlobalDb.rows("SELECT * FROM Assets ORDER BY ID");
  std::erase_if(waiting, [](const Row& row) {
    return !isDownloadPending(row["status"]) || urlByVersion(row, row["storeVersion"]).empty();
  });
  // In one transaction: single writes would take a minute on a slow disk.
  StorymintGlobalDb.runTransaction([&] {
    for (auto& row : waiting) setStatus(row["objectId"], "DOWNLOAD");
    return true;
  });
  // `enqueue` reads the database. In a transaction this would be impossible after a failed write, so it is
  // called outside.
  for (auto& row : waiting)
    enqueue(urlByVersion(row, row["storeVersion"]), row["folderName"], row["objectId"]);
}

void CreatorClient::cancelAssetDownload(const std::string& objectId) {
  removeProgressLine();
  const std::string status = column(objectId, "status");
  if (!isDownloadPending(status)) return;
  const bool isCurrent = isDownloading && queue[current].objectId == objectId;
  if (isCurrent && !request.running()) return;  // it is downloaded already, and being unpacked
  setStatus(objectId, "none");
  if (!isCurrent) return;
  std::exchange(request, {}).cancel();
  finishCurrent();
}

void CreatorClient::forgetPack(const std::string& objectId) {
  StorymintGlobalDb.run(
      "UPDATE Assets SET status = 'none', myVersion = '0', isUpdateAvailable = 'false' WHERE objectId = ?",
      {objectId});
}

}  // namespace app
