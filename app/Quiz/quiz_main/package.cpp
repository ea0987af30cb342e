// Finds the quiz file and its pictures. Either they are in the documents folder, or a package with all of
// them is downloaded and unpacked into a temporary folder. When the child leaves the quiz, only a copy of the
// quiz file is kept, for use without a network.
//
// A course may specify any path for its quiz file, even that of one of the child's files. So the package and
// the copies have folders of their own.
#include <algorithm>

#include "app/Quiz/quiz_main/parts.h"
#include "app/Reader/ReaderMain.h"
#include "app/main.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::Quiz::quiz_main {
namespace {

const Path archive = temporary / computerName() / "quiz.zip", visits = temporary / computerName() / "quiz";

std::string quizXmlPath, quizImageFolder;
std::function<void(const xmlNode&)> onFound;
HttpCall request;
Timer waitTimer;
int visit = 0;

// Each visit has its own folder, since the package of an earlier visit may still be unpacking.
Path packageFolder() { return visits / std::to_string(visit); }

// The copy of the quiz file. Its name contains the package's path, since classes may use equal file names.
Path quizCopy() {
  const std::string name = percentEncoded(quizPath + "/" + quizXmlPath);
  // A file name can have at most 255 bytes. The encoded names of non-Latin files can be longer.
  return documents / ("quizzes/" + (name.size() > 255 ? hex(md5(name)) : name));
}

std::optional<xmlNode> readQuiz(const Path& file) {
  auto text = readFileIfExists(file);
  auto quizRoot = text ? parseXml(*text) : std::nullopt;
  return quizRoot && !quizRoot->child.empty() ? quizRoot : std::nullopt;
}

std::optional<xmlNode> findLocalQuiz() {
  auto quizRoot = readQuiz(quizCopy());
  return quizRoot ? quizRoot : readQuiz(documents / quizXmlPath);
}

bool hasAllPictures(const xmlNode& element) {
  return (!element.has("image") || fileExists(resolveQuizImagePath(element["image"]))) &&
         std::ranges::all_of(element.child, hasAllPictures);
}

const std::string notFound = "Error: Quiz not found.";

// Opens an older version of the quiz, even if its pictures are missing. If there is none, shows the message
// and returns to the course.
void packageFailed(const std::string& message) {
  if (auto quizRoot = findLocalQuiz()) return onFound(*quizRoot);
  toast->show(message, 5000ms);
  goTo("topic_contents_layout");
}

void packageNotSaved() {
  const std::string message = "The quiz could not be saved. " + freeSpaceHint();
  const auto older = findLocalQuiz();
  if (older && !hasAllPictures(*older)) toast->show(message, 5000ms);  // it opens with empty frames
  packageFailed(message);
}

void zipListener(UnzipError error) {
  removeFile(archive);
  if (error == writeFailed) return packageNotSaved();
  auto quizRoot = error ? std::nullopt : readQuiz(packageFolder() / quizXmlPath);
  if (!quizRoot) return packageFailed(notFound);
  copyFile(packageFolder() / quizXmlPath, quizCopy());
  onFound(*quizRoot);
}

void stopDownload() {
  waitTimer.cancel();
  if (!request.running()) return;
  request.cancel();
  Reader::startDownload();
}

void unpack() {
  unzip(archive, packageFolder(), [started = visit, folder = packageFolder()](UnzipError error) {
    if (started == visit)
      zipListener(error);
    else
      removeTree(folder);  // the quiz has been left meanwhile
  });
}

void downloadEnded(const HttpResponse& response) {
  waitTimer.cancel();
  requestId = {};
  Reader::startDownload();  // a book's download may have been waiting for this one
  if (response.error == fileNotWritten) return packageNotSaved();
  if (response.error.empty() && response.status < 500 && !response.ok()) return packageFailed(notFound);
  if (!response.ok())
    return packageFailed("The quiz could not be downloaded. Please check your Internet connection.");
  unpack();
}

// Downloads the newest version of the quiz. If an older version is complete, opens that one instead when the
// download can't start at once or takes longer than five seconds.
void downloadQuizPackage(const std::string& address) {
  const auto older = findLocalQuiz();
  const bool isComplete = older && hasAllPictures(*older);
  if (requestId.running()) {  // a book's download has priority
    if (isComplete) return onFound(*older);
    waitTimer = after(500ms, [=] { downloadQuizPackage(address); });
    return;
  }
  // After a power failure, the folder `visits` may still contain the files of an earlier visit. They are
  // deleted here, but not if the older version is complete, since its pictures may be among them.
  if (isComplete)
    waitTimer = after(5s, [=] {
      stopDownload();
      onFound(*older);
    });
  else
    removeTree(visits);
  requestId = request = http({.url = address, .into = archive}, downloadEnded);
}

}  // namespace

std::string getXmlPath(const std::string& path, const std::string& separator) {
  std::string folder, last;
  for (auto& part : split(path, separator)) {
    if (part.empty()) continue;
    if (!last.empty()) folder += last + "/";
    last = part;
  }
  return folder;
}

// A name with a folder is relative to the root of the package, any other name to the quiz file.
Path resolveQuizImagePath(const std::string& value) {
  const std::string name = (value.find('/') == value.npos ? quizImageFolder : "") + value;
  const std::string courseFile = user().name() + "_" + classCode + "/" + name;
  for (auto& file :
       {documents / courseFile, documents / name, packageFolder() / courseFile, packageFolder() / name})
    if (fileExists(file)) return file;
  return documents / courseFile;
}

void loadQuiz(std::function<void(const xmlNode&)> found) {
  onFound = std::move(found);
  quizXmlPath = folderName;  // for a quiz, this is the path of its file
  quizImageFolder = getXmlPath(quizXmlPath, "/");
  if (!std::ranges::all_of(split(quizXmlPath, "/"), isPathPart)) {
    quizXmlPath.clear();
    return packageFailed(notFound);
  }
  auto quizRoot = readQuiz(documents / quizXmlPath);  // not `quizCopy`, which may be outdated
  if (quizRoot && (quizPath.empty() || hasAllPictures(*quizRoot))) return onFound(*quizRoot);
  const bool isLocal = deviceName == "Win32" && isOffline;
  downloadQuizPackage((isLocal ? localServerUrl : setting("webAddress") + "/VYP/") + quizPath);
}

void leaveQuiz() {
  ++visit;
  stopDownload();
  removeFile(archive);
  removeTree(visits);
}

}  // namespace app::Quiz::quiz_main
