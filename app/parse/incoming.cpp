#include "app/parse/incoming.h"

#include <algorithm>

#include "app/course/grading.h"
#include "app/creator/files.h"
#include "app/creator/xml.h"
#include "app/main.h"
#include "app/user.h"

namespace app {
namespace {
const Path temporaryFolders = temporary / computerName() / "arrivals";
}  // namespace

bool hasPictureName(std::string name) {
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
  return name.ends_with(".png") || name.ends_with(".jpg") || name.ends_with(".jpeg");
}

TemporaryFolder::TemporaryFolder() : folder(temporaryFolders / randomText(12)) {
  // Deletes the folders of an earlier run that was terminated.
  [[maybe_unused]] static const bool isCleared = removeTree(temporaryFolders);
}

// The archive is renamed into place when it is complete. For a submitted book, its existence tells the review
// screen that the user has read the book.
cloud::Task<bool> packProject(Path folder, Path archive,
                              std::function<bool(const std::string& file)> belongs) {
  removeFile(archive);
  TemporaryFolder scratch;
  const Path unfinished = scratch / "project.zip";
  bool isPacked = true;
  for (auto& file : listFolder(folder)) {
    if (!isPacked || !belongs(file)) continue;
    Path plain = folder / file;
    if (ENDHandler && file.ends_with(".xml")) {  // encrypted: other devices can't read it
      plain = scratch / file;
      isPacked = writeFile(plain, creator::loadXmlText((folder / file).name, folder.base).value_or(""));
    }
    if (isPacked) isPacked = co_await cloud::addToArchive(unfinished, plain, file);
  }
  isPacked = isPacked && fileExists(unfinished) && renamePath(unfinished, archive);
  // If no file was packed, nothing above has waited. But a task must not return its result at once.
  co_await cloud::yieldToMainLoop();
  co_return isPacked;
}

bool installProject(const Path& unpacked, const std::vector<std::string>& names, const Path& into,
                    const std::string& name, const std::vector<Replacement>& more) {
  // Also deletes the autosave of the old version, which would be restored over the new version.
  std::vector<Replacement> files = creator::autosaveDeletions(into, name);
  files.insert(files.end(), more.begin(), more.end());
  for (auto& file : listFolder(unpacked))
    if (file == "arr.xml" || file == "frame.xml" || hasPictureName(file))
      files.push_back({.file = into / file, .from = unpacked / file});
  auto book = std::ranges::find_if(names, [&](auto& name) { return fileExists(unpacked / (name + ".xml")); });
  if (book != names.end())
    files.push_back({.file = into / (name + ".xml"), .from = unpacked / (*book + ".xml")});
  // If the old version is open on another computer, it must not be saved over the new one.
  if (fileExists(into / "arr.xml")) files.push_back(creator::newRevision(into));
  return makeFolder(into) && replaceFiles(files);
}

// Returns the pages as text, without the attributes that may change when a project is opened and saved:
// - `width` and `height`: each device measures texts again.
// - `index`: saving renumbers the elements.
// - `isPinned`: books in a review are saved without it.
static std::string stableText(const xmlNode& pages) {
  std::string text = pages.name;
  for (auto& [name, value] : pages.properties)
    if (name != "width" && name != "height" && name != "index" && name != "isPinned")
      text += " " + name + "=\"" + escapeXml(value) + "\"";
  for (auto& part : pages.child) text += "<" + stableText(part) + ">";
  return text;
}

std::string pagesHash(const Path& project) {
  const Path file = project / "arr.xml";
  if (!fileExists(file)) return "";
  const auto pages = creator::loadXml(file.name, file.base);
  return hex(md5(pages ? stableText(*pages) : readFile(file).value_or("")));
}

std::vector<Replacement> asOwnBook(const Path& project, const std::string& name, const std::string& user,
                                   const std::string& as) {
  const Path books = documents / ("Project/" + user);
  std::string folder = as;
  // An empty folder counts as unused: an earlier attempt may have left it when the disk was full.
  for (int n = 2; !listFolder(books / folder).empty(); ++n) folder = as + "_" + std::to_string(n);
  std::vector<Replacement> files;
  for (auto& file : listFolder(project)) {
    const bool isExcluded = file == name + ".xml" || file == answeredVersionFile ||
                            file == "sent.txt" ||  // from older apps
                            file.ends_with("-bk.zip") || file.ends_with("-ic.jpg");
    if (!isExcluded && fileExists(project / file))
      files.push_back({.file = books / folder / file, .from = project / file});
  }
  std::string book = creator::loadXmlText(project.name + "/" + name + ".xml", project.base).value_or("");
  const std::string_view published = " published=\"true\"";
  if (auto found = book.find(published); found != book.npos)
    book.replace(found, published.size(), " published=\"false\"");
  files.push_back({.file = books / folder / (folder + ".xml"), .bytes = book});
  return files;
}

// These are the signs of the user's work:
// - The project is marked as published: a pupil has saved it.
// - It has feedback: the teacher has answered it.
// - The user is its author: a teacher has saved it.
// - Its folder has files with unsaved changes or voice recordings.
bool hasUserWork(const Path& project, const std::string& name) {
  const std::string root = project.name.substr(0, project.name.size() - name.size());
  const Json book = getGradeNFeedBackFromProject(project.name, name);
  return isTrue(book, "isPublished") || textAt(book, "feedback") != "NA" ||
         creator::readBookInfo(root, name).authorFullName == nameOfUser() ||
         !creator::autosaveDeletions(project, name).empty() ||
         std::ranges::any_of(listFolder(project), [](auto& file) { return file.ends_with(creator::ext); });
}

// If this returns false, a new course pack replaces the project. So it returns true in case of doubt: for
// example, a file that the new pack doesn't have may be the user's.
static bool mayHaveUserWork(const Path& project, const std::string& name, const Path& inPack) {
  return !user().isStudent() || hasUserWork(project, name) ||
         std::ranges::any_of(listFolder(project), [&](auto& file) {
           return file != creator::revisionFile && !fileExists(inPack / file);
         });
}

// Replaces the files of the old pack, but keeps projects that may have the user's own work. The pack's
// description is moved last, because a pack without a description counts as missing. So if there was no older
// pack, and the app ends before all files are moved, the pack is downloaded again.
bool installPack(const Path& unpacked, const Path& into) {
  if (!folderExists(unpacked) || !folderExists(into)) return renamePath(unpacked, into);
  auto names = listFolder(unpacked);
  std::ranges::stable_partition(names, [](auto& name) { return name != contentorgfilename; });
  return std::ranges::all_of(names, [&](auto& name) {
    const Path from = unpacked / name, to = into / name;
    if (!folderExists(from) || !folderExists(to)) return renamePath(from, to);
    return (fileExists(to / "arr.xml") && mayHaveUserWork(to, name, from)) || installPack(from, to);
  });
}

}  // namespace app
