#include "app/parse/courses.h"

#include "app/toast.h"

namespace app {

Path packFolder(const Json& session, const std::string& name) {
  return documents / (textAt(session, "username") + "_" + name);
}

void clearPack(const Json& session, const std::string& classcode) {
  const Path folder = packFolder(session, classcode);
  if (!isPathPart(classcode) || !emptyDirectory(folder)) return;
  if (platform().name != "Win" && !platform().simulator) return;
  // On these platforms a new pack can't replace an existing folder, so the empty folder is renamed.
  for (int n = 1; n <= 100; ++n)
    if (renamePath(folder, documents / (folder.name + std::to_string(n)))) return;
}

// ---- Downloading ----

std::string statusOf(const HttpResponse& response) {
  if (response.ok()) return s3::QZ_SuccessTag;
  return response.error.empty() ? std::to_string(response.status) : response.error;
}

Task<std::string> unpackCourse(Path archive) {
  const Path into = archive.base / archive.name.substr(0, archive.name.rfind('/')),
             course = archive.base / archive.name.substr(0, archive.name.rfind('.'));
  const UnzipError error = co_await unpackArchive(archive, into, packLimits);
  if (error == diskFull) co_return fileNotWritten;
  co_return !error && folderExists(course) ? s3::QZ_SuccessTag : courseLost;
}

Task<std::string> downloadCourse(Json session, Json classroom) {
  const School school(session);
  const std::string classcode = textAt(classroom, "classcode");
  if (!isPathPart(classcode)) {
    co_await yieldToMainLoop();
    co_return courseLost;
  }
  TemporaryFolder scratch;
  const Path archive = scratch / (packName + ".zip");
  std::string status;
  if (school.hasStorage()) {
    status =
        co_await downloadFromStorage(school.storage, school.folder(classcode), packName + ".zip", archive);
  } else {  // an open course has a pack of its own
    Reply course = co_await getObject("Course", textAt(classroom, "courseObjectId"));
    HttpResponse pack = co_await httpDownload(textAt(course.result, "content_org_url"), archive);
    status = statusOf(pack);
  }
  if (s3::succeeded(status)) status = co_await unpackCourse(archive);
  if (s3::succeeded(status) && !installPack(scratch / packName, packFolder(session, classcode)))
    status = fileNotWritten;
  co_return status;
}
std::string courseFailure(const Json& classroom, const std::string& status) {
  return storageFailure(
      status, "Failed to get the course of the classroom \"" + textAt(classroom, "fullname") + "\".");
}

static DetachedTask fetchTutorial(Json session, std::string url) {
  const std::string file = getLastPart(url, '/'),
                    name = file.substr(0, file.size() - std::min<std::size_t>(4, file.size()));
  TemporaryFolder scratch;
  std::string status = courseLost;
  if (isPathPart(name)) {
    HttpResponse response = co_await httpDownload(url, scratch / file);
    status = statusOf(response);
  }
  if (!s3::succeeded(status) && status != fileNotWritten)
    co_return stopProgressDialog("FileDownload - Network error! Please try again.");
  if (s3::succeeded(status)) status = co_await unpackCourse(scratch / file);
  if (s3::succeeded(status) && !installPack(scratch / name, packFolder(session, name)))
    status = fileNotWritten;
  if (!s3::succeeded(status))
    co_return stopProgressDialog(status == fileNotWritten ? freeSpaceHint()
                                                          : "Download failed please try after sometime.");
  stopProgressDialog("TutorialDataDownloadSuccess");
}

void CloudClient::downloadTutorialData(const Json& userData, const std::string& url) {
  fetchTutorial(userData, url);
}

}  // namespace app
