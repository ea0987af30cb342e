// Opening a book, and tidying up after it.

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/course/grading.h"
#include "app/creator/helpAnimation.h"
#include "app/creator/intermediate.h"
#include "app/creator/project_page/parts.h"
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

void enterBook() {
  auto& screens = screensOf(bookType);
  const bool isViewed = !folderName.empty() && isSubmit == "false";
  goTo(isViewed ? screens.preview : screens.workspace);
}

std::set<std::string> ownPictures(const Pages<projectObject>& pages) {
  std::set<std::string> names;
  for (auto& page : pages)
    for (auto& row : page)
      for (auto& element : row)
        if (element.object.starts_with("Project/"))
          names.insert(element.object.substr(element.object.rfind('/') + 1));
  return names;
}

void cleanUpExtraImage() {
  if (projectName.empty()) return;
  // What the child didn't save is still in the files.
  auto saved = loadArrXml(toplevelPath + projectName + "/arr.xml");
  if (!saved) return;
  auto used = ownPictures(arr);
  used.merge(ownPictures(*saved));
  for (auto& file : listFolder(projectFolder()))
    for (auto ending : pictureEndings)
      if (file.find(ending) != file.npos && !used.contains(file)) {
        removeFile(projectFolder() / file);
        break;
      }
  if (deviceName == "Win32")
    after(100ms, [] {
      for (auto folder : {"Assets", "SpineAnimation"}) removeDecryptedImages(folder);
    });
}

}  // namespace app::creator
