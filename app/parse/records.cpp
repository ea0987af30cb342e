// The cloud client's set-up, and its two records on the device: the session of each user, and the app-global
// record, which all users share.
#include <algorithm>

#include "app/main.h"
#include "app/parse/news.h"
#include "app/parse/parts.h"
#include "app/toast.h"

namespace app {
namespace {

std::optional<std::string> decryptText(const std::string& text, const std::string& key) {
  auto encrypted = fromBase64(text);
  return encrypted ? decryptDes(*encrypted, key) : std::nullopt;
}

}  // namespace

std::string CloudClient::Implementation::encode(const Json& record) const {
  return generation.hasOwnFiles ? record.dump()
                                : toBase64(encryptDes(record.dump(), setting("sessionFileKey")));
}

std::optional<Json> CloudClient::Implementation::decode(const Path& file) const {
  auto text = readFileIfExists(file);
  auto plain = text && !generation.hasOwnFiles ? decryptText(*text, setting("sessionFileKey")) : text;
  auto record = plain ? parseJson(*plain) : std::nullopt;
  if (text && !(record && record->is_object())) {
    print("Can't read the record in " + file.name);
    return std::nullopt;
  }
  return record;
}

static Json newAppGlobal() {
  constexpr int dueAtOnce = 21600;  // a time in 1970, so that the first poll is due at once
  const std::int64_t now = unixTime();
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

CloudClient::CloudClient(const ClientGeneration& generation)
    : implementation_(new Implementation{*this, generation}) {
  downloadFileNext = [inside = implementation_.get()](auto& username) {
    inside->downloadPublishedBooks(username);
  };
  // When the services reject the app's session, only the live client signs the user out. The session always
  // belongs to this client, not to one of the older clients (generations.h).
  if (&generation != &liveGeneration) return;
  backend::onSessionEnded([inside = implementation_.get()](auto& token) { inside->sessionEnded(token); });
  s3::onSessionRefused = backend::endSession;
}
CloudClient::~CloudClient() = default;

Json CloudClient::init(const std::string& username) { return implementation_->loadUserSessionData(username); }

// ---- The session record ----

Path CloudClient::Implementation::sessionFile(const std::string& username) const {
  if (generation.hasOwnFiles) return documents / "userdata";
  return documents / (username.empty() ? "userdata.cfg" : username + "_userdata.cfg");
}

Json CloudClient::Implementation::storedSession(const std::string& username) const {
  if (!username.empty() && !isPathPart(username)) return generation.newSession;
  const Json session = decode(sessionFile(username)).value_or(generation.newSession);
  const bool isOtherUser = !username.empty() && textAt(session, "username") != username;
  return generation.hasOwnFiles && isOtherUser ? generation.newSession : session;
}

Json CloudClient::Implementation::loadUserSessionData(const std::string& username) {
  if (generation.logs == ClientGeneration::records)
    print("loadUserSessionData called with username = " + username);
  Json session = storedSession(username);
  if (!generation.activateOnLoad) return session;
  const std::string token = textAt(session, "sessionToken");
  // If several computers share a home folder, this user may have signed in or out on another one. Here, the
  // user stays as before. The record isn't changed, so that it stays valid there. If the token is already in
  // use, the user has signed in here.
  const bool isLoaded = !username.empty() && textAt(usersessiondata, "username") == username;
  if (isLoaded && isSignedIn(username) == token.empty() && token != backend::sessionToken()) {
    backend::setSessionToken(textAt(usersessiondata, "sessionToken"));
    return usersessiondata;
  }
  if (!token.empty()) session["isLoggedIn"] = true;
  if (!token.empty() || !generation.hasOwnFiles) backend::setSessionToken(token);
  // The live client saves the record each time it is loaded. A client with its own file only saves it if the
  // file doesn't exist yet.
  const bool isNew = !fileExists(sessionFile(username));
  const bool isSaved = (generation.hasOwnFiles && !isNew) || saveUserSessionData(session);
  return isSaved || !generation.hasOwnFiles ? session : Json();
}

bool CloudClient::Implementation::updateStoredSession(const std::string& username, const Json& changes) {
  Json session = storedSession(username);
  session["username"] = username;
  session.update(changes);
  // With a new token, the record would sign the user in on another computer where she has signed out.
  if (changes.contains("sessionToken") && !isTrue(session, "isLoggedIn")) session["sessionToken"] = "";
  if (!saveUserSessionData(session)) return false;
  if (!generation.hasOwnFiles && textAt(usersessiondata, "username") == username)
    usersessiondata.update(changes);
  return true;
}

bool CloudClient::Implementation::saveUserSessionData(const Json& record) {
  const std::string username = textAt(record, "username");
  if (username.empty() && !generation.hasOwnFiles) return true;
  return (username.empty() || isPathPart(username)) && writeFile(sessionFile(username), encode(record));
}

// ---- The app-global record ----

std::string CloudClient::Implementation::appglobalFileName() const {
  return isOffline || generation.hasOwnFiles ? "appglobal.cfg" : "appglobal_online.cfg";
}

bool CloudClient::saveAppGlobalData(const Json& record) {
  const Path file = documents / implementation_->appglobalFileName();
  // In the offline edition, the live client's record has the same file name. A client with its own files
  // can't decode that record, and must not overwrite it.
  if (implementation_->generation.hasOwnFiles && fileExists(file) && !implementation_->decode(file))
    return false;
  if (!writeFile(file, implementation_->encode(record))) return false;
  implementation_->lastUser = textAt(record, "lastloggedinuser");
  return true;
}

std::optional<Json> CloudClient::loadAppGlobalData() {
  const ClientGeneration& generation = implementation_->generation;
  const Path file = documents / implementation_->appglobalFileName();
  if (auto stored = implementation_->decode(file)) {
    if (generation.logs == ClientGeneration::records)
      print("appglobaldata.lastloggedinuser : " + textAt(*stored, "lastloggedinuser"));
    // If several computers share a home folder, somebody else may have signed in on another one.
    std::string& here = implementation_->lastUser;
    if (here.empty())
      here = textAt(*stored, "lastloggedinuser");
    else if (!generation.hasOwnFiles)
      (*stored)["lastloggedinuser"] = here;
    return stored;
  }
  Json record = generation.newAppGlobal();
  if (!saveAppGlobalData(record) && !(generation.hasOwnFiles && fileExists(file))) return std::nullopt;
  return record;
}

std::vector<std::string> CloudClient::Implementation::formerNames(const Json& session) const {
  const std::string ending = "_userdata.cfg", id = textAt(session, "userObjectId");
  std::vector<std::string> names;
  if (generation.hasOwnFiles || id.empty()) return names;
  for (auto& file : listFolder(documents / "")) {
    if (!file.ends_with(ending)) continue;
    const std::string name = file.substr(0, file.size() - ending.size());
    if (name != textAt(session, "username") && textAt(storedSession(name), "userObjectId") == id)
      names.push_back(name);
  }
  return names;
}

bool CloudClient::Implementation::saveSignIn(const Json& session, Json& appglobal) {
  Json record = appglobal;
  const std::string username = textAt(session, "username");
  // If the account had other user names before, the works under these names have to be moved to the new name.
  // If this is the first sign-in on the device, the works that were made without an account have to be moved,
  // too. The app does this after the sign-in (course/earlier_work.h).
  if (textAt(record, "lastloggedinuser").empty()) record["earlierNames"][""] = username;
  for (auto& name : formerNames(session)) record["earlierNames"][name] = username;
  record["lastloggedinuser"] = username;
  if (!saveUserSessionData(session)) return false;
  if (!client.saveAppGlobalData(record) && !generation.hasOwnFiles) return false;
  appglobal = record;
  backend::setSessionToken(textAt(session, "sessionToken"));
  return true;
}

// ---- The encrypted skeletons of animated characters ----

std::optional<std::string> CloudClient::decryptJsonData(const std::string& path, Base base) {
  constexpr std::size_t ending = std::string_view(".json").size();
  const std::string file = path.substr(0, path.size() - std::min(ending, path.size()));
  if (implementation_->generation.logs == ClientGeneration::paths) print("jsonPath " + path);
  if (implementation_->generation.logs == ClientGeneration::shortPaths) print("jsonPath " + file);
  auto text = file.empty() ? std::nullopt : readFile(base / file);
  if (!text) return std::nullopt;
  // With a wrong key, decryption sometimes succeeds, but the result isn't JSON.
  for (auto& key : split(setting("skeletonKey") + " " + setting("skeletonKeys"), " "))
    if (auto plain = decryptText(*text, key); plain && parseJson(*plain)) return plain;
  return std::nullopt;
}

bool CloudClient::encryptJsonData() {
  auto plain = readFile(documents / "skeleton.json");
  return plain && writeFile(documents / "skeleton", toBase64(encryptDes(*plain, setting("skeletonKey"))));
}

// ---- The service's global settings ----

static DetachedTask pollGlobals(CloudClient& client, const ClientGeneration& generation, std::string appname,
                                std::string platform) {
  Reply globals = co_await query("Globals", with("appname", appname, "platform", platform), 1);
  if (globals.failed()) co_return;  // the app queries again when the title page is opened next
  const Json found = globals.first();
  if (found.is_null() || (found.contains("appdata") && appname == "com.tallowin.MintChildrenBook")) {
    Json values = parseJson(textAt(found, "appdata")).value_or(Json::object());
    for (auto& [theirs, ours] : generation.globalsKeys)
      if (values.contains(theirs)) gAppGlobalData[ours] = values[theirs];
    gAppGlobalData["globalsAndBgAdPollFreqLastQueryTime"] = unixTime();
    client.saveAppGlobalData(gAppGlobalData);
  }
  const std::string promoUrl = textAt(found, "promoUrl"), clickUrl = textAt(found, "clickUrl");
  if (promoUrl.empty()) co_return;
  HttpResponse loaded = co_await httpDownload(promoUrl, caches / "glbpromoimg.png");
  if (loaded.ok()) deliver("Promotion", {.value1 = clickUrl});
}

void CloudClient::queryGlobals(const std::string& appname, const std::string& platform) {
  pollGlobals(*this, implementation_->generation, appname, platform);
}

// ---- Shared by the client's files ----

std::string passwordHash(const std::string& username, const std::string& password) {
  return toBase64(hmacSha1(setting("passwordHashKey"), username + password));
}

std::string failure(const Reply& reply, const std::string& what) {
  return "ERROR - " + what + (what.empty() ? "" : " ") +
         (reply.refused      ? reply.error
          : reply.timedOut() ? "Please check your Internet connection."
                             : "Please try again.");
}

// If this device is full, or the storage refuses the file because of a quota, it doesn't help to try again at
// once. Then the message says why.
std::string storageFailure(const s3::Result& result, const std::string& what) {
  return "ERROR - " + what + " " +
         (!result.quotaMessage.empty() ? result.quotaMessage
          : result.isWriteFailure()    ? freeSpaceHint()
                                       : "Please try again.");
}

bool CloudClient::Implementation::refuse(const std::string& message) const {
  if (generation.reportsRefusedCalls) stopProgressDialog(message);
  return false;
}

std::string getLastPart(std::string_view text, char separator) {
  while (text.ends_with(separator)) text.remove_suffix(1);
  return std::string(text.substr(text.rfind(separator) + 1));
}

bool emptyDirectory(const Path& folder) {
  if (!folderExists(folder)) return false;
  for (auto& name : listFolder(folder)) removeTree(folder / name);
  return true;
}

}  // namespace app
