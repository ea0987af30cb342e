#include "app/creator/opening.h"

#include "app/course/grading.h"
#include "app/user.h"

namespace app::creator {
namespace {

// Loads the grading template, and the stars that this book already has.
void loadGrades(const std::string& folder) {
  getGradesTemplateData(gradesXmlName);
  gradesValue = decodeGradesData(getGradesDataString(folder, folderName)).value_or(Json::array());
}

}  // namespace

void prepare(const CreatorOptions& options) {
  auto boolText = [](bool flag) { return flag ? "true" : "false"; };
  toplevelPath = options.root;
  folderName = options.folder;
  bookType = options.type;
  isSubmit = boolText(options.isEditable);
  if (user().isTeacher()) canGiveFeedback = options.toGrade;
  isShowFrame = boolText(options.isShowFrame);
  isShowPlotGenerator = boolText(options.isShowPlotGenerator);
  assetsToShow = options.assetsToShow;
  previousPlotData = getPlotDataString();

  categoriesList = criteriasList = feedbackList = gradesValue = nullptr;
  gradesXmlName = folderName.empty() ? "" : options.gradesXml;
  if (!gradesXmlName.empty()) loadGrades(toplevelPath + folderName);
}

}  // namespace app::creator
