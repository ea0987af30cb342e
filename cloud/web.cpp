#include "cloud/web.h"

#include "cloud/answers.h"
#include "cloud/incoming.h"
#include "engine/data/cipher.h"
#include "engine/data/json.h"

namespace cloud {

using namespace engine;

Path webPath(std::string_view path) {
  auto place = documents / "web";
  while (!path.empty()) {
    auto part = path.substr(0, path.find('/'));
    path.remove_prefix(std::min(part.size() + 1, path.size()));
    if (part.empty()) continue;
    if (!isPathPart(part) || part.size() > 255) throw HttpError{404};
    place = place / part;
  }
  return place;
}

void showFile(const Request& request, Response& response) {
  auto file = webPath(request.path);
  auto enciphered = documents / ("enciphered" + file.name.substr(3));
  if (!fileInfo(file)) file = fileExists(enciphered) ? enciphered : Path(file.name);
  sendFile(request, response, onDisk(file).value_or(""));
}

static bool isUtf8(const std::string& text) {
  try {
    return !Json(text).dump().empty();
  } catch (const Json::exception&) {
    return false;
  }
}

std::string takeUpload(Body& body, const std::string& name) {
  if (!isPathPart(name) || name.size() > 200 || !isUtf8(name)) throw HttpError{400};
  Incoming file;
  body.read([&](std::string_view piece) { return file.write(piece); });
  auto stored = randomText(20) + "-" + name;
  if (!file.moveTo(documents / ("web/" + stored))) throw HttpError{500};
  return stored;
}

}  // namespace cloud
