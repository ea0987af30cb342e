#include "app/creator/opening.h"

#include "app/course/grading.h"
#include "app/user.h"

namespace app::creator {
namespace {

// The stars that this book has already.
void loadGrades(const std::string& folder) {
  getGradesTemplateData(gradesXmlName);
  gradesValue = decodeGradesData(getGradesDataString(folder, folderName)).value_or(Json::array());
}

}  // namespace

void prepare(const Opening& opening) {
  auto said = [](bool flag) { return flag ? "true" : "false"; };
  toplevelPath = opening.root;
  folderName = opening.folder;
  bookType = opening.type;
  isSubmit = said(opening.toWorkOn);
  if (user().isTeacher()) canGiveFeedback = opening.toGrade;
  isShowFrame = said(opening.isShowFrame);
  isShowPlotGenerator = said(opening.isShowPlotGenerator);
  assetsToShow = opening.assetsToShow;
  previousPlotData = getPlotDataString();

  categoriesList = criteriasList = feedbackList = gradesValue = nullptr;
  gradesXmlName = folderName.empty() ? "" : opening.gradesXml;
  if (!gradesXmlName.empty()) loadGrades(toplevelPath + folderName);
}

}  // namespace app::creator
