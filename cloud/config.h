// The data folder, with the ports, keys and certificate that the first start creates. Later starts use the
// same ones, since stored records contain absolute URLs, and tablets have copies of the settings.
#pragma once

#include <functional>

#include "engine/data/json.h"

namespace cloud {

struct Config {
  engine::Json settings;  // what every app needs to know, <data folder>/settings.json
  std::string privateKey;

  std::string operator[](std::string_view name) const { return engine::textAt(settings, name); }
  int port(std::string_view name) const;  // the port of an address in the settings
};

// Makes `folder` the data folder: from now on, `documents` refers to it. Returns false if it can't be used;
// the log says why. Throws Refused if a part of it belongs to another user and can't be accessed, or if it
// has no settings.json and `mayCreate` is false.
bool useFolder(const std::string& folder, bool mayCreate);

// Reads the settings, or creates them at the first start. `wantedHost` is the name or address under which
// apps reach this machine; "" stands for the present one, which is at first 127.0.0.1. Returns nothing if the
// settings can't be read or created; the log says why. Throws Refused if `wantedHost` is not valid, or if the
// settings are damaged or have another host.
std::optional<Config> openConfig(const std::string& wantedHost);

// Changes the host: first in the stored records, with `changeRecords`, and then in the settings. If the
// process ends in between, another call with the same host completes the change.
bool changeHost(Config& config, const std::string& host,
                const std::function<void(const Config& before, const Config& after)>& changeRecords);

// The advice for a damaged or missing settings.json.
constexpr auto restoreAdvice = "Restore it from a backup of the data folder, or from a tablet's school.json.";

std::string usualFolder();

}  // namespace cloud
