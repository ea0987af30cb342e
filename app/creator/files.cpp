#include "app/creator/files.h"

#include <algorithm>
#include <array>
#include <future>

#include "app/EncryptionNDecryptionHandler.h"
#include "app/course/grading.h"
#include "app/creator/xml.h"
#include "app/databases.h"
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

std::future<void> runningAutosave;  // the autosave that a background thread is writing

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

std::string unmodifiedContent;  // the content of the open book when it was opened or saved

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

// ---- Conflicts between two computers with a shared home folder that have the same book open ----

// Returns the saved pages, or the autosaved ones, depending on the prefix. Returns "" if a file is missing or
// can't be read at the moment.
std::string pagesIn(const std::string& prefix) {
  std::string pages;
  for (auto name : {"arr.xml", "frame.xml"}) {
    const Path file = projectFolder() / (prefix + name);
    const auto text = readFileIfExists(file);
    if (!text) return "";
    pages += *text;
  }
  return pages;
}
// Returns the book file, which also has the title, the description and whether the book is published. Returns
// "" if it is missing or can't be read at the moment.
std::string detailsOnDisk() {
  const Path file = projectFolder() / fileNames()[0];
  return readFileIfExists(file).value_or("");
}
std::string hashOf(const std::string& pages) { return hex(md5(pages)); }

// Lists the hashes of all autosaves that became the saved book when it was opened. If the computer that wrote
// an autosave still has the book open, it recognizes by the hash that its changes are saved.
Path restoredHashesFile() { return projectFolder() / "taken_over.txt"; }
std::string restoredHashes() { return readFileIfExists(restoredHashesFile()).value_or(""); }

// This file contains the hash of the saved pages on which the autosave is based. It is always written and
// deleted together with the autosave.
const std::string autosaveBaseFile = "kept_from.txt";

// The state of the open book when this app last loaded, saved or autosaved it.
struct {
  // When the book was last loaded or saved, `openPages` was the result of `pagesNow`, `savedPages` that of
  // `pagesIn("")`, and `savedDetails` that of `detailsOnDisk`.
  std::string openPages, savedPages;
  std::string savedDetails;
  // The result of `pagesNow` at the last autosave.
  std::string autosavedPages;
  // The hashes of this app's autosaves that may be on disk. The hash of the latest autosave comes last.
  std::vector<std::string> autosaveHashes{};
  bool isKnownOutdated = false;  // the child was told to open the book again
} baseline;

// Returns whether the other computer has written an autosave that is based on the saved pages. An autosave
// from before the last save is obsolete.
bool hasForeignAutosave() {
  waitForAutosave();
  const std::string autosaved = pagesIn(autosavePrefix());
  return !autosaved.empty() && !std::ranges::count(baseline.autosaveHashes, hashOf(autosaved)) &&
         fileExists(projectFolder() / autosaveBaseFile) &&
         readFile(projectFolder() / autosaveBaseFile) == hashOf(pagesIn(""));
}

// Returns whether the book was changed on the other computer, but not on this one. If both have changed it,
// the last save wins. Changes that were autosaved here don't count if the other computer has opened the book
// with them, because they are then part of the saved book.
//
// Once the child was told that the book is outdated, it stays outdated until she opens it again, because her
// further changes are based on old pages. The only exception: the other computer discards its changes.
bool isOutdated() {
  if (toplevelPath == "Review/" || baseline.savedPages.empty()) return false;
  const std::string pages = pagesIn(""), details = detailsOnDisk();
  if (pages.empty() || details.empty()) return baseline.isKnownOutdated;
  bool isChanged = pages != baseline.savedPages || details != baseline.savedDetails;
  // Perhaps the other computer has only opened the book. This made the autosave from here the saved book. So
  // the files have changed, but they have the same content as the open book.
  if (isChanged && areUpToDate(filesToSave(""))) {
    baseline.savedPages = pages;
    baseline.savedDetails = details;
    isChanged = false;
  }
  if (!isChanged && !hasForeignAutosave()) return false;
  if (baseline.isKnownOutdated) return true;
  const std::string openPages = pagesNow();
  return openPages == baseline.openPages ||
         (openPages == baseline.autosavedPages &&
          restoredHashes().find(baseline.autosaveHashes.back()) != std::string::npos);
}

Group outdatedMessage;
void closeOutdatedMessage() {
  if (outdatedMessage.exists()) toast->destroy(outdatedMessage);
}

}  // namespace

// The message stays for 31 seconds, and the autosave repeats it every 30 seconds. So the child sees it
// whenever she comes back to this computer, before she continues with the old pages.
bool warnIfOutdated() {
  baseline.isKnownOutdated = isOutdated();
  if (!baseline.isKnownOutdated) return false;
  closeOutdatedMessage();
  outdatedMessage = toast->bubble(
      "This book was changed, perhaps on another computer. Please close it here, and open it again.", 31s);
  return true;
}

Path projectFolder() { return documents / (toplevelPath + projectName); }

void waitForAutosave() {
  if (runningAutosave.valid()) runningAutosave.wait();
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
  closeOutdatedMessage();
  baseline = {pagesNow(), pagesIn(""), detailsOnDisk()};
  ownPositions.clear();
  unmodifiedContent = baseline.openPages + voicesNow();
}

bool isSaved() {
  if (projectName.empty() || toplevelPath == "Review/") return false;
  // Returns true so that the callers don't save the book: that would undo the changes from the other
  // computer.
  if (isOutdated()) return true;
  return oldVoiceDeletions().empty() && (contentNow() == unmodifiedContent || areUpToDate(filesToSave("")));
}

bool writeAllFiles() {
  if (projectName.empty()) return false;
  auto files = encrypted(toReplacements(createStringToPublish()));
  unmodifiedContent.clear();
  for (auto& others : {oldVoiceDeletions(), autosaveDeletions()})
    files.insert(files.end(), others.begin(), others.end());
  if (!replaceFiles(files)) return false;
  markUnmodified();
  return true;
}

std::vector<Replacement> autosaveFiles() {
  if (projectName.empty() || toplevelPath == "Review/") return {};
  waitForAutosave();  // otherwise an older state might replace a newer one
  auto files = filesToSave(autosavePrefix());
  baseline.autosavedPages = pagesNow();
  // If the disk is full, the autosave on the disk stays. Its hash is kept if this app has written it.
  const std::string onDisk = hashOf(pagesIn(autosavePrefix())),
                    latest = hashOf(*files[1].bytes + *files[2].bytes);
  const bool isOwn = std::ranges::count(baseline.autosaveHashes, onDisk) > 0;
  baseline.autosaveHashes = isOwn ? std::vector{onDisk, latest} : std::vector{latest};
  files.push_back({projectFolder() / autosaveBaseFile, hashOf(baseline.savedPages)});
  return files;
}

void autosave() {
  if (warnIfOutdated()) return;
  // Unchanged pages need no autosave, unless there is an older one that has to be replaced. New recordings
  // need no autosave either: they are already on disk, and may even come from another computer.
  if (autosaveDeletions().empty() && pagesNow() == baseline.openPages) return;
  auto task = std::make_shared<std::packaged_task<void()>>([files = autosaveFiles(), name = projectName] {
    if (!areUpToDate(files) && !replaceFiles(files))
      print("The changes of " + name + " could not be saved yet");
  });
  runningAutosave = task->get_future();
  inBackground([task] { (*task)(); }, [] {});
}

bool restoreAutosave() {
  auto files = autosaveDeletions();
  if (files.empty()) return true;
  for (auto& name : fileNames())
    files.push_back({projectFolder() / name, {}, projectFolder() / (autosavePrefix() + name)});
  for (auto& voice : oldVoiceDeletions()) files.push_back(voice);
  files.push_back({restoredHashesFile(), restoredHashes() + hashOf(pagesIn(autosavePrefix())) + "\n"});
  if (replaceFiles(files)) return true;
  toast->show("Your last changes could not be restored. " + freeSpaceHint(), 5200ms);
  return false;
}

void discardAutosave() {
  closeOutdatedMessage();
  baseline.isKnownOutdated = false;
  if (hasForeignAutosave()) return restoreOwnVoices();  // the autosave belongs to the other computer
  if (!replaceFiles(autosaveDeletions())) print("The autosave of " + projectName + " could not be deleted");
  restoreVoices();
}

std::vector<Replacement> autosaveDeletions(const Path& folder, const std::string& project) {
  waitForAutosave();  // a running autosave could write these files again
  std::vector<Replacement> files;
  for (auto& name : fileNames(project))
    if (const Path file = folder / (autosavePrefix(project) + name); fileExists(file))
      files.push_back({file});
  if (!files.empty() && fileExists(folder / autosaveBaseFile)) files.push_back({folder / autosaveBaseFile});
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
  if (projectFolder() == documents / project) book.isBookPublished = isPublished;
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
  return replaceFiles(encrypted(std::move(files)));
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
