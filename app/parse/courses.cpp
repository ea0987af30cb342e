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
  // The name has to be free there before another pack can take it.
  for (int n = 1; n <= 100; ++n)
    if (renamePath(folder, documents / (folder.name + std::to_string(n)))) return;
}

// ---- On their way ----

std::string statusOf(const HttpAnswer& answer) {
  if (answer.ok()) return s3::QZ_SuccessTag;
  return answer.error.empty() ? std::to_string(answer.status) : answer.error;
}

Awaited<std::string> courseUnpacked(Path archive) {
  const Path into = archive.base / archive.name.substr(0, archive.name.rfind('/')),
             course = archive.base / archive.name.substr(0, archive.name.rfind('.'));
  const UnzipError error = co_await unpacking(archive, into, packLimits);
  if (error == diskFull) co_return fileNotWritten;
  co_return !error && folderExists(course) ? s3::QZ_SuccessTag : courseLost;
}

Awaited<std::string> courseFetched(Json session, Json classroom) {
  const School school(session);
  const std::string classcode = textAt(classroom, "classcode");
  if (!isPathPart(classcode)) {
    co_await later();
    co_return courseLost;
  }
  Arrivals arrivals;
  const Path archive = arrivals / (packName + ".zip");
  std::string status;
  if (school.hasStorage()) {
    status = co_await stored(school.storage, school.folder(classcode), packName + ".zip", archive);
  } else {  // an open course: its pack is the course's own
    Reply course = co_await getObject("Course", textAt(classroom, "courseObjectId"));
    HttpAnswer pack = co_await fetched(textAt(course.result, "content_org_url"), archive);
    status = statusOf(pack);
  }
  if (s3::succeeded(status)) status = co_await courseUnpacked(archive);
  if (s3::succeeded(status) && !takePack(arrivals / packName, packFolder(session, classcode)))
    status = fileNotWritten;
  co_return status;
}
std::string courseFailed(const Json& classroom, const std::string& status) {
  return storageFailure(
      status, "Failed to get the course of the classroom \"" + textAt(classroom, "fullname") + "\".");
}

static Chain fetchTutorial(Json session, std::string url) {
  const std::string file = getLastPart(url, '/'),
                    name = file.substr(0, file.size() - std::min<std::size_t>(4, file.size()));
  Arrivals arrivals;
  std::string status = courseLost;
  if (isPathPart(name)) {
    HttpAnswer answer = co_await fetched(url, arrivals / file);
    status = statusOf(answer);
  }
  if (!s3::succeeded(status) && status != fileNotWritten)
    co_return stopProgressDialog("FileDownload - Network error! Please try again.");
  if (s3::succeeded(status)) status = co_await courseUnpacked(arrivals / file);
  if (s3::succeeded(status) && !takePack(arrivals / name, packFolder(session, name))) status = fileNotWritten;
  if (!s3::succeeded(status))
    co_return stopProgressDialog(status == fileNotWritten ? makeRoom()
                                                          : "Download failed please try after sometime.");
  stopProgressDialog("TutorialDataDownloadSuccess");
}

void CloudClient::downloadTutorialData(const Json& userData, const std::string& url) {
  fetchTutorial(userData, url);
}

}  // namespace app
