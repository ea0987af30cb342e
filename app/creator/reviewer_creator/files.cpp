// The three files of a submitted book's copy.
#include "app/creator/reviewer_creator.h"
#include "app/creator/xml.h"
#include "app/grading.h"
#include "app/main.h"

namespace app::creator {
namespace {

std::string detailsRead, pagesRead;  // the folders that `book` and the model came from

}  // namespace

bool readReviewBookDetails() {
  const std::string file = toplevelPath + projectName + "/" + projectName + ".xml";
  auto root = !projectName.empty() && fileExists(documents / file) ? loadXml(file) : std::nullopt;
  book = root ? detailsOf(*root) : BookDetails();
  bookType = book.bookType;
  detailsRead = root ? projectName : "";
  return root.has_value();
}

bool loadReviewProjectFiles() {
  const std::string folder = toplevelPath + projectName;
  const bool isWhole = !projectName.empty() && loadProject(folder);
  pagesRead = isWhole ? projectName : "";
  if (!isWhole) {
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
  return isWhole;
}

ProjectTexts createReviewStringToPublish() {
  settleDescription(book);
  for (auto* text : {&book.grade, &book.feedback})
    if (text->empty()) *text = "NA";
  Project copy = openProject();
  for (auto* text : {&copy.book.bookCategory, &copy.book.bookType, &copy.book.grade, &copy.book.feedback})
    *text = removeExtraChar(*text);
  return textsOf(copy, {.author = removeExtraChar(book.authorFullName),
                        .platform = book.bookPlatform,
                        .appname = book.bookAppName,
                        .published = book.isBookPublished,
                        .isFree = book.isFreeValue,
                        .isFeatured = book.isFeaturedValue,
                        .pins = false});
}

bool writeAllReviewFiles() {
  if (projectName.empty() || detailsRead != projectName || pagesRead != projectName) return false;
  return replaceFiles(asFiles(createReviewStringToPublish()));
}

}  // namespace app::creator
