// Editors and reviewers work on a copy of a submitted book. The functions here load and save its three files:
// the book file, arr.xml and frame.xml.
#include "app/course/grading.h"
#include "app/creator/reviewer_creator.h"
#include "app/creator/xml.h"

namespace app::creator {
namespace {

// The projects from which `book` and the pages (`arr`, `frame`) were loaded, or "".
std::string detailsFolder, pagesFolder;

// Combines two versions of a book file. Returns the cover from `written`, followed by the pages from `file`.
std::string withPagesOf(const std::string& file, const std::string& written) {
  const std::string end = "</page>";
  const auto before = file.find(end), now = written.find(end);
  return written.substr(0, now + end.size()) +
         (before == file.npos ? "</book>" : file.substr(before + end.size()));
}

// Returns whether readers would notice a change: another title, or other pages.
bool hasVisibleChanges(const ProjectTexts& texts) {
  const std::string folder = toplevelPath + projectName;
  if (readBookInfo(toplevelPath, projectName).ActualProjectName != book.ActualProjectName) return true;
  const auto before = serializeProject({.arr = loadArrXml(folder + "/arr.xml").value_or(arr),
                                        .frame = loadFrameXml(folder + "/frame.xml").value_or(frame)},
                                       {.storesPins = false});
  return before.projectArrString != texts.projectArrString ||
         before.projectFrameString != texts.projectFrameString;
}

}  // namespace

bool readReviewBookDetails() {
  const std::string file = toplevelPath + projectName + "/" + projectName + ".xml";
  auto root = !projectName.empty() && fileExists(documents / file) ? loadXml(file) : std::nullopt;
  book = root ? detailsOf(*root) : BookDetails();
  bookType = book.bookType;
  detailsFolder = root ? projectName : "";
  return root.has_value();
}

bool loadReviewProjectFiles() {
  restoreVoices();
  const std::string folder = toplevelPath + projectName;
  const bool isLoaded = !projectName.empty() && loadProject(folder);
  pagesFolder = isLoaded ? projectName : "";
  if (!isLoaded) {
    arr.clear();
    frame.clear();
  }
  for (auto& page : arr)
    for (auto& row : page)
      for (auto& element : row) element.isLocked = false;
  bookType = book.bookType;

  previousPlotData = getPlotDataString();
  categoriesList = gradesValue = nullptr;
  if (auto rating = getGradesDataString(folder, projectName)) {
    categoriesList = gradedCategories(*rating);
    gradesValue = decodeGradesData(rating).value_or(Json());
  }
  return isLoaded;
}

ProjectTexts createReviewStringToPublish() {
  normalizeDescription(book);
  for (auto* text : {&book.grade, &book.feedback})
    if (text->empty()) *text = "NA";
  Project copy = openProject();
  for (auto* text : {&copy.book.bookCategory, &copy.book.bookType, &copy.book.grade, &copy.book.feedback})
    *text = removeExtraChar(*text);
  return serializeProject(copy, {.author = removeExtraChar(book.authorFullName),
                                 .platform = book.bookPlatform,
                                 .appname = book.bookAppName,
                                 .published = book.isBookPublished,
                                 .isFree = book.isFreeValue,
                                 .isFeatured = book.isFeaturedValue,
                                 .storesPins = false});
}

bool writeAllReviewFiles() {
  if (projectName.empty() || detailsFolder != projectName) return false;
  const ProjectTexts texts = createReviewStringToPublish();
  auto files = toReplacements(texts);
  if (pagesFolder != projectName) {
    files.resize(1);
    files[0].bytes = withPagesOf(loadXmlText(files[0].file.name).value_or(""), texts.writeString);
  } else {
    for (auto& voice : oldVoiceDeletions()) files.push_back(voice);
  }
  if (hasVisibleChanges(texts))
    for (auto ending : {"-bk.zip", "-ic.jpg"})
      if (const Path file = projectFolder() / (projectName + ending); fileExists(file))
        files.push_back({file});
  return replaceFiles(files);
}

}  // namespace app::creator
