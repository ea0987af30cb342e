#include "app/course/opening.h"

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/course/grading.h"

namespace app::course {
namespace {

// The stars that this book has already.
void loadGrades(const std::string& folder) {
  getGradesTemplateData(gradesXmlName);
  gradesValue = decodeGradesData(getGradesDataString(folder, folderName)).value_or(Json::array());
}

}  // namespace

void prepareProject(const Item& item, const Work& work) {
  auto said = [](bool flag) { return flag ? "true" : "false"; };
  toplevelPath = work.root;
  folderName = work.folder;
  bookType = work.type;
  isSubmit = said(work.toWorkOn);
  assetsToShow = item.assetsToShow;
  isShowFrame = said(item.isShowFrame);
  isShowPlotGenerator = said(item.isShowPlotGenerator);
  previousPlotData = getPlotDataString();
  PlotGenerator::newPlot = "";

  categoriesList = criteriasList = feedbackList = gradesValue = nullptr;  // of the last book
  gradesXmlName = folderName.empty() ? "" : item.gradesXml;
  if (!gradesXmlName.empty()) loadGrades(toplevelPath + folderName);
}

void openProject(const Item& item, const Work& work) {
  prepareProject(item, work);
  after(50ms, [from = currentScreen()] {
    if (currentScreen() == from) goTo("creator.intermediate");
  });
}

}  // namespace app::course
