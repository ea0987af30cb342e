#include "engine/data/settings.h"

#include <sys/stat.h>
#include <unistd.h>

#include <mutex>

#include "engine/data/cipher.h"
#include "engine/files/disk.h"

namespace engine {
namespace {

struct Settings {
  std::mutex mutex;
  std::string file;
  Json values = Json::object(), school = Json::object();
};
Settings& settings = *new Settings;

bool write(const std::string& file, const Json& values) {
  // Another app may be writing the same settings, so the unfinished file has a name of its own.
  disk::NewFile whole(file + "." + std::to_string(getpid()) + ".new", 0600);
  return (whole.write(values.dump(2, ' ', false, Json::error_handler_t::replace) + "\n") &&
          whole.moveTo(file)) ||
         disk::logFailure("write the settings file");
}

// If a settings file can't be read, the result of this function replaces the school's settings. Its only
// entry is the folder of that file. Because of this entry, the app shows an error at startup, and starts no
// services on this device: the device may belong to a school that has its own services.
Json unreadable(const std::string& folder) { return {{"unreadableSettings", folder}}; }

// The settings that a school hands out. They have precedence over the device's own.
Json schoolSettings(const std::string& folder) {
  const std::string file = folder + "/school.json";
  if (access(file.c_str(), F_OK) != 0) return Json::object();
  chmod(file.c_str(), 0600);  // fails if another user owns the file, which is fine
  auto read = parseJson(disk::read(file).value_or(""));
  if (read && read->is_object()) return *read;
  print(file + " can't be read. Copy it there again.");
  return unreadable(folder);
}

}  // namespace

std::string setting(std::string_view name) {
  std::lock_guard lock(settings.mutex);
  return textAt(settings.school.contains(name) ? settings.school : settings.values, name);
}

std::string deviceSetting(std::string_view name) {
  std::lock_guard lock(settings.mutex);
  return textAt(settings.values, name);
}

bool changeSettings(const Json& values) {
  std::lock_guard lock(settings.mutex);
  if (settings.file.empty() || !values.is_object()) {
    print(settings.file.empty() ? "No settings file is open" : "Refused settings that are not a JSON object");
    return false;
  }
  Json all = settings.values;
  all.update(values);
  if (!write(settings.file, all)) return false;
  settings.values = std::move(all);
  return true;
}

bool openSettings(const std::string& file) {
  std::lock_guard lock(settings.mutex);
  settings.school = unreadable(disk::parent(file));
  if (!disk::makeFolders(disk::parent(file), 0700)) return disk::logFailure("create the settings folder");

  Json values = Json::object();
  bool exists = access(file.c_str(), F_OK) == 0;
  if (exists) {
    auto text = disk::read(file);
    if (!text && errno != EIO) return disk::logFailure("read the settings file");
    auto read = parseJson(text.value_or(""));
    if (read && read->is_object()) {
      values = *read;
    } else {
      std::string aside = disk::renameDamaged(file);
      if (aside.empty()) return disk::logFailure("rename the damaged settings file");
      print("The settings file is damaged. It is kept as " + aside);
      exists = false;
    }
  }

  const Json stored = values;
  bool complete = exists;
  for (auto [key, length] :
       {std::pair("sessionFileKey", 14), {"desktopXmlKey", 19}, {"librarySessionKey", 13}}) {
    if (!textAt(values, key).empty()) continue;
    values[key] = randomText(length);
    complete = false;
  }
  if (complete ? chmod(file.c_str(), 0600) != 0 : !write(file, values)) {
    if (!exists) return false;
    // The app starts nevertheless: the file may belong to an administrator.
    print("The settings file can be read, but not changed");
    // Drops the new keys: they can't be saved, so files encrypted with them would be lost at the next start.
    values = stored;
  }
  settings.file = file;
  settings.values = std::move(values);
  settings.school = schoolSettings(disk::parent(file));
  return true;
}

std::string defaultSettingsFile() { return settingsHome() + "/settings.json"; }

}  // namespace engine
