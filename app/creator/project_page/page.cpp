// The main page of the creator, where children start, open, publish and delete their books.
#include <algorithm>

#include "app/course/pack.h"
#include "app/creator/books.h"
#include "app/creator/contest.h"
#include "app/creator/dialogs.h"
#include "app/creator/project_page/list.h"
#include "app/creator/project_page/parts.h"
#include "app/creator/shared.h"
#include "app/dialogs.h"
#include "app/features.h"
#include "app/look.h"
#include "app/main.h"
#include "app/parentalGate.h"
#include "app/toast.h"
#include "app/user.h"

namespace app::creator {
namespace {

constexpr double outOfView = -600;
// The title fits between the buttons "Open" and "Show".
const TextStyle titleStyle{
    .size = 25, .width = 320, .colour = look::ink, .bold = true, .align = Align::centre};

Group backdrop, mainPage, loadingPicture;
Object help;
Text titleLine;
std::vector<Object> bookControls;  // the buttons that need a current book
Listener animals, keys;
Timer keysLater;

// Animals walk along the lower edge in an endless loop.
void startAnimals() {
  std::vector<Object> packs;
  double x = 512;
  for (auto name : {"pack1", "pack3", "pack2"}) {
    packs.push_back(picture("creator/"s + name + ".png").at(x, 570).into(backdrop));
    x -= canvasWidth;
  }
  animals = everyFrame([packs] {
    for (auto& pack : packs) pack.x(pack.x() + 1 >= 1536 ? -1536 : pack.x() + 1);
  });
}

void drawBackdrop() {
  backdrop = creatorBackground();
  startAnimals();
  picture("creator/cloud.png").at(centreX, 644).scale(1.01, 1).into(backdrop);
  showSchoolLogo().into(backdrop);
}

Object addButton(const char* file, double x, double y, std::function<void()> act) {
  Object button = ignoreAccidentalTaps(picture("creator/"s + file + ".png").at(x, y).into(mainPage));
  return act ? button.onPress(std::move(act)) : button;
}

void exportBook() {
  if (!reloadCurrentBook()) return;
  callingforExport = true;
  goTo(bookTypeOf(book.bookType).preview);
}

void showHelp() {
  help.remove();
  help = picture("creator/helppage.png").at(centreX, centreY).scale(0.1).floating();
  move(help, {.xScale = 1, .yScale = 1});
  help.onRelease([] {
    move(help, {.xScale = 0.0001, .yScale = 0.0001, .alpha = 0}, 400ms, {.then = [] { help.remove(); }});
  });
}

void drawMainPage() {
  mainPage = group();
  picture("creator/button_bg1_ref.png").at(512, 300).into(mainPage);
  picture("creator/main_page_bird.png").at(512, 180).scale(0.7).into(mainPage);
  titleLine = text("", titleStyle).at(512, 350).into(mainPage);
  addButton("new_button", 158, 154, startNewBook);
  addButton("open_button", 260, 297, showBookList);
  addButton("competition_button", 866, 154, showContest);
  auto ofBook = [](const char* file, double x, double y, void act()) {
    return addButton(file, x, y, [=] {
      if (hasCurrentBook()) act();
    });
  };
  bookControls = {ofBook("delete_button", 400, 452, deleteCurrentBook).scale(1.6),
                  ofBook("export_to_gallary", 764, 297, exportBook),
                  ofBook("publish_button", 624, 452, startPublishing)};
  ignoreAccidentalTapsAtFirst(picture("assets/back.png").at(40, 40).scale(0.9).into(mainPage)).onRelease([] {
    closeCurrentBook();
    goTo("menu");
  });
  addButton("help_create", canvasWidth - 40, 40, {}).scale(0.9).onRelease(showHelp);
}

// Asks the services for new picture packs, and for the store's data about the child's books. A failed query
// is repeated when this page opens again.
void queryServices() {
  if (isOffline) return;
  const std::string user = textAt(usersessiondata, "username");

  // Until the device has a complete list of the packs, all of them are queried, and after that only the
  // changes. If the device has changed to other services, it needs a new list.
  auto packs = StorymintGlobalDb.rows("SELECT ID FROM Assets WHERE objectId <> ?", {setting("textPackId")});
  const double last = numberAt(gAppGlobalData, "assetsPollFreqLastQueryTime").value_or(0);
  if (packs.empty() || textAt(gAppGlobalData, "assetsKnownFrom") != setting("applicationId"))
    parseHandlerCreator->queryAssetsSinceLast(0);
  else if (last != 0 && isDue("assetsPollFreq", "assetsPollFreqLastQueryTime"))
    parseHandlerCreator->queryAssetsSinceLast(std::int64_t(last) - 6 * 3600);

  const bool isOtherUser = textAt(gAppGlobalData, "booksStatsPolledFor") != user;
  if (!user.empty() && (isOtherUser || isDue("booksStatsPollFreq", "booksStatsPollFreqLastQueryTime")) &&
      std::ranges::any_of(knownBooks, mayHaveNewStats))
    parseHandlerCreator->queryBooksStatsSinceLast();
}

void openCourseItem() {
  projectName = isPathPart(folderName) ? folderName : "";  // a course must not refer to other folders
  book = readBookInfo(toplevelPath, projectName);
  const bool mayWork = isSubmit == "true" && !(isOffline && user().isTeacher());
  showMainPage(false);
  // In a class, pupils work on the project itself, which is handed in. Outside of a class, they make copies.
  if (mayWork && hasCurrentBook() && !course::isInClass()) return showTemplateList();
  // "none" stands for the pupil's own name. Otherwise the template's author would be shown as the book's
  // author.
  if (mayWork && user().isStudent()) book.penName = "none";
  loadingPicture = group();
  picture("creator/bg.jpg").at(centreX, centreY).swallowTouches().into(loadingPicture);
  picture("creator/load_img.png").at(centreX, canvasHeight - 200).into(loadingPicture);
  after(50ms, [] {
    if (currentScreen() == "creator.project_page") openCurrentProject();
  });
}

void listenToKeys() {
  keys = onKey([](const Key& key) {
    if (!key.down && !isKeyBoardBlocked && (key.name == "home" || key.name == "escape")) {
      closeCurrentBook();
      goTo("menu");
    }
    return false;
  });
}

}  // namespace

Group mainPageGroup() { return mainPage; }

bool hasCurrentBook() { return !projectName.empty(); }

void closeCurrentBook() {
  projectName = "";
  book = {};
  refreshProjectButtons();
}

void refreshProjectButtons() {
  for (auto& control : bookControls) {
    const bool isClosed = control == bookControls.back() && !isFeatureEnabled("publish");
    control.alpha(hasCurrentBook() && !isClosed ? 1 : 0.5);
  }
  const std::string title = "Title: " + book.ActualProjectName;
  titleLine.text(title).textSize(shrinkToFit(title, titleStyle, 62).size).visible(hasCurrentBook());
}

void showMainPage(bool show, Ms time) {
  if (time > 0ms)
    move(mainPage, {.y = show ? 0 : outOfView}, time);
  else
    mainPage.y(show ? 0 : outOfView);
}

namespace project_page {

void load() {
  toast = &creatorToast;
  registrationCreator = &creatorDialogs;
  globalPublish = publishBook;
  globalUploadFeedback = uploadFeedback;
}

void create() {
  callingforExport = isContestKnown = false;
  if (std::exchange(callingFromItermediate, false)) closeCurrentBook();
  findAllBooksTitle();
  queryServices();
  drawBackdrop();
  drawMainPage();
  refreshProjectButtons();
  loadBgSound();
  if (deviceName == "Win32") keysLater = after(200ms, listenToKeys);
  if (!folderName.empty()) openCourseItem();
}

void exit() {
  keysLater.cancel();
  keys.remove();
  animals.remove();
  removeBookList();
  removeTemplateList();
  removeTitlePage();
  removePublishing();
  removeSharePage();
  globalFeedbackResponce();
  removeEditorRating();
  removeMessage();
  closeDialog();
  closeContest();
  help.remove();
  loadingPicture.remove();
  mainPage.remove();
  backdrop.remove();
}

}  // namespace project_page

}  // namespace app::creator
