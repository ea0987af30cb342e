#include "app/creator/catalogue.h"

#include <algorithm>

#include "app/creator/parsehandler.h"
#include "app/databases.h"
#include "app/main.h"
#include "app/parse/backend.h"
#include "app/parse/parsehandler.h"
#include "app/toast.h"

namespace app {
namespace {

const std::string textPackFolder = "Assets/Abc";
const Path builtIn = "creator/Assets.zip", unpackedStamp = documents / "Assets.txt";

std::string urlAt(const Json& record, const char* name) {
  const std::string url = textAt(record, name);
  return url.empty() ? "NULL" : withoutServer(url);
}

// The folder name comes from the service and becomes a path, so it has to be checked.
bool isPackFolder(const std::string& folder) {
  auto parts = split(folder, "/");
  return parts.size() > 1 && parts[0] == "Assets" &&
         std::ranges::all_of(parts, [](auto& part) { return isPathPart(part); });
}

std::optional<Row> findPack(const std::string& objectId) {
  auto rows = StorymintGlobalDb.rows("SELECT * FROM Assets WHERE objectId = ?", {objectId});
  return rows.empty() ? std::nullopt : std::optional(rows.front());
}

void savePack(const Json& record) {
  const std::string id = textAt(record, "objectId"), folder = textAt(record, "assetPath"),
                    version = textAt(record, "assetVersion");
  if (id.empty() || !isPackFolder(folder) || textAt(record, "assetFUrl").empty() || version.empty()) return;
  auto before = findPack(id);
  if (!before) {
    StorymintGlobalDb.run(
        "INSERT INTO Assets (objectId, isUpdateAvailable, myVersion, status) VALUES (?, 'false', '0', "
        "'none')",
        {id});
    if (!makeFolder(documents / folder)) print("Can't create the folder " + folder);
  }
  StorymintGlobalDb.run(
      "UPDATE Assets SET folderName = ?, assetPromoUrl = ?, isFree = ?, fullUrl = ?, assetD1Url = ?, "
      "assetD2Url = ?, storeVersion = ? WHERE objectId = ?",
      {folder, urlAt(record, "assetPromoUrl"), isTrue(record, "isFree") ? "true" : "false",
       urlAt(record, "assetFUrl"), urlAt(record, "assetD1Url"), urlAt(record, "assetD2Url"), version, id});
  if (!before || (*before)["status"] != "DOWNLOADED") return;

  if ((*before)["myVersion"].empty()) {  // a pack that came with the app counts as up to date
    updateDatabase("Assets", version, id, "myVersion");
    return;
  }
  updateDatabase("Assets", "true", id, "isUpdateAvailable");
  const auto updated = findPack(id);  // nothing if a write has failed, as on a full disk
  const std::string url = updated ? urlByVersion(*updated, version) : "";
  if (url.empty()) return;
  std::string name = url.substr(url.rfind('/') + 1);
  creatorClient().scheduleAssetsDownloads(
      url, name.substr(0, name.size() - std::min<std::size_t>(name.size(), 4)), id);
}

}  // namespace

CreatorClient& creatorClient() {
  static CreatorClient client;
  return client;
}

std::string urlByVersion(const Row& pack, const std::string& version) {
  const double installed = parseNumber(pack["myVersion"]).value_or(0),
               versionsBehind = parseNumber(version).value_or(0) - installed;
  if (installed != 0 && versionsBehind == 0) return "";
  const char* column = installed == 0        ? "fullUrl"
                       : versionsBehind == 1 ? "assetD1Url"
                       : versionsBehind == 2 ? "assetD2Url"
                                             : "fullUrl";
  return pack[column] == "NULL" ? "" : pack[column];
}

void CreatorClient::queryAssetsSinceLast(std::int64_t since, std::function<void()> then) {
  backend::query({"Assets", {{"updatedAt", {{"$gte", since}}}}}, [=](const backend::Reply& reply) {
    if (reply.failed()) return;
    // In one transaction: single writes would take a minute on a slow disk.
    const bool isSaved = StorymintGlobalDb.runTransaction([&] {
      for (auto& record : reply.result) savePack(record);
      return true;
    });
    if (isSaved) {
      gAppGlobalData["assetsPollFreqLastQueryTime"] = unixTime();
      if (since == 0) gAppGlobalData["assetsKnownFrom"] = setting("applicationId");
      parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
    }
    if (then) then();
  });
}

void CreatorClient::unpackBuiltInAssets(bool again) {
  const std::string stamp = readFile("creator/Assets.txt").value_or("");
  if (!again && fileExists(unpackedStamp) && folderExists(documents / "Assets") &&
      readFile(unpackedStamp) == stamp)
    return;
  unzip(builtIn, documents / "", [stamp](bool isError) {
    if (isError || !writeFile(unpackedStamp, stamp)) {
      toast->show("The pictures for your books could not be unpacked. " + freeSpaceHint(startAgain), 6000ms);
      return;
    }
    if (const auto pack = creatorClient().getSchedulingData(textPackFolder))
      updateDatabase("Assets", "DOWNLOADED", pack->objectId, "status");
    else if (const std::string id = setting("textPackId"); !id.empty())
      StorymintGlobalDb.run(
          "INSERT INTO Assets (objectId, folderName, isFree, isUpdateAvailable, myVersion, status) "
          "VALUES (?, ?, 'true', 'false', '', 'DOWNLOADED')",
          {id, textPackFolder});
  });
}

}  // namespace app
