#include "app/course/opening.h"

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/creator/files.h"

namespace app::course {

void prepareProject(const Item& item, creator::Opening work) {
  work.isShowFrame = item.isShowFrame;
  work.isShowPlotGenerator = item.isShowPlotGenerator;
  work.assetsToShow = item.assetsToShow;
  work.gradesXml = item.gradesXml;
  creator::prepare(work);
  PlotGenerator::newPlot = "";
}

void openProject(const Item& item, const creator::Opening& work) {
  prepareProject(item, work);
  after(50ms, [from = currentScreen()] {
    if (currentScreen() == from) goTo("creator.intermediate");
  });
}

bool takeUnsavedWork(const std::string& activity) {
  toplevelPath = packFolder();
  projectName = activity;
  const bool isWhole = creator::takeUnsaved();
  projectName = "";
  return isWhole;
}

}  // namespace app::course
