#include "app/main.h"

#include <algorithm>
#include <cmath>

#include "app/user.h"

namespace app {
namespace {

std::vector<Object> stars;

}  // namespace

std::string messageStamp() { return formatTime("%Y-%m-%d  %H:%M:%S:-"); }

void stopStarEffect() {
  std::erase_if(stars, [](const Object& star) {
    if (star.alpha() > 0.1) return false;  // still falling
    star.remove();
    return true;
  });
}

void StarEffect() {
  stopStarEffect();
  every(20ms, 80, [](int) {
    auto star = picture("creator/star" + std::to_string(random(1, 4)) + ".png").at(random(250, 800), -50);
    move(star, {.y = 570, .alpha = 0}, Ms(random(1000, 1200)));
    stars.push_back(star);
  });
}

std::optional<bool> stringDelimiter(std::string_view text, std::string_view kind) {
  if (kind == "AlphaNumeric")
    return std::ranges::all_of(text, [](unsigned char c) { return c < 128 && std::isalnum(c); });
  if (kind != "Others") return std::nullopt;
  bool valid = text.find_first_of("\n\"&/\\<>;{}") == std::string_view::npos;
  if (!valid) print("Error Given string is not Valid");
  return valid;
}

std::vector<std::string> split(std::string_view text, std::string_view separator) {
  std::vector<std::string> pieces;
  for (auto end = text.find(separator); end != text.npos; end = text.find(separator)) {
    pieces.emplace_back(text.substr(0, end));
    text.remove_prefix(end + separator.size());
  }
  pieces.emplace_back(text);
  return pieces;
}

std::optional<std::string> getFolderNameFromUrl(std::string_view url, std::string_view separators) {
  auto end = url.find_last_not_of(separators);
  if (end == std::string_view::npos) return std::nullopt;
  auto before = url.substr(0, end + 1).find_last_of(separators);
  std::string_view last = url.substr(0, end + 1).substr(before == std::string_view::npos ? 0 : before + 1);
  return std::string(last.substr(0, last.size() > 4 ? last.size() - 4 : 0));
}

void createDirectory(const std::string& name, const std::string& parentFolder, Base base) {
  const Path parent = base / parentFolder;
  if (folderExists(parent)) makeFolder(parent / name);
}

bool isDue(std::string_view period, std::string_view lastTime) {
  // If the device's clock was set back, the last time may be in the future. So only the distance counts.
  const double distance = std::abs(unixTime() - numberAt(gAppGlobalData, lastTime).value_or(0));
  return distance >= numberAt(gAppGlobalData, period).value_or(0) * 3600;
}

std::string withoutServer(const std::string& url) {
  for (auto name : {"webAddress", "secondWebAddress"})
    if (const std::string server = setting(name) + "/VYP/"; url.starts_with(server))
      return url.substr(server.size());
  return url;
}

std::string withServer(const std::string& url) {
  return isWebAddress(url) ? url : setting("webAddress") + "/VYP/" + url;
}

std::int64_t isoToEpoch(std::string_view text) {
  constexpr std::int64_t unknown = 10800;
  if (text.size() < 19) return unknown;
  auto number = [&](int at, int length) { return int(parseNumber(text.substr(at, length)).value_or(0)); };
  std::tm time{.tm_sec = number(17, 2),
               .tm_min = number(14, 2),
               .tm_hour = number(11, 2),
               .tm_mday = number(8, 2),
               .tm_mon = number(5, 2) - 1,
               .tm_year = number(0, 4) - 1900,
               .tm_isdst = -1};
  return std::mktime(&time);
}

bool hasDateTimePassed(const std::string& text) {
  const std::string time = text.size() < 16 ? "23:59" : text.substr(11, 5);
  return text.substr(0, 10) + time <= formatTime("%Y-%m-%d%H:%M");
}

std::string nameOfUser() { return user().isSignedIn() ? user().fullName() : "Anonymous"; }

Object showSchoolLogo() {
  const Path logo = documents / (user().school() + ".png");
  if (!user().isSignedIn() || user().hasIndividualAccount() || !fileExists(logo)) return {};
  return picture(logo).anchor(bottom).at(centreX, canvasHeight);
}

bool isReadablePicture(const Path& file) {
  const Object tried = picture(file);
  const bool isLoaded = tried.loaded();
  tried.remove();
  return isLoaded;
}

bool isDownloadPending(std::string_view status) {
  return status == "DOWNLOAD" || status == "DOWNLOADING" || status == "NETWORK_ERR";
}

}  // namespace app
