#include "app/creator/files.h"

#include <algorithm>
#include <array>
#include <future>
#include <set>

#include "app/EncryptionNDecryptionHandler.h"
#include "app/course/grading.h"
#include "app/creator/xml.h"
#include "app/toast.h"

namespace app::creator {
namespace {

// Returns the prefix of the autosave's files, usually "unsaved_". Projects whose own name begins like this
// need another prefix: the book file of "unsaved_arr" has the same name as the autosave of arr.xml.
std::string autosavePrefix(const std::string& project = projectName) {
  return project.starts_with("unsaved_") ? "not_saved_" : "unsaved_";
}

std::array<std::string, 3> fileNames(const std::string& project = projectName) {
  return {project + ".xml", "arr.xml", "frame.xml"};
}

std::vector<Replacement> encrypted(std::vector<Replacement> files) {
  if (ENDHandler)
    for (auto& file : files) file.bytes = ENDHandler->encryptedXml(*file.bytes);
  return files;
}

// Returns a copy of the open project as a save would write it. Only the copy loses the empty slots of deleted
// elements. In the original all slots stay, because the workspace identifies elements by their slots.
Project projectToSave() {
  Project copy = openProject();
  squeezeProject(copy.arr);
  normalizeDetails(copy.book);
  return copy;
}

std::vector<Replacement> filesToSave(const std::string& prefix) {
  const Project copy = projectToSave();
  return encrypted(toReplacements(serializeProject(copy, headerOf(copy.book)), prefix));
}

bool areUpToDate(const std::vector<Replacement>& files) {
  return std::ranges::all_of(
      files, [](auto& file) { return fileExists(file.file) && readFile(file.file) == file.bytes; });
}

// Returns a text that changes when a voice recording is added, replaced or deleted. Recordings are already on
// disk, but new ones count as unsaved changes. Otherwise the app wouldn't ask a pupil to save her work if she
// has only recorded her voice.
std::string voicesNow() {
  std::string voices;
  for (auto& file : listFolder(projectFolder()))
    if (auto info = file.ends_with(ext) ? fileInfo(projectFolder() / file) : std::nullopt)
      voices += file + std::to_string(info->size) + " " + std::to_string(info->modified) + "\n";
  return voices;
}

// Returns the open project as text. Ignores the sizes of text elements, which are measured again whenever
// they are drawn.
std::string pagesNow() {
  Project copy = projectToSave();
  for (auto& page : copy.arr)
    for (auto& row : page)
      for (auto& element : row)
        if (element.isText) element.width = element.height = 0;
  const auto texts = serializeProject(copy, headerOf(copy.book));
  return projectFolder().name + texts.writeString + texts.projectArrString + texts.projectFrameString;
}
std::string contentNow() { return pagesNow() + voicesNow(); }

std::string unmodifiedContent;  // the content of the open book when it was opened or saved

// ---- Books that are open on two computers with a shared home folder ----

std::string syncedPages;  // the open book when this app last loaded, saved or autosaved it

// The revisions that this app has loaded or written. Any other one comes from another computer. After a
// failed write the new revision may be on disk all the same, so a revision is added before it is written.
std::set<std::string> knownRevisions;

Replacement ownRevision() {
  auto revision = newRevision(projectFolder());
  knownRevisions.insert(*revision.bytes);
  return revision;
}

// Returns the changes that write an autosave, together with `others`.
std::vector<Replacement> autosaveFiles(const std::vector<Replacement>& others = {}) {
  auto files = filesToSave(autosavePrefix());
  files.insert(files.end(), others.begin(), others.end());
  files.push_back(ownRevision());
  return files;
}

std::future<bool> runningAutosave;  // the autosave that a background thread is writing

}  // namespace

Replacement newRevision(const Path& folder) { return {folder / revisionFile, randomText(16)}; }

bool isOutdated() {
  if (toplevelPath == "Review/") return false;
  waitForAutosave();
  const auto revision = readFileIfExists(projectFolder() / revisionFile);
  return revision && !knownRevisions.contains(*revision);
}

bool warnIfOutdated() {
  if (!isOutdated()) return false;
  toast->show("This book was changed, perhaps on another computer. Please open it again.", 8s);
  return true;
}

Path projectFolder() { return documents / (toplevelPath + projectName); }

void waitForAutosave() {
  if (runningAutosave.valid() && !runningAutosave.get())
    syncedPages.clear();  // the next autosave tries again
}

std::string removeExtraChar(std::string text) {
  constexpr std::string_view invalid = "\n\"&\\<>", replacements = " ',///";
  for (char& c : text)
    if (auto found = invalid.find(c); found != invalid.npos) c = replacements[found];
  return text;
}

std::vector<Replacement> toReplacements(const ProjectTexts& texts, const std::string& prefix) {
  const auto [book, elements, frames] = fileNames();
  return {{projectFolder() / (prefix + book), texts.writeString},
          {projectFolder() / (prefix + elements), texts.projectArrString},
          {projectFolder() / (prefix + frames), texts.projectFrameString}};
}

void markUnmodified() {
  syncedPages = pagesNow();
  unmodifiedContent = syncedPages + voicesNow();
}

bool isSaved() {
  if (projectName.empty() || toplevelPath == "Review/") return false;
  if (isOutdated()) return true;  // a save would undo the changes from the other computer
  return oldVoiceDeletions().empty() && (contentNow() == unmodifiedContent || areUpToDate(filesToSave("")));
}

bool writeAllFiles() {
  if (projectName.empty()) return false;
  auto files = encrypted(toReplacements(createStringToPublish()));
  const bool isChanged = !areUpToDate(files);
  unmodifiedContent.clear();
  for (auto& others : {oldVoiceDeletions(), autosaveDeletions()})
    files.insert(files.end(), others.begin(), others.end());
  if (isChanged) files.push_back(ownRevision());  // otherwise the book can stay open on the other computer
  if (!replaceFiles(files)) return false;
  markUnmodified();
  return true;
}

bool autosaveWith(const std::vector<Replacement>& changes) {
  if (projectName.empty() || toplevelPath == "Review/") return replaceFiles(changes);
  waitForAutosave();  // otherwise an older state might replace a newer one
  if (!replaceFiles(autosaveFiles(changes))) return false;
  syncedPages = pagesNow();
  return true;
}

void autosave() {
  waitForAutosave();
  const std::string pages = pagesNow();
  if (projectName.empty() || pages == syncedPages) return;
  syncedPages = pages;
  auto task = std::make_shared<std::packaged_task<bool()>>([files = autosaveFiles(), name = projectName] {
    const bool isSaved = replaceFiles(files);
    if (!isSaved) print("The changes of " + name + " could not be saved yet");
    return isSaved;
  });
  runningAutosave = task->get_future();
  inBackground([task] { (*task)(); }, [] {});
}

bool restoreAutosave() {
  // The revision is read before the pages. If another computer changes them meanwhile, the book is outdated.
  if (auto revision = readFileIfExists(projectFolder() / revisionFile)) knownRevisions.insert(*revision);
  const auto deletions = autosaveDeletions();
  // If the power has failed on another computer while it wrote or restored an autosave, some files may be
  // missing. The saved book is complete then, because the autosave is deleted last.
  if (deletions.size() < fileNames().size()) return true;
  std::vector<Replacement> files;
  for (auto& name : fileNames())
    files.push_back({projectFolder() / name, {}, projectFolder() / (autosavePrefix() + name)});
  for (auto& others : {oldVoiceDeletions(), deletions})
    files.insert(files.end(), others.begin(), others.end());
  if (replaceFiles(files)) return true;
  toast->show("Your last changes could not be restored. " + freeSpaceHint(), 5200ms);
  return false;
}

void discardAutosave() {
  if (isOutdated()) return;  // the files have changes from another computer
  if (!replaceFiles(autosaveDeletions())) print("The autosave of " + projectName + " could not be deleted");
  restoreVoices();
}

std::vector<Replacement> autosaveDeletions(const Path& folder, const std::string& project) {
  waitForAutosave();  // a running autosave could write these files again
  std::vector<Replacement> files;
  for (auto& name : fileNames(project))
    if (const Path file = folder / (autosavePrefix(project) + name); fileExists(file))
      files.push_back({file});
  return files;
}
std::vector<Replacement> autosaveDeletions() { return autosaveDeletions(projectFolder(), projectName); }

std::string saveFailedMessage() { return "Your book could not be saved. " + freeSpaceHint(); }

bool globalSaveProject() {
  if (toplevelPath == "Review/" && reviewerSaveProject) return reviewerSaveProject();
  if (warnIfOutdated()) return false;
  const bool isSaved = writeAllFiles();
  if (isSaved)
    creatorToast.show("Saved Current Book - \"" + book.ActualProjectName + "\"", 5200ms);
  else
    creatorToast.show(saveFailedMessage(), 5200ms);
  return isSaved;
}

bool markPublished(const std::string& project, bool isPublished) {
  const bool isOpen = projectFolder() == documents / project;
  if (isOpen) book.isBookPublished = isPublished;
  const std::string name = project.substr(project.rfind('/') + 1), bookFile = name + ".xml";
  const auto says = [](bool flag) { return "published=\""s + (flag ? "true" : "false") + "\""; };
  waitForAutosave();
  std::vector<Replacement> files;
  for (auto& file : {bookFile, autosavePrefix(name) + bookFile}) {
    const std::string path = project + "/" + file;
    auto text = fileExists(documents / path) ? loadXmlText(path) : std::nullopt;
    const auto at = text ? text->find(says(!isPublished)) : std::string::npos;
    if (at == std::string::npos || at > text->find("<page")) continue;
    files.push_back({documents / path, text->replace(at, says(!isPublished).size(), says(isPublished))});
  }
  if (files.empty()) return true;
  files = encrypted(std::move(files));
  files.push_back(isOpen && !isOutdated() ? ownRevision() : newRevision(documents / project));
  return replaceFiles(files);
}

// Saves the grade and the feedback in the book, and then in the teacher's list. One transaction can't include
// both, so the old ones are first removed from the list. If the last step fails, the list has no grade, and
// the teacher can't send the work.
bool saveGradesNFeedback() {
  auto saveInList = [](const std::string& grade, const std::string& feedback) {
    return saveGradeNFeedBackToDB(toplevelPath, projectName, grade, feedback);
  };
  const Activity before = gradedWork(toplevelPath, projectName);
  const bool isFirst = before.grade == "NA" && before.feedback == "NA";
  const bool isReady = isFirst || saveInList("NA", "NA");
  if (isReady && !globalSaveProject()) {
    if (!isFirst) saveInList(before.grade, before.feedback);
    return false;
  }
  if (isReady && saveInList(book.grade, book.feedback)) return true;
  creatorToast.show("The stars could not be saved. " + freeSpaceHint(), 5200ms);
  return false;
}

}  // namespace app::creator
