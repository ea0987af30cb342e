// The web server: what stands in the folder "web" is there for everybody. FTP and file uploads write into it,
// and behind it stands what the services bring along (world.h).
#pragma once

#include "cloud/https.h"
#include "engine/files/files.h"

namespace cloud {

// The file or folder that a path on the web server or on FTP names, counted from the root. 404 when it can
// name none: with "..", control characters.
engine::Path webPath(std::string_view path);

// What stands at such a path: what was published there, or what the services bring along.
engine::Path shownAt(const engine::Path& path);

// The desktop build asks for packs with an "e" in front of their names: their pictures are enciphered.
void showFile(const Place& place, const Request& request, Response& response);

// Takes the body in under a name that nobody can guess and that ends in "-" and `name`. Gives that name.
std::string takeUpload(Body& body, const std::string& name);

}  // namespace cloud
