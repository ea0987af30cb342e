#include "app/editor/leaving.h"

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/creator/files.h"
#include "app/creator/helpAnimation.h"
#include "app/creator/pictures.h"
#include "app/editor/controls.h"
#include "app/grades_handler.h"
#include "app/user.h"

namespace app::editor {
namespace {

Timer homeButtonGuard, autosaveTimer;

bool canAutosave() {
  const bool isOpen =
      currentScreen().starts_with("creator.work_space") || currentScreen().starts_with("creator.preview");
  return isOpen && isSubmit == "true" && toplevelPath != "Review/";
}

bool hasFeedbackButton() {
  return isSubmit == "true" && user().isTeacher() && canGiveFeedback && !folderName.empty();
}

bool hasStoryIdeas() {
  return isShowPlotGenerator == "true" &&
         (creator::bookTypeOf(bookType).hasStoryIdeas || bookType == "Story Book");
}

bool closeOutdatedBook() {
  if (!creator::warnIfOutdated()) return false;
  leaveWorkspace();
  return true;
}

// Call this before a save. Removes the empty slots of deleted elements, which changes the indices of the
// other elements. In the edit view, `showFrameEditing` does this, and also draws the elements again.
void squeezePages() {
  if (whichMode == Mode::onePanel) showFrameEditing();
  creator::squeezeProject();
}

}  // namespace

void buildBookControls() {
  ignoreAccidentalTaps(addButton("creator/home_button.png", 42, 42,
                                 whichMode == Mode::fullPage ? layers.controls : layers.corners, goHome));
  addButton("creator/preview_button.png", 964, 422, layers.controls,
            [] { goTo(creator::bookTypeOf(bookType).preview); });
  if (isSubmit == "true") addButton("creator/save_button.png", 60, 422, layers.controls, save);
  if (hasStoryIdeas())
    addButton("creator/generateplot.png", 60, 318, layers.controls, {}).onRelease([] {
      PlotGenerator::init("Creator");
    });
  if (hasFeedbackButton())
    addButton("creator/give_feedback.png", 964, 318, layers.controls, {}).onRelease([] {
      squeezePages();
      grades_handler::showEditor();
    });
}

void goHome() {
  if (homeButtonGuard.running() || closeOutdatedBook()) return;
  // The child may save the book now, so the empty slots of deleted elements have to be removed. The child may
  // also stay in the workspace, so the elements have to be redrawn. `showFrameEditing` does both.
  if (whichMode == Mode::onePanel) showFrameEditing();
  if (isSubmit == "true" && !creator::isSaved())
    creator::helpAnimation::initialize("saveNGoBack");
  else
    leaveWorkspace();
}

void blockHomeButton() {
  homeButtonGuard = after(2000ms, [] {});
}

void save() {
  if (closeOutdatedBook()) return;
  squeezePages();
  creator::globalSaveProject();
}

void autosaveOpenBook() {
  if (canAutosave() && !closeOutdatedBook()) creator::autosave();
}

// The timer keeps running during previews. If each preview restarted it, a child who opens previews more
// often than every 30 seconds would never get an autosave.
void startAutosaveTimer() {
  if (autosaveTimer.running()) return;
  autosaveTimer = every(30s, [] { canAutosave() ? autosaveOpenBook() : autosaveTimer.cancel(); });
}

void saveOnExit() {
  // This function is called for each of the editor's three screens, but the listener is registered only once.
  static const Listener handler = onSystem([](SystemEvent event) {
    // A suspended app may be ended without notice, and the book may be changed on another computer meanwhile.
    if (event == SystemEvent::suspend || event == SystemEvent::resume) autosaveOpenBook();
    if (event != SystemEvent::exit || !canAutosave()) return;
    if (creator::isSaved()) return creator::discardAutosave();
    creator::squeezeProject();
    if (!creator::writeAllFiles()) print("The changes of " + projectName + " could not be saved");
  });
}

void leaveWorkspace() {
  autosaveTimer.cancel();
  // From a book under review, the app returns to the review form. There the changes can still be saved, so
  // they are not discarded here.
  if (!folderName.empty() && toplevelPath == "Review/") return goTo("creator.reviewer_creator");
  creator::discardAutosave();
  creator::cleanUpExtraImage();
  if (folderName.empty()) return goTo("creator.project_page");
  projectName = "";
  goTo("topic_contents_layout");
}

}  // namespace app::editor
