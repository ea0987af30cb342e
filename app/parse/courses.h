// Course packs: their download, and their folders on this device.
#pragma once

#include "app/parse/parts.h"

namespace app {

const std::string packName = "content_org";  // the storage has "content_org.zip", with a folder "content_org"

// Returns "<username>_<name>", the folder of a pack and of the user's own work on its activities. `name`: the
// class code, or the name of a tutorial.
Path packFolder(const Json& session, const std::string& name);
void clearPack(const Json& session, const std::string& classcode);  // deletes a pack and the user's work

s3::Result resultOf(const HttpResponse& download);
// Unpacks the archive of a pack into the folder where the archive is. "x.zip" has to contain a folder "x". If
// the archive can't be read, the result is the same as for a missing pack.
Task<s3::Result> unpackCourse(Path archive);
// Downloads a course into the folder of its class.
Task<s3::Result> downloadCourse(Json session, Json classroom);
// Returns the message for the user after a failed download.
std::string courseFailure(const Json& classroom, const s3::Result& result);

}  // namespace app
