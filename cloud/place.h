// The data folder, and what is made in it at the first start: ports, keys and the certificate. They are kept
// for good, since stored records hold whole addresses.
#pragma once

#include <functional>

#include "engine/data/json.h"

namespace cloud {

struct Place {
  engine::Json settings;  // the block that every app needs, <data folder>/settings.json
  std::string privateKey;

  std::string operator[](std::string_view name) const { return engine::textAt(settings, name); }
  int port(std::string_view name) const;  // of an address in the settings
};

// From here on, `documents` is the data folder. False when it can't be used; the log says why. Throws Refused
// when it isn't there yet, unless it may be made.
bool useFolder(const std::string& folder, bool mayMake);

// `wantedHost` is the name or address under which apps reach this machine: the first start decides on it, and
// "" takes what there is. Nothing when the place can't be read or made; the log says why. Throws Refused when
// it has another host.
std::optional<Place> openPlace(const std::string& wantedHost);

// Gives the place another host. `records` changes the addresses that are stored; should the process end
// between the two, the same move completes it.
bool movePlace(Place& place, const std::string& host,
               const std::function<void(const Place& before, const Place& after)>& records);

// What to do when settings.json is damaged or gone.
constexpr auto takeBack = "Take it back from a backup of this folder, or from a tablet's school.json.";

std::string usualFolder();

}  // namespace cloud
