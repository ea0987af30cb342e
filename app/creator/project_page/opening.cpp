// Opening a book, and tidying up after it.

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/course/grading.h"
#include "app/creator/helpAnimation.h"
#include "app/creator/project_page/parts.h"
#include "app/creator/shared.h"
#include "app/toast.h"
#include "app/usage.h"

namespace app::creator {
namespace {

void leaveFor(const char* screen) {
  closeCurrentBook();
  goTo(screen);
}

// A child's own book stays the current one, so that it can be thrown away.
void stayOutside() {
  if (!folderName.empty()) return leaveFor("topic_contents_layout");
  removeBookList();
  showMainPage(true, 600ms);
  refreshProjectButtons();
}

void tellNotAvailable() { toast->show(notAvailable, 3000ms); }

}  // namespace

void openCurrentProject() {
  if (projectName.empty() || book.ActualProjectName.empty()) {
    leaveFor("menu");
    return tellNotAvailable();
  }
  if (!takeUnsaved()) return stayOutside();  // else the older book would soon take the place of the newer
  takeVoicesBack();
  if (!loadProject(toplevelPath + projectName)) {
    stayOutside();
    return tellNotAvailable();
  }
  previousPlotData = getPlotDataString();
  settlePenName(book);
  bookType = book.bookType;
  isItANewProject = false;
  noteOpened();
  // The story machine leads here with a new plot.
  if (!folderName.empty() && isSubmit == "true" && !PlotGenerator::newPlot.empty())
    previousPlotData = std::exchange(PlotGenerator::newPlot, "");

  stopBgSound();
  helpArr.openBook = 1;
  if (deviceName != "Win32") ga.enterScene(analyticsTag + " Create Open Book");
  enterBook();
}

bool readAsSaved() {
  if (!takeUnsaved()) return false;
  book = readBookInfo(toplevelPath, projectName);
  previousPlotData = getPlotDataString();
  settlePenName(book);
  if (loadProject(toplevelPath + projectName)) return true;
  tellNotAvailable();
  return false;
}

}  // namespace app::creator
