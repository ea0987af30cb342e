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
  // On Windows and in a simulator, the empty folder is also renamed: for example, "sch001.mia_owls" becomes
  // "sch001.mia_owls1". The app doesn't need this, because `installPack` can also put the next pack into an
  // existing folder.
  for (int n = 1; n <= 100; ++n)
    if (renamePath(folder, documents / (folder.name + std::to_string(n)))) return;
}

// ---- Downloading ----

const s3::Result courseMissing = s3::failedWith(s3::missingStatus);

s3::Result resultOf(const HttpResponse& download) {
  if (download.ok()) return {.status = download.status};
  return download.error.empty() ? s3::failedWith(download.status) : s3::Result{.error = download.error};
}

Task<s3::Result> unpackCourse(Path archive) {
  const Path into = archive.base / archive.name.substr(0, archive.name.rfind('/')),
             course = archive.base / archive.name.substr(0, archive.name.rfind('.'));
  const UnzipError error = co_await unpackArchive(archive, into, packLimits);
  if (error == writeFailed) co_return s3::Result{.error = fileNotWritten};
  co_return !error && folderExists(course) ? s3::Result{.status = 200} : courseMissing;
}

Task<s3::Result> downloadCourse(Json session, Json classroom) {
  const School school(session);
  const std::string classcode = textAt(classroom, "classcode");
  if (!isPathPart(classcode)) {
    co_await yieldToMainLoop();
    co_return courseMissing;
  }
  TemporaryFolder scratch;
  const Path archive = scratch / (packName + ".zip");
  s3::Result result;
  if (school.hasStorage()) {
    result =
        co_await downloadFromStorage(school.storage, school.folder(classcode), packName + ".zip", archive);
  } else {
    // This is an open course, for users without a school. Its pack is on the web server, not in a storage.
    Reply course = co_await getObject("Course", textAt(classroom, "courseObjectId"));
    HttpResponse pack = co_await httpDownload(textAt(course.result, "content_org_url"), archive);
    result = resultOf(pack);
  }
  if (result.succeeded()) result = co_await unpackCourse(archive);
  if (result.succeeded() && !installPack(scratch / packName, packFolder(session, classcode)))
    result = {.error = fileNotWritten};
  co_return result;
}

std::string courseFailure(const Json& classroom, const s3::Result& result) {
  return storageFailure(
      result, "Failed to get the course of the classroom \"" + textAt(classroom, "fullname") + "\".");
}

static DetachedTask fetchTutorial(Json session, std::string url) {
  const std::string file = getLastPart(url, '/'),
                    name = file.substr(0, file.size() - std::min<std::size_t>(4, file.size()));
  TemporaryFolder scratch;
  s3::Result result = courseMissing;
  if (isPathPart(name)) {
    HttpResponse response = co_await httpDownload(url, scratch / file);
    result = resultOf(response);
  }
  if (!result.succeeded() && !result.isWriteFailure())
    co_return stopProgressDialog("FileDownload - Network error! Please try again.");
  if (result.succeeded()) result = co_await unpackCourse(scratch / file);
  if (result.succeeded() && !installPack(scratch / name, packFolder(session, name)))
    result = {.error = fileNotWritten};
  if (!result.succeeded())
    co_return stopProgressDialog(result.isWriteFailure() ? freeSpaceHint()
                                                         : "Download failed please try after sometime.");
  stopProgressDialog("TutorialDataDownloadSuccess");
}

void CloudClient::downloadTutorialData(const Json& userData, const std::string& url) {
  fetchTutorial(userData, url);
}

}  // namespace app
