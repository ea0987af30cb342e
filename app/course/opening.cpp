#include "app/course/opening.h"

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/creator/files.h"
#include "app/creator/opening.h"

namespace app::course {

void prepareProject(const Item& item, const Work& work) {
  creator::prepare({.root = work.root,
                    .folder = work.folder,
                    .type = work.type,
                    .toWorkOn = work.toWorkOn,
                    .toGrade = work.toGrade,
                    .isShowFrame = item.isShowFrame,
                    .isShowPlotGenerator = item.isShowPlotGenerator,
                    .assetsToShow = item.assetsToShow,
                    .gradesXml = item.gradesXml});
  PlotGenerator::newPlot = "";
}

void openProject(const Item& item, const Work& work) {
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
