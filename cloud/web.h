// The web server. Everybody can read the files in the folder "web", which FTP and uploads write. For paths
// that don't exist there it serves the bundled files (world.h).
#pragma once

#include "cloud/https.h"
#include "engine/files/files.h"

namespace cloud {

// Returns the file or folder in "web" for the path of an HTTP or FTP request. Throws HttpError 404 if the
// path is not valid, for example because of ".." or control characters.
engine::Path webPath(std::string_view path);

// Returns the file that is served for a path from `webPath`: the one in the folder "web" if it exists, else
// the bundled one. The app can read most animated characters only if they are encrypted. So if a bundled
// archive contains such characters, returns a copy of the archive in which they are encrypted.
engine::Path servedFile(const engine::Path& path);

// Responds with a file. The desktop build requests packs with an "e" before their names, and gets them with
// encrypted pictures.
void sendWebFile(const Config& config, const Request& request, Response& response);

// Stores the body under an unguessable name that ends in "-" and `name`, and returns that name.
std::string takeUpload(Body& body, const std::string& name);

}  // namespace cloud
