// Opens a book, or reads it again from its files.

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/course/grading.h"
#include "app/creator/helpAnimation.h"
#include "app/creator/project_page/parts.h"
#include "app/creator/shared.h"
#include "app/toast.h"
#include "app/usage.h"

namespace app::creator {
namespace {

void closeAndGoTo(const char* screen) {
  closeCurrentBook();
  goTo(screen);
}

// Closes a course's book and returns to its topic. A child's own book stays the current one, so that the
// child can delete it.
void cancelOpening() {
  if (!folderName.empty()) return closeAndGoTo("topic_contents_layout");
  removeBookList();
  showMainPage(true, 600ms);
  refreshProjectButtons();
}

void tellNotAvailable() { toast->show(notAvailable, 3000ms); }

}  // namespace

void openCurrentProject() {
  if (projectName.empty() || book.ActualProjectName.empty()) {
    closeAndGoTo("menu");
    return tellNotAvailable();
  }
  // If the autosave can't be restored, the book stays closed. Otherwise it would open without the child's
  // last changes, and the next autosave would overwrite them.
  if (!restoreAutosave()) return cancelOpening();
  restoreVoices();
  if (!loadProject(toplevelPath + projectName)) {
    cancelOpening();
    return tellNotAvailable();
  }
  previousPlotData = getPlotDataString();
  setDefaultPenName(book);
  bookType = book.bookType;
  isItANewProject = false;
  markUnmodified();
  // If the child has just chosen a plot in a course's plot generator, the book gets this plot.
  if (!folderName.empty() && isSubmit == "true" && !PlotGenerator::newPlot.empty())
    previousPlotData = std::exchange(PlotGenerator::newPlot, "");

  stopBgSound();
  helpArr.openBook = 1;
  if (deviceName != "Win32") ga.enterScene(analyticsTag + " Create Open Book");
  enterBook();
}

bool reloadCurrentBook() {
  if (!restoreAutosave()) return false;
  book = readBookInfo(toplevelPath, projectName);
  previousPlotData = getPlotDataString();
  setDefaultPenName(book);
  const bool isLoaded = loadProject(toplevelPath + projectName);
  isLoaded ? markUnmodified() : tellNotAvailable();
  return isLoaded;
}

}  // namespace app::creator
