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

double number(const xmlNode& record, std::string_view name, double otherwise = 0) {
  return textNumber(record[name]).value_or(otherwise);
}

projectFrame frameOf(const xmlNode& record) {
  return {number(record, "frameX"), number(record, "frameY"), number(record, "frameWidth"),
          number(record, "frameHeight")};
}

objectAnimation effectOf(const xmlNode& record) {
  objectAnimation effect;
  effect.effectName = record["effectName"];
  if (!record.has("isAnimated")) return effect;
  effect.isAnimated = record["isAnimated"];
  effect.animationType = record["animationType"];
  effect.startX = number(record, "startX");
  effect.startY = number(record, "startY");
  effect.endX = number(record, "endX");
  effect.endY = number(record, "endY");
  effect.startAlpha = number(record, "startAlpha", 1);
  effect.endAlpha = number(record, "endAlpha", 1);
  effect.startScaleX = number(record, "startScaleX", 1);
  effect.startScaleY = number(record, "startScaleY", 1);
  effect.endScaleX = number(record, "endScaleX", 1);
  effect.endScaleY = number(record, "endScaleY", 1);
  effect.transitTime = textNumber(record["transitTime"]);
  effect.delay = textNumber(record["delay"]);
  return effect;
}

projectObject elementOf(const xmlNode& record) {
  projectObject element;
  element.object = record["name"];
  element.jsonPath = record["jsonPath"];
  element.isText = record.has("textstr");
  switch (element.kind()) {
    case Kind::character:
      element.assetsPath = record["assetsPath"];
      element.animation = record["animation"];
      break;
    case Kind::text:
      element.textstr = record["textstr"];
      break;
    case Kind::picture:
    case Kind::none:
      break;
  }
  if (record.has("textSizeType")) element.textSizeType = record["textSizeType"];
  element.width = number(record, "width");
  element.height = number(record, "height");
  element.r = number(record, "r");
  element.g = number(record, "g");
  element.b = number(record, "b");
  element.x = number(record, "x");
  element.y = number(record, "y");
  element.xScale = number(record, "xScale", 1);
  element.yScale = number(record, "yScale", 1);
  element.rotation = number(record, "rotation");
  element.alpha = number(record, "alpha", 1);
  element.isLocked = record["isPinned"] == "true";
  element.index = int(number(record, "index"));
  element.frame = frameOf(record);
  element.frameNum = int(number(record, "frameNum", 1));
  element.panelType = int(number(record, "panelType", 1));
  element.effect = effectOf(record);
  return element;
}

// Pages, rows and records count by their place alone.
template <class Part>
std::optional<Pages<Part>> loadPages(const std::string& file, Part read(const xmlNode&)) {
  auto root = fileExists(documents / file) ? loadXml(file) : std::nullopt;
  if (!root) return std::nullopt;
  Pages<Part> pages;
  for (auto& page : root->child) {
    auto& rows = pages.emplace_back();
    for (auto& panel : page.child) {
      auto& row = rows.emplace_back();
      for (auto& record : panel.child) row.push_back(read(record));
    }
  }
  return pages;
}

// An editor's "none" is a text that nobody has written yet.
std::string written(const std::string& text) { return text == "none" ? "" : text; }

// What stands before the names of files that are not saved yet. With "unsaved_", a book in the folder
// "unsaved_arr" would have the name of its own elements.
std::string unsaved(const std::string& project = projectName) {
  return project.starts_with("unsaved_") ? "not_saved_" : "unsaved_";
}

std::array<std::string, 3> fileNames(const std::string& project = projectName) {
  return {project + ".xml", "arr.xml", "frame.xml"};
}

std::vector<Replacement> enciphered(std::vector<Replacement> files) {
  if (ENDHandler)
    for (auto& file : files) file.bytes = ENDHandler->encryptedXml(*file.bytes);
  return files;
}

std::future<void> keeping;  // beside the app

// As a save would write it. The open view knows its elements by their slots, so they stay where they are.
Project projectNow() {
  Project copy = openProject();
  squeezeProject(copy.arr);
  settle(copy.book);
  return copy;
}

std::vector<Replacement> filesNow(const std::string& prefix) {
  const Project copy = projectNow();
  return enciphered(asFiles(textsOf(copy, headerOf(copy.book)), prefix));
}

bool areThere(const std::vector<Replacement>& files) {
  return std::ranges::all_of(
      files, [](auto& file) { return fileExists(file.file) && readFile(file.file) == file.bytes; });
}

std::string opened;  // all that the open book said when it was opened

// Voices are on the disk at once; to a pupil they may be all of the work.
std::string voicesNow() {
  std::string voices;
  for (auto& file : listFolder(projectFolder()))
    if (auto info = file.ends_with(ext) ? fileInfo(projectFolder() / file) : std::nullopt)
      voices += file + std::to_string(info->size) + " " + std::to_string(info->modified) + "\n";
  return voices;
}

// Without the sizes of texts: they are measured anew whenever one is shown.
std::string pagesNow() {
  Project copy = projectNow();
  for (auto& page : copy.arr)
    for (auto& row : page)
      for (auto& element : row)
        if (element.isText) element.width = element.height = 0;
  const auto texts = textsOf(copy, headerOf(copy.book));
  return projectFolder().name + texts.writeString + texts.projectArrString + texts.projectFrameString;
}
std::string contentNow() { return pagesNow() + voicesNow(); }

// ---- Two computers that share a child's home, and have the same book open ----

std::string pagesIn(const std::string& prefix) {  // "": there are none, or they can't be read now
  std::string pages;
  for (auto name : {"arr.xml", "frame.xml"}) {
    const Path file = projectFolder() / (prefix + name);
    const auto text = fileExists(file) ? readFile(file) : std::nullopt;
    if (!text) return "";
    pages += *text;
  }
  return pages;
}
std::string markOf(const std::string& pages) { return hex(md5(pages)); }

// Tells of all kept pages that have become the saved ones: whoever has kept them may still have them open.
Path takenOver() { return projectFolder() / "taken_over.txt"; }
std::string allTakenOver() { return fileExists(takenOver()) ? readFile(takenOver()).value_or("") : ""; }

// Tells on which saved pages the kept ones go on. It comes and goes with them.
const std::string keptFrom = "kept_from.txt";

struct {
  std::string here, saved;  // the open pages and the saved ones, when this app last read or saved them
  std::string kept;         // the open pages, when this app last kept them beside the saved ones
  std::vector<std::string> marks{};  // of the kept ones that may lie there by now, the last one behind
} noted;

// The other computer keeps pages that go on from the saved ones. Those from before a save have lost.
bool isKeptThere() {
  waitForKeeping();
  const std::string kept = pagesIn(unsaved());
  return !kept.empty() && !std::ranges::count(noted.marks, markOf(kept)) &&
         fileExists(projectFolder() / keptFrom) &&
         readFile(projectFolder() / keptFrom) == markOf(pagesIn(""));
}

// The child has gone on with the book at the other computer, and nothing has been changed here since. Where
// she has gone on at both, the one that saves last wins.
bool isOvertaken() {
  const std::string saved = pagesIn("");
  const bool isSavedThere = !saved.empty() && saved != noted.saved;
  if (noted.saved.empty() || !(isSavedThere || isKeptThere())) return false;
  const std::string here = pagesNow();
  return here == noted.here ||
         (here == noted.kept && allTakenOver().find(noted.marks.back()) != std::string::npos);
}
bool tellOvertaken() {
  if (!isOvertaken()) return false;
  toast->show("This book has changed, perhaps at another computer. Please leave it here, and open it again.",
              8000ms);
  return true;
}

}  // namespace

Path projectFolder() { return documents / (toplevelPath + projectName); }

void waitForKeeping() {
  if (keeping.valid()) keeping.wait();
}

std::string removeExtraChar(std::string text) {
  constexpr std::string_view unfit = "\n\"&\\<>", instead = " ',///";
  for (char& c : text)
    if (auto found = unfit.find(c); found != unfit.npos) c = instead[found];
  return text;
}

BookDetails detailsOf(const xmlNode& book) {
  BookDetails details;
  details.isBookPublished = book["published"] == "true";
  details.forCompetition = book["competition"] == "true";
  if (book.has("endDate")) details.creatorEndDate = book["endDate"];
  if (book.has("platform")) details.bookPlatform = book["platform"];
  if (book.has("appname")) details.bookAppName = book["appname"];
  details.isFreeValue = book["isFree"] != "false";
  details.isFeaturedValue = book["isFeatured"] == "true";
  for (auto& [type, text] : bookDetails(book)) {
    if (type == "title") details.ActualProjectName = text;
    if (type == "author" && text.size() > createdBy.size())
      details.authorFullName = written(text.substr(createdBy.size()));
    if (type == "description") details.bookDescription = written(text);
    if (type == "language") details.bookLanguage = written(text);
    if (type == "category") details.bookCategory = written(text);
    if (type == "bookType") details.bookType = text;
    if (type == "penName") details.penName = text;
    if (type == "grade") details.grade = text;
    if (type == "feedback") details.feedback = text;
  }
  return details;
}

BookDetails readBookInfo(const std::string& folder, const std::string& name) {
  const std::string file = folder + name + "/" + name + ".xml";
  auto text = fileExists(documents / file) ? loadXmlText(file) : std::nullopt;
  // All of it stands on the first page: hundreds of books are listed at once.
  if (auto end = text ? text->find("</page>") : std::string::npos; end != std::string::npos)
    text->replace(end, text->npos, "</page></book>");
  auto book = text ? parseXml(*text) : std::nullopt;
  BookDetails details = book ? detailsOf(*book) : BookDetails();
  if (details.ActualProjectName.empty() && fileExists(documents / (folder + name + "/arr.xml")))
    details.ActualProjectName = name;
  return details;
}

std::optional<Pages<projectObject>> loadArrXml(const std::string& file) { return loadPages(file, elementOf); }
std::optional<Pages<projectFrame>> loadFrameXml(const std::string& file) { return loadPages(file, frameOf); }

bool loadProject(const std::string& folder) {
  auto elements = loadArrXml(folder + "/arr.xml");
  auto frames = loadFrameXml(folder + "/frame.xml");
  if (!elements || !frames || frames->empty() || frames->front().empty() || frames->front()[0].empty())
    return false;
  auto& type = typeOfFrames(frames->front()[0][0].frameHeight);
  const std::size_t rows = type.newPage.size();
  auto whole = [=](auto& page) {
    return page.size() == rows && std::ranges::none_of(page, &std::vector<projectFrame>::empty);
  };
  if (!whole(frames->front())) return false;
  // Both have the same pages and rows, whatever a file from elsewhere says.
  frames->resize(std::max(frames->size(), elements->size()));
  elements->resize(frames->size());
  for (std::size_t i = 0; i < frames->size(); ++i) {
    auto& page = frames->at(i);
    if (!whole(page)) page = frames->front();
    elements->at(i).resize(page.size());
  }
  arr = std::move(*elements);
  frame = std::move(*frames);
  // Books of several types have pages like the last row's.
  auto& others = bookTypes().back();
  if (&type != &others)
    book.bookType = type.type;
  else if (&screensOf(book.bookType) != &others)  // the workspace of that type couldn't show these frames
    book.bookType = others.type;
  return true;
}

std::vector<Replacement> asFiles(const ProjectTexts& texts, const std::string& prefix) {
  const auto [book, elements, frames] = fileNames();
  return {{projectFolder() / (prefix + book), texts.writeString},
          {projectFolder() / (prefix + elements), texts.projectArrString},
          {projectFolder() / (prefix + frames), texts.projectFrameString}};
}

void noteOpened() {
  noted = {pagesNow(), pagesIn("")};
  opened = noted.here + voicesNow();
}

bool isSaved() {
  if (projectName.empty() || toplevelPath == "Review/") return false;
  if (isOvertaken()) return true;
  return withoutOldVoices().empty() && (contentNow() == opened || areThere(filesNow("")));
}

bool writeAllFiles() {
  if (projectName.empty()) return false;
  auto files = enciphered(asFiles(createStringToPublish()));
  opened.clear();
  for (auto& others : {withoutOldVoices(), withoutUnsaved()})
    files.insert(files.end(), others.begin(), others.end());
  if (!replaceFiles(files)) return false;
  noteOpened();
  return true;
}

std::vector<Replacement> asUnsaved() {
  if (projectName.empty() || toplevelPath == "Review/") return {};
  waitForKeeping();  // else an older state would come after a newer one
  auto files = filesNow(unsaved());
  noted.kept = pagesNow();
  // The one before stays where there is no room.
  noted.marks = {markOf(pagesIn(unsaved())), markOf(*files[1].bytes + *files[2].bytes)};
  files.push_back({projectFolder() / keptFrom, markOf(noted.saved)});
  return files;
}

void keepUnsaved() {
  if (tellOvertaken()) return;
  if (withoutUnsaved().empty() && contentNow() == opened) return;  // looking at a book writes nothing
  auto keep = std::make_shared<std::packaged_task<void()>>([files = asUnsaved(), name = projectName] {
    if (!areThere(files) && !replaceFiles(files)) print("The changes of " + name + " are not kept yet");
  });
  keeping = keep->get_future();
  beside([keep] { (*keep)(); }, [] {});
}

bool takeUnsaved() {
  auto files = withoutUnsaved();
  if (files.empty()) return true;
  for (auto& name : fileNames())
    files.push_back({projectFolder() / name, {}, projectFolder() / (unsaved() + name)});
  for (auto& voice : withoutOldVoices()) files.push_back(voice);
  files.push_back({takenOver(), allTakenOver() + markOf(pagesIn(unsaved())) + "\n"});
  if (replaceFiles(files)) return true;
  toast->show("Your last changes could not be put into this book. " + makeRoom(), 5200ms);
  return false;
}

void dropUnsaved() {
  if (isKeptThere()) return;  // they are the other computer's
  if (!replaceFiles(withoutUnsaved())) print("What " + projectName + " kept has stayed");
  takeVoicesBack();
}

std::vector<Replacement> withoutUnsaved(const Path& folder, const std::string& project) {
  waitForKeeping();  // else an older state would come after a newer one
  std::vector<Replacement> files;
  for (auto& name : fileNames(project))
    if (const Path file = folder / (unsaved(project) + name); fileExists(file)) files.push_back({file});
  if (!files.empty() && fileExists(folder / keptFrom)) files.push_back({folder / keptFrom});
  return files;
}
std::vector<Replacement> withoutUnsaved() { return withoutUnsaved(projectFolder(), projectName); }

std::string couldNotSave() { return "Your book could not be saved. " + makeRoom(); }

bool globalSaveProject() {
  if (toplevelPath == "Review/" && reviewerSaveProject) return reviewerSaveProject();
  if (tellOvertaken()) return false;
  const bool isSaved = writeAllFiles();
  if (isSaved)
    creatorToast.show("Saved Current Book - \"" + book.ActualProjectName + "\"", 5200ms);
  else
    creatorToast.show(couldNotSave(), 5200ms);
  return isSaved;
}

bool markPublished(const std::string& project, bool isPublished) {
  if (projectFolder() == documents / project) book.isBookPublished = isPublished;
  const std::string name = project.substr(project.rfind('/') + 1), bookFile = name + ".xml";
  const auto says = [](bool flag) { return "published=\""s + (flag ? "true" : "false") + "\""; };
  waitForKeeping();
  std::vector<Replacement> files;
  for (auto& file : {bookFile, unsaved(name) + bookFile}) {
    const std::string path = project + "/" + file;
    auto text = fileExists(documents / path) ? loadXmlText(path) : std::nullopt;
    const auto at = text ? text->find(says(!isPublished)) : std::string::npos;
    if (at == std::string::npos || at > text->find("<page")) continue;
    files.push_back({documents / path, text->replace(at, says(!isPublished).size(), says(isPublished))});
  }
  return replaceFiles(enciphered(std::move(files)));
}

// The teacher sees the list, and the pupil gets the book. Both can't change at once, so in between the list
// has no stars: when a battery or the disk's room ends there, nothing goes out that it doesn't say.
bool saveGradesNFeedback() {
  auto note = [](const std::string& grade, const std::string& feedback) {
    return saveGradeNFeedBackToDB(toplevelPath, projectName, grade, feedback);
  };
  const Activity before = gradedWork(toplevelPath, projectName);
  const bool isFirst = before.grade == "NA" && before.feedback == "NA";
  const bool isReady = isFirst || note("NA", "NA");
  if (isReady && !globalSaveProject()) {
    if (!isFirst) note(before.grade, before.feedback);
    return false;
  }
  if (isReady && note(book.grade, book.feedback)) return true;
  creatorToast.show("The stars could not be saved. " + makeRoom(), 5200ms);
  return false;
}

}  // namespace app::creator
