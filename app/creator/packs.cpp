// Packs of pictures on their way to this device.
#include <algorithm>
#include <set>

#include "app/creator/catalogue.h"
#include "app/creator/pack_questions.h"
#include "app/creator/shared.h"
#include "app/databases.h"
#include "app/main.h"
#include "app/parse/backend.h"
#include "app/toast.h"

namespace app {
namespace {

struct Entry {
  std::string url, fileName, objectId;
  std::string version;  // what the store offered when it was asked for
};
std::vector<Entry> entries;  // stay until the last one has had its turn
std::size_t cursor = 0;      // whose turn it is
bool busy = false;
HttpCall request;

const Path archive = temporary / "pack.zip";

std::string column(const std::string& objectId, const char* name) {
  auto rows = StorymintGlobalDb.rows("SELECT * FROM Assets WHERE objectId = ?", {objectId});
  return rows.empty() ? "" : rows.front()[name];
}
void setStatus(const std::string& objectId, const char* status) {
  updateDatabase("Assets", status, objectId, "status");
}

void rebuildShelf() {
  if (creator::rebuildAssetShelf) creator::rebuildAssetShelf();
}

// Why a pack waits is told once. Then it is tried again in silence, until somebody asks for packs.
std::set<std::string> told;
void tellWhy(const Entry& entry, const std::string& reason, Ms time = 3000ms) {
  if (told.insert(entry.objectId).second) toast->show(reason, time);
}

// ---- The line at the bottom of the screen ----

void removeProgressLine() {
  assetDownloadProgText.remove();
  assetDownloadProgTextBg.remove();
}

void showProgressLine() {
  removeProgressLine();
  assetDownloadProgText = text(
      "Downloading Assets pack " + std::to_string(cursor + 1) + "/" + std::to_string(entries.size()) + "..",
      {.size = 20});
  assetDownloadProgTextBg = rectangle(assetDownloadProgText.width() + 10, 30).fill(black).alpha(0.8);
  assetDownloadProgTextBg.anchor(left).at(5, canvasHeight - 20).floating();
  assetDownloadProgText.anchor(left).at(7, canvasHeight - 20).floating();
}

// ---- One after the other ----

void start(const Entry& entry);

void goOn() {
  for (; cursor < entries.size(); ++cursor)
    if (isWaiting(column(entries[cursor].objectId, "status"))) return start(Entry(entries[cursor]));
  entries.clear();
  cursor = 0;
}

void goOnWithNext() {
  ++cursor;
  busy = false;
  goOn();
}

// Packs bring pictures and characters, and change nothing else on the device.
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
          tellWhy(entry, "The pictures could not be unpacked. " + makeRoom(), 5200ms);
        } else {
          StorymintGlobalDb.run(
              "UPDATE Assets SET status = 'DOWNLOADED', isUpdateAvailable = 'false', myVersion = ? WHERE "
              "objectId = ?",
              {entry.version, entry.objectId});
        }
        creator::helpAnimation::updateAssetsProgress("remove");
        goOnWithNext();
      },
      belongsInPack);
}

void ended(const Entry& entry, const HttpAnswer& answer) {
  request = {};
  if (answer.ok()) return install(entry);
  setStatus(entry.objectId, "NETWORK_ERR");
  removeProgressLine();
  rebuildShelf();
  if (answer.error.empty()) {
    tellWhy(entry, "Error: Network error - Asset pack Download Failed.");
    return goOnWithNext();
  }
  // The next one would fail as well: they wait for the title page, or until somebody asks again.
  busy = false;
  tellWhy(entry,
          whyNotFetched(answer,
                        "Network error - Asset download failed. Please check your Internet connection..."));
  for (auto& waiting : entries) told.insert(waiting.objectId);
}

void start(const Entry& entry) {
  busy = true;
  HttpEvents events;
  events.began = [entry](auto&) {
    setStatus(entry.objectId, "DOWNLOADING");
    if (!told.contains(entry.objectId))
      toast->show("Asset pack \"" + entry.fileName + "\" Download started...", 3000ms);
    showProgressLine();
  };
  events.progress = [entry](double bytes, double expected) {
    if (expected > 0)
      creator::helpAnimation::updateAssetsProgress(
          entry.fileName, "Progress: " + std::to_string(int(100 * bytes / expected)) + "%");
  };
  events.ended = [entry](const HttpAnswer& answer) { ended(entry, answer); };
  std::string url = entry.url;
  if (deviceName == "Win32") url.insert(url.rfind('/') + 1, "e");  // it gets its packs enciphered
  request = http({.url = withServer(url), .into = archive}, events);
}

void add(const std::string& url, const std::string& fileName, const std::string& objectId) {
  entries.push_back({url, fileName, objectId, column(objectId, "storeVersion")});
  if (column(objectId, "status") != "DOWNLOAD") setStatus(objectId, "DOWNLOAD");
  if (!busy) goOn();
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
  told.clear();
  add(url, fileName, objectId);
}

void CreatorClient::fetchPacks(const std::set<std::string>& folders) {
  auto fetch = [=, this] {
    for (auto& folder : folders)
      if (auto pack = getSchedulingData(folder);
          pack && !isWaiting(pack->status) && !pack->url.empty() && pack->url != "NULL")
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
  if (busy) return;
  if (!entries.empty()) {  // the next one first: perhaps it was that pack, and not the network
    std::rotate(entries.begin() + long(cursor), entries.begin() + long(cursor) + 1, entries.end());
    return goOn();
  }
  Rows waiting = StorymintGlobalDb.rows("SELECT * FROM Assets ORDER BY ID");
  std::erase_if(waiting, [](const Row& row) {
    return !isWaiting(row["status"]) || urlByVersion(row, row["storeVersion"]).empty();
  });
  StorymintGlobalDb.runAll([&] {  // where a proxy refuses them all, a slow disk would take a minute each time
    for (auto& row : waiting) setStatus(row["objectId"], "DOWNLOAD");
    return true;
  });
  // Only now: where the disk is full, nothing more could be read in there.
  for (auto& row : waiting) add(urlByVersion(row, row["storeVersion"]), row["folderName"], row["objectId"]);
}

void CreatorClient::cancelAssetDownload(const std::string& objectId) {
  removeProgressLine();
  const std::string status = column(objectId, "status");
  if (!isWaiting(status)) return;
  const bool isComing = busy && entries[cursor].objectId == objectId;
  if (isComing && !request.running()) return;  // it is there already, and being unpacked
  setStatus(objectId, "none");
  if (!isComing) return;
  std::exchange(request, {}).cancel();
  goOnWithNext();
}

void CreatorClient::forgetPack(const std::string& objectId) {
  StorymintGlobalDb.run(
      "UPDATE Assets SET status = 'none', myVersion = '0', isUpdateAvailable = 'false' WHERE objectId = ?",
      {objectId});
}

}  // namespace app
