// The client's set-up, and the two records that it keeps on the device: who is signed in, and what all users
// share.
#include <algorithm>

#include "app/overlay.h"
#include "app/parse/inside.h"

namespace app {
namespace {

std::string encode(const Json& record) {
  return toBase64(encryptDes(record.dump(), setting("sessionFileKey")));
}

// A file that can't be read counts as missing.
std::optional<Json> decode(const Path& file) {
  auto text = fileExists(file) ? readFile(file) : std::nullopt;
  auto enciphered = text ? fromBase64(*text) : std::nullopt;
  auto plain = enciphered ? decryptDes(*enciphered, setting("sessionFileKey")) : std::nullopt;
  auto record = plain ? parseJson(*plain) : std::nullopt;
  if (text && !(record && record->is_object())) {
    print("Can't read the record in " + file.name);
    return std::nullopt;
  }
  return record;
}

Json newAppGlobal() {
  constexpr int dueAtOnce = 21600;  // six hours after 1970: the pollers look back six hours
  const std::int64_t now = clockTime();
  return {{"lastloggedinuser", ""},
          {"globalsAndBgAdPollFreq", 360},
          {"globalsAndBgAdPollFreqLastQueryTime", dueAtOnce},
          {"admobAdPollFreq", 30},
          {"userMsgPollFreq", 168},
          {"userMsgPollFreqLastQueryTime", now},
          {"assetsPollFreq", 720},
          {"assetsPollFreqLastQueryTime", now},
          {"booksStatsPollFreq", 24},
          {"booksStatsPollFreqLastQueryTime", now},
          {"booksPollFreq", 72},
          {"booksPollFreqLastQueryTime", dueAtOnce}};
}

Overlay promotion;

void showPromotion(const std::string& clickUrl) {
  Object shown = promotion.open(caches / "glbpromoimg.png");
  if (!shown.loaded()) return promotion.remove();
  if (!clickUrl.empty()) shown.onRelease([=] { openAddress(clickUrl); });
  promotion.closeButton("creator/close.png", 5, 5);
}

}  // namespace

const ClientGeneration liveGeneration{
    .newSession = {{"sessionToken", ""},
                   {"userObjectId", ""},
                   {"username", ""},
                   {"password", ""},
                   {"email", ""},
                   {"fullname", ""},
                   {"isLoggedIn", false},
                   {"isGlobalUser", true},
                   {"userrole", "Student"},
                   {"suffix", ""},
                   {"country", ""},
                   {"city", ""}},
    .newAppGlobal = newAppGlobal,
    .globalsKeys = {{"globalsAndBgAdPollFreq", "globalsAndBgAdPollFreq"},
                    {"usermsgPollFreq", "userMsgPollFreq"},
                    {"adDelayFreq", "admobAdPollFreq"}},
};

CloudClient& liveClient() {
  static CloudClient client(liveGeneration);
  return client;
}

CloudClient::CloudClient(const ClientGeneration& generation) : inside_(new Inside{*this, generation}) {
  // There is one listener, and only the live client's session is the app's.
  if (&generation != &liveGeneration) return;
  backend::onSessionEnded([inside = inside_.get()](auto& token) { inside->sessionEnded(token); });
}
CloudClient::~CloudClient() = default;

Json CloudClient::init(const std::string& username) { return inside_->loadUserSessionData(username); }

// ---- The session record ----

Json CloudClient::Inside::storedSession(const std::string& username) const {
  if (!username.empty() && !isPathPart(username)) return generation.newSession;
  return decode(documents / (username.empty() ? "userdata.cfg" : username + "_userdata.cfg"))
      .value_or(generation.newSession);
}

Json CloudClient::Inside::loadUserSessionData(const std::string& username) {
  Json session = storedSession(username);
  if (!generation.activateOnLoad) return session;
  const std::string token = textAt(session, "sessionToken");
  if (!token.empty()) session["isLoggedIn"] = true;
  backend::setSessionToken(token);
  saveUserSessionData(session);
  return session;
}

bool CloudClient::Inside::keep(const std::string& username, const Json& changes) {
  Json session = storedSession(username);
  session["username"] = username;
  session.update(changes);
  if (!saveUserSessionData(session)) return false;
  if (textAt(usersessiondata, "username") == username) usersessiondata.update(changes);
  return true;
}

bool CloudClient::Inside::saveUserSessionData(const Json& record) {
  const std::string username = textAt(record, "username");
  if (username.empty()) return true;
  return isPathPart(username) && writeFile(documents / (username + "_userdata.cfg"), encode(record));
}

// ---- The app-global record ----

std::string CloudClient::Inside::appglobalFileName() const {
  return isOffline ? "appglobal.cfg" : "appglobal_online.cfg";
}

bool CloudClient::saveAppGlobalData(const Json& record) {
  return writeFile(documents / inside_->appglobalFileName(), encode(record));
}

std::optional<Json> CloudClient::loadAppGlobalData() {
  if (auto stored = decode(documents / inside_->appglobalFileName())) return stored;
  Json record = inside_->generation.newAppGlobal();
  if (!saveAppGlobalData(record)) return std::nullopt;
  return record;
}

bool CloudClient::Inside::signedIn(const Json& session, Json& appglobal) {
  Json record = appglobal;
  record["lastloggedinuser"] = textAt(session, "username");
  if (!saveUserSessionData(session) || !client.saveAppGlobalData(record)) return false;
  appglobal = record;
  backend::setSessionToken(textAt(session, "sessionToken"));
  return true;
}

// ---- Skeleton files ----

std::optional<std::string> CloudClient::decryptJsonData(const std::string& path, Base base) {
  print("jsonPath " + path);
  constexpr std::size_t ending = std::string_view(".json").size();
  if (path.size() <= ending) return std::nullopt;
  auto text = readFile(base / path.substr(0, path.size() - ending));
  auto enciphered = text ? fromBase64(*text) : std::nullopt;
  return enciphered ? decryptDes(*enciphered, setting("skeletonKey")) : std::nullopt;
}

bool CloudClient::encryptJsonData() {
  auto plain = readFile(documents / "skeleton.json");
  return plain && writeFile(documents / "skeleton", toBase64(encryptDes(*plain, setting("skeletonKey"))));
}

// ---- The service's global settings ----

static Chain pollGlobals(CloudClient& client, const ClientGeneration& generation, std::string appname,
                         std::string platform) {
  Reply globals = co_await query("Globals", with("appname", appname, "platform", platform), 1);
  if (globals.failed()) co_return;  // the next title page asks again
  const Json found = globals.first();
  if (found.is_null() || (found.contains("appdata") && appname == "com.tallowin.MintChildrenBook")) {
    Json values = parseJson(textAt(found, "appdata")).value_or(Json::object());
    for (auto& [theirs, ours] : generation.globalsKeys)
      if (values.contains(theirs)) gAppGlobalData[ours] = values[theirs];
    gAppGlobalData["globalsAndBgAdPollFreqLastQueryTime"] = clockTime();
    client.saveAppGlobalData(gAppGlobalData);
  }
  const std::string promoUrl = textAt(found, "promoUrl"), clickUrl = textAt(found, "clickUrl");
  if (promoUrl.empty()) co_return;
  HttpAnswer loaded = co_await fetched(promoUrl, caches / "glbpromoimg.png");
  if (loaded.ok()) showPromotion(clickUrl);
}

void CloudClient::queryGlobals(const std::string& appname, const std::string& platform) {
  pollGlobals(*this, inside_->generation, appname, platform);
}

// ---- What the client's files share ----

std::string passwordHash(const std::string& username, const std::string& password) {
  return toBase64(hmacSha1(setting("passwordHashKey"), username + password));
}

std::string failure(const Reply& reply, const std::string& what) {
  return "ERROR - " + what + (what.empty() ? "" : " ") +
         (reply.refused      ? reply.error
          : reply.timedOut() ? "Please check your Internet connection."
                             : "Please try again.");
}

bool CloudClient::Inside::refuse(const std::string& message) const {
  if (generation.reportSilentEnds) stopProgressDialog(message);
  return false;
}

std::string getLastPart(std::string_view text, char separator) {
  while (text.ends_with(separator)) text.remove_suffix(1);
  return std::string(text.substr(text.rfind(separator) + 1));
}

std::size_t letters(std::string_view text) {
  return std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; });
}

bool emptyDirectory(const Path& folder) {
  if (!folderExists(folder)) return false;
  for (auto& name : listFolder(folder)) removeTree(folder / name);
  return true;
}

}  // namespace app
