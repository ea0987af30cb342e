#include "cloud/faults.h"

#include <sys/stat.h>

#include <array>
#include <chrono>
#include <fstream>
#include <mutex>
#include <thread>
#include <utility>

#include "cloud/https.h"
#include "engine/data/json.h"
#include "engine/files/faults.h"
#include "engine/files/files.h"

namespace cloud::faults {

using namespace engine;

namespace {

bool isEnabled = false;
std::mutex mutex;
Json rules = Json::array();  // from faults.json; each rule also counts the requests that it has matched
using Version = std::array<long long, 3>;  // inode and modification time of faults.json
Version version{};
// The version of the rules that made this thread's request fail. If the matching rule is "silent" or "wait",
// the request waits in `keepSilent` until the rules have another version.
thread_local Version ownVersion{};

void readRules() {
  struct stat info {};
  auto file = fullPath(documents / "faults.json");
  if (!file || stat(file->c_str(), &info) != 0) info.st_ino = 0;
  if (Version now{(long long)(info.st_ino), info.st_mtim.tv_sec, info.st_mtim.tv_nsec};
      std::exchange(version, now) == now)
    return;
  rules = info.st_ino ? parseJson(readFile(documents / "faults.json").value_or("")).value_or(Json::array())
                      : Json::array();
}

}  // namespace

bool areEnabled() { return isEnabled; }

void enable() {
  isEnabled = true;
  setFaultInjector([](std::string_view operation, std::string_view path) {
    auto how = failureFor("disk", std::string(operation) + " " + std::string(path));
    return how == "die" ? Fault::die : how.empty() ? Fault::none : Fault::fail;
  });
}

std::string failureFor(const std::string& service, const std::string& path) {
  if (!isEnabled) return {};
  std::lock_guard lock(mutex);
  readRules();
  for (auto& rule : rules) {
    if (textAt(rule, "service") != service || path.find(textAt(rule, "path")) == std::string::npos) continue;
    auto matches = rule.value("matches", 0) + 1;
    rule["matches"] = matches;
    auto first = rule.value("first", 1), count = rule.value("count", 1 << 30);
    if (matches < first || matches - first >= count) continue;
    ownVersion = version;
    return textAt(rule, "how");
  }
  return {};
}

void keepSilent() {
  if (auto file = fullPath(documents / "faults.held")) std::ofstream{*file};
  auto isChanged = [] {
    std::lock_guard lock(mutex);
    readRules();
    return version != ownVersion;
  };
  while (!isChanged()) std::this_thread::sleep_for(20ms);
}

bool respondInstead(const std::string& how, Response& response) {
  if (how.empty() || how == "cut" || how == "wait" || how == "noETag" || how == "lost") return false;
  if (how == "silent") keepSilent();
  if (how == "silent" || how == "refused")
    response.isLost = true;
  else if (how == "garbage")
    response.body = "\x1f{<%\xff not what you asked for";
  else if (how == "page")
    response = {.headers = {{"ETag", "\"65a1-4f2\""}}, .body = "<html><body>Blocked</body></html>"};
  else if (how.ends_with('.'))
    response.body = Json{{"error", how}}.dump();
  else
    response.status = std::stoi(how);
  return true;
}

}  // namespace cloud::faults
