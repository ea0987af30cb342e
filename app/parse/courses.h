// The packs of courses: how they come, and where they lie on this device.
#pragma once

#include "app/parse/parts.h"

namespace app {

const std::string packName = "content_org";  // of the archive in the storage, and of the folder in it

// "<username>_<class code>": what a pack brings lies beside the child's own work on its activities.
Path packFolder(const Json& session, const std::string& name);
void clearPack(const Json& session, const std::string& classcode);  // with all of that

// What comes of a course on its way is told as the storage tells it.
const std::string courseLost = "404";  // also for one that can't be read
std::string statusOf(const HttpAnswer& answer);
Awaited<std::string> courseUnpacked(Path archive);                 // beside it, in a folder that has its name
Awaited<std::string> courseFetched(Json session, Json classroom);  // into the folder of its class
std::string courseFailed(const Json& classroom, const std::string& status);

}  // namespace app
