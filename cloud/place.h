// The data folder, and what is made in it at the first start: ports, keys and the certificate. They are kept
// for good, since stored records hold whole addresses.
#pragma once

#include "engine/data/json.h"

namespace cloud {

struct Place {
  engine::Json settings;  // the block that every app needs, <data folder>/settings.json
  std::string privateKey;

  std::string operator[](std::string_view name) const { return engine::textAt(settings, name); }
  int port(std::string_view name) const;  // of an address in the settings
};

// From here on, `documents` is the data folder. False when it can't be used; the log says why.
bool useFolder(const std::string& folder);

// `wantedHost` is the name or address under which apps reach this machine: the first start decides on it, and
// "" takes what there is. Nothing when the place can't be read or made, or has another host; the log says
// why.
std::optional<Place> openPlace(const std::string& wantedHost);

std::string usualFolder();

}  // namespace cloud
