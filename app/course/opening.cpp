#include "app/course/opening.h"

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/creator/files.h"

namespace app::course {

void prepareProject(const Item& item, creator::CreatorOptions work) {
  work.isShowFrame = item.isShowFrame;
  work.isShowPlotGenerator = item.isShowPlotGenerator;
  work.assetsToShow = item.assetsToShow;
  work.gradesXml = item.gradesXml;
  creator::prepare(work);
  PlotGenerator::newPlot = "";
}

void openProject(const Item& item, const creator::CreatorOptions& work) {
  prepareProject(item, work);
  after(50ms, [from = currentScreen()] {
    if (currentScreen() == from) goTo("creator.intermediate");
  });
}

bool restoreUnsavedWork(const std::string& activity) {
  toplevelPath = packFolder();
  projectName = activity;
  const bool isWhole = creator::restoreAutosave();
  projectName = "";
  return isWhole;
}

}  // namespace app::course
