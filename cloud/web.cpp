#include "cloud/web.h"

#include <mutex>

#include "cloud/encryption.h"
#include "cloud/errors.h"
#include "cloud/incoming.h"
#include "cloud/objects.h"
#include "engine/data/cipher.h"

namespace cloud {

using namespace engine;

Path webPath(std::string_view path) {
  if (path.size() > 4000) throw HttpError{404};  // too long for any disk, and slow to check
  auto file = documents / "web";
  while (!path.empty()) {
    auto part = path.substr(0, path.find('/'));
    path.remove_prefix(std::min(part.size() + 1, path.size()));
    if (part.empty()) continue;
    if (!isPathPart(part) || part.size() > 255) throw HttpError{404};
    file = file / part;
  }
  return file;
}

Path servedFile(const Path& path) {
  auto enciphered = documents / ("enciphered" + path.name.substr(3));
  return fileInfo(path) ? path : fileExists(enciphered) ? enciphered : Path(path.name);
}

// Desktop builds request a pack with an "e" before its name, such as "eAnimals.zip". Returns this encrypted
// version of the pack, and creates it on the first request.
static std::optional<Path> desktopPack(const Config& config, std::string path) {
  auto name = path.rfind('/') + 1;
  if (!path.starts_with("web/VYP/packs/") || !path.substr(name).starts_with('e')) return {};
  path.erase(name, 1);
  // A request for "e.." has a valid name. But without the "e" the name is "..", which would lead out of the
  // folder.
  if (!isPathPart(path.substr(name))) return {};
  auto pack = servedFile(documents / path), encrypted = documents / ("desktop" + path.substr(3));
  static std::mutex mutex;
  std::lock_guard lock(mutex);
  bool isReady =
      fileExists(encrypted) || (fileExists(pack) && encryptPictures(pack, encrypted, config["pageKey"]));
  return isReady ? std::optional(encrypted) : std::nullopt;
}

void sendWebFile(const Config& config, const Request& request, Response& response) {
  auto path = webPath(request.path), file = servedFile(path);
  if (!fileInfo(file)) file = desktopPack(config, path.name).value_or(file);
  sendFile(request, response, fullPath(file).value_or(""));
}

std::string takeUpload(Body& body, const std::string& name) {
  if (!isPathPart(name) || name.size() > 200 || !isUtf8(name)) throw HttpError{400};
  IncomingFile file;
  body.read([&](std::string_view piece) { return file.writeUpload(piece); });
  auto stored = randomText(20) + "-" + name;
  if (!file.moveTo(documents / ("web/" + stored))) throw HttpError{500};
  return stored;
}

}  // namespace cloud
