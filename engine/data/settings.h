// Addresses, keys, passwords and ids: one JSON file in the user's configuration folder that only its owner
// can read. Nothing in it is ever printed.
#pragma once

#include "engine/data/json.h"

namespace engine {

// The setting's text, or "" when there is none.
std::string setting(std::string_view name);
std::string ownSetting(std::string_view name);  // the device's own, also where the school's counts

// Sets or replaces settings, such as the block that the services hand out, and writes the file.
[[nodiscard]] bool changeSettings(const Json& values);

// Reads the file (absolute path); makes it, with fresh keys for this device's own files, when it is missing.
// A damaged file is kept aside under another name, and the log says so. False: it can be neither read nor
// made. Where a file "school.json" lies beside it, what that one names counts in its place; it is only read.
[[nodiscard]] bool openSettings(const std::string& file);

// <user's configuration folder>/storymint/settings.json
std::string usualSettingsFile();

}  // namespace engine
