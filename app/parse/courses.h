// Course packs: their download, and their folders on this device.
#pragma once

#include "app/parse/parts.h"

namespace app {

const std::string packName = "content_org";  // of the archive in the storage, and of the folder in it

// Returns "<username>_<class code>", the folder of a pack and of the child's own work on its activities.
Path packFolder(const Json& session, const std::string& name);
void clearPack(const Json& session, const std::string& classcode);  // also deletes the child's work

// The status of a course's download, in the format of s3.h.
const std::string courseLost = "404";  // also if the pack can't be read
std::string statusOf(const HttpResponse& response);
// Unpacks the archive of a pack next to it. "x.zip" has to contain a folder "x".
Task<std::string> unpackCourse(Path archive);
// Downloads a course into the folder of its class.
Task<std::string> downloadCourse(Json session, Json classroom);
// Returns the message for the user.
std::string courseFailure(const Json& classroom, const std::string& status);

}  // namespace app
