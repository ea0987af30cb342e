// Addresses, keys, passwords and ids, in one JSON file in the user's configuration folder that only its owner
// can read. Never log any of them.
#pragma once

#include "engine/data/json.h"

namespace engine {

// Returns the setting's text, or "" if there is none.
std::string setting(std::string_view name);
std::string deviceSetting(std::string_view name);  // the device's own value, even if the school sets another

// Adds or replaces settings, such as those that the services return, and writes the file.
[[nodiscard]] bool changeSettings(const Json& values);

// Reads the settings file (an absolute path). If there is none, creates it with new keys for the files that
// the app encrypts on this device. Renames a damaged file and logs that. Returns false if the file can be
// neither read nor created. If there is a file "school.json" in the same folder, its settings have
// precedence. That file is never changed.
[[nodiscard]] bool openSettings(const std::string& file);

// <user's configuration folder>/storymint/settings.json
std::string defaultSettingsFile();

}  // namespace engine
