// A quiz's file lies among the documents, its pictures beside it or in the folder of the course. What isn't
// there comes as a package, which is unpacked apart from all that the child has made. It goes when the quiz
// is left; the file alone stays, for a day without a network, in a folder that holds nothing else: a course
// may name any path.
#include <algorithm>

#include "app/Quiz/quiz_main/parts.h"
#include "app/Reader/ReaderMain.h"
#include "app/main.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::Quiz::quiz_main {
namespace {

const Path archive = documents / "quiz.zip", visits = temporary / "quiz";

std::string quizXmlPath, quizImageFolder;
std::function<void(const xmlNode&)> whenFound;
HttpCall request;
Timer waiting;
int visit = 0;

// Each visit has its own: the package of an earlier one may still be arriving.
Path unpacked() { return visits / std::to_string(visit); }

// Two classes may call their quizzes alike, but each has a package of its own.
Path kept() {
  const std::string name = percentEncoded(quizPath + "/" + quizXmlPath);  // long where it isn't in A to Z
  return documents / ("quizzes/" + (name.size() > 255 ? hex(md5(name)) : name));
}

std::optional<xmlNode> readQuiz(const Path& file) {
  auto text = fileExists(file) ? readFile(file) : std::nullopt;
  auto quizRoot = text ? parseXml(*text) : std::nullopt;
  return quizRoot && !quizRoot->child.empty() ? quizRoot : std::nullopt;
}

std::optional<xmlNode> quizHere() {
  auto quizRoot = readQuiz(kept());
  return quizRoot ? quizRoot : readQuiz(documents / quizXmlPath);
}

bool hasItsPictures(const xmlNode& element) {
  return (!element.has("image") || fileExists(resolveQuizImagePath(element["image"]))) &&
         std::ranges::all_of(element.child, hasItsPictures);
}

const std::string notFound = "Error: Quiz not found.";

// An older quiz without its pictures is better than none.
void packageFailed(const std::string& message) {
  if (auto quizRoot = quizHere()) return whenFound(*quizRoot);
  toast->show(message, 5000ms);
  goTo("topic_contents_layout");
}

void zipListener(bool isError) {
  removeFile(archive);
  auto quizRoot = isError ? std::nullopt : readQuiz(unpacked() / quizXmlPath);
  if (!quizRoot) return packageFailed(notFound);
  copyFile(unpacked() / quizXmlPath, kept());
  whenFound(*quizRoot);
}

void stopDownload() {
  waiting.cancel();
  if (!request.running()) return;
  request.cancel();
  Reader::startDownload();
}

void downloadQuizPackage(const std::string& address) {
  const auto older = quizHere();
  const bool isWhole = older && hasItsPictures(*older);  // then nobody waits long for a newer one
  if (requestId.running()) {                             // a book comes first
    if (isWhole) return whenFound(*older);
    waiting = after(500ms, [=] { downloadQuizPackage(address); });
    return;
  }
  if (isWhole)  // also by pictures that a power cut has left among the visits
    waiting = after(5s, [=] {
      stopDownload();
      whenFound(*older);
    });
  else
    removeTree(visits);
  requestId = request = http({.url = address, .into = archive}, [](const HttpAnswer& answer) {
    waiting.cancel();
    requestId = {};
    Reader::startDownload();  // of a book that has waited meanwhile
    if (answer.error == fileNotWritten) return packageFailed("The quiz could not be saved. " + makeRoom());
    if (answer.error.empty() && answer.status < 500 && !answer.ok()) return packageFailed(notFound);
    if (!answer.ok())
      return packageFailed("The quiz could not be downloaded. Please check your Internet connection.");
    unzip(archive, unpacked(), [asked = visit, folder = unpacked()](bool isError) {
      asked == visit ? zipListener(isError) : void(removeTree(folder));
    });
  });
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

// A name with a folder counts from where packages are unpacked, any other one from the quiz.
Path resolveQuizImagePath(const std::string& value) {
  const std::string name = (value.find('/') == value.npos ? quizImageFolder : "") + value;
  const std::string inCourse = user().name() + "_" + classCode + "/" + name;
  for (auto& place : {documents / inCourse, documents / name, unpacked() / inCourse, unpacked() / name})
    if (fileExists(place)) return place;
  return documents / inCourse;
}

void loadQuiz(std::function<void(const xmlNode&)> found) {
  whenFound = std::move(found);
  quizXmlPath = folderName;
  quizImageFolder = getXmlPath(quizXmlPath, "/");
  if (!std::ranges::all_of(split(quizXmlPath, "/"), isPathPart)) {
    quizXmlPath.clear();
    return packageFailed(notFound);
  }
  auto quizRoot = readQuiz(documents / quizXmlPath);  // the one that was kept may be an older one
  if (quizRoot && (quizPath.empty() || hasItsPictures(*quizRoot))) return whenFound(*quizRoot);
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
