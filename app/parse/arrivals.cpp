#include "app/parse/arrivals.h"

#include <algorithm>

#include "app/course/grading.h"
#include "app/creator/files.h"
#include "app/creator/xml.h"
#include "app/main.h"
#include "app/user.h"

namespace app {
namespace {
const Path arrivals = temporary / "arrivals";
}  // namespace

bool hasPictureName(std::string name) {
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
  return name.ends_with(".png") || name.ends_with(".jpg") || name.ends_with(".jpeg");
}

Arrivals::Arrivals() : folder(arrivals / randomText(12)) {
  // What an app leaves there that was ended on the way.
  [[maybe_unused]] static const bool isCleared = removeTree(arrivals);
}

// The archive takes its place only when it is whole: by it one knows that a book was saved.
cloud::Awaited<bool> packProject(Path folder, Path archive,
                                 std::function<bool(const std::string& file)> belongs) {
  removeFile(archive);
  Arrivals arrivals;
  const Path whole = arrivals / "project.zip";
  bool isWhole = true;
  for (auto& file : listFolder(folder)) {
    if (!isWhole || !belongs(file)) continue;
    Path plain = folder / file;
    if (ENDHandler && file.ends_with(".xml")) {  // enciphered, which no other device could read
      plain = arrivals / file;
      isWhole = writeFile(plain, creator::loadXmlText((folder / file).name, folder.base).value_or(""));
    }
    if (isWhole) isWhole = co_await cloud::packed(whole, plain, file);
  }
  isWhole = isWhole && fileExists(whole) && renamePath(whole, archive);
  co_await cloud::later();  // also for an empty folder
  co_return isWhole;
}

bool takeProject(const Path& unpacked, const std::vector<std::string>& names, const Path& into,
                 const std::string& name, const std::vector<Replacement>& more) {
  // What somebody made of the version before would come back over this one.
  std::vector<Replacement> files = creator::withoutUnsaved(into, name);
  files.insert(files.end(), more.begin(), more.end());
  for (auto& file : listFolder(unpacked))
    if (file == "arr.xml" || file == "frame.xml" || hasPictureName(file))
      files.push_back({.file = into / file, .from = unpacked / file});
  auto book = std::ranges::find_if(names, [&](auto& name) { return fileExists(unpacked / (name + ".xml")); });
  if (book != names.end())
    files.push_back({.file = into / (name + ".xml"), .from = unpacked / (*book + ".xml")});
  return makeFolder(into) && replaceFiles(files);
}

// A text is measured anew wherever it is shown, elements count by their order, and only authors pin them.
static std::string lastingPart(const xmlNode& pages) {
  std::string text = pages.name;
  for (auto& [name, value] : pages.properties)
    if (name != "width" && name != "height" && name != "index" && name != "isPinned")
      text += " " + name + "=\"" + escapeXml(value) + "\"";
  for (auto& part : pages.child) text += "<" + lastingPart(part) + ">";
  return text;
}

std::string pagesMark(const Path& project) {
  const Path file = project / "arr.xml";
  if (!fileExists(file)) return "";
  const auto pages = creator::loadXml(file.name, file.base);
  return hex(md5(pages ? lastingPart(*pages) : readFile(file).value_or("")));
}

std::vector<Replacement> asOwnBook(const Path& project, const std::string& name, const std::string& user,
                                   const std::string& as) {
  const Path books = documents / ("Project/" + user);
  std::string folder = as;  // an empty one is from a book that there was no room for
  for (int n = 2; !listFolder(books / folder).empty(); ++n) folder = as + "_" + std::to_string(n);
  std::vector<Replacement> files;
  for (auto& file : listFolder(project)) {
    const bool isLeftBehind = file == name + ".xml" || file == answeredVersion ||
                              file == "sent.txt" ||  // from older apps
                              file.ends_with("-bk.zip") || file.ends_with("-ic.jpg");
    if (!isLeftBehind && fileExists(project / file))
      files.push_back({.file = books / folder / file, .from = project / file});
  }
  std::string book = creator::loadXmlText(project.name + "/" + name + ".xml", project.base).value_or("");
  const std::string_view published = " published=\"true\"";
  if (auto found = book.find(published); found != book.npos)
    book.replace(found, published.size(), " published=\"false\"");
  files.push_back({.file = books / folder / (folder + ".xml"), .bytes = book});
  return files;
}

// What a pupil saves is marked as done, an answer has words, and what a teacher saves has her name. Voices
// and what isn't saved yet are files of their own.
bool isBegun(const Path& project, const std::string& name) {
  const std::string root = project.name.substr(0, project.name.size() - name.size());
  const Json book = getGradeNFeedBackFromProject(project.name, name);
  return isTrue(book, "isPublished") || textAt(book, "feedback") != "NA" ||
         creator::readBookInfo(root, name).authorFullName == nameOfUser() ||
         !creator::withoutUnsaved(project, name).empty() ||
         std::ranges::any_of(listFolder(project), [](auto& file) { return file.ends_with(creator::ext); });
}

// In doubt somebody has: what is there would be lost. Any file may be hers that the pack doesn't have.
static bool mayBeBegun(const Path& project, const std::string& name, const Path& asNew) {
  return !user().isStudent() || isBegun(project, name) ||
         std::ranges::any_of(listFolder(project), [&](auto& file) { return !fileExists(asNew / file); });
}

// What a pack brings replaces what it brought before. But a project that is there already may hold the
// child's own work, so it stays. The description, by which one knows a pack, comes last: whatever ends the
// app on the way, the pack is fetched again.
bool takePack(const Path& unpacked, const Path& into) {
  if (!folderExists(unpacked) || !folderExists(into)) return renamePath(unpacked, into);
  auto names = listFolder(unpacked);
  std::ranges::stable_partition(names, [](auto& name) { return name != contentorgfilename; });
  return std::ranges::all_of(names, [&](auto& name) {
    const Path from = unpacked / name, to = into / name;
    if (!folderExists(from) || !folderExists(to)) return renamePath(from, to);
    return (fileExists(to / "arr.xml") && mayBeBegun(to, name, from)) || takePack(from, to);
  });
}

}  // namespace app
