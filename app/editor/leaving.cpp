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

Timer resting, keeping;

bool mayKeep() {
  const bool isOpen =
      currentScreen().starts_with("creator.work_space") || currentScreen().starts_with("creator.preview");
  return isOpen && isSubmit == "true" && toplevelPath != "Review/";
}

bool mayGiveFeedback() {
  return isSubmit == "true" && user().isTeacher() && canGiveFeedback && !folderName.empty();
}

bool hasStoryIdeas() {
  return isShowPlotGenerator == "true" &&
         (creator::screensOf(bookType).hasStoryIdeas || bookType == "Story Book");
}

void settlePages() {  // before they are saved
  if (whichMode == Mode::onePanel) showFrameEditing();
  creator::squeezeProject();
}

}  // namespace

void buildBookControls() {
  mustBeMeant(control("creator/home_button.png", 42, 42,
                      whichMode == Mode::fullPage ? layers.controls : layers.corners, goHome));
  control("creator/preview_button.png", 964, 422, layers.controls,
          [] { goTo(creator::screensOf(bookType).preview); });
  if (isSubmit == "true") control("creator/save_button.png", 60, 422, layers.controls, save);
  if (hasStoryIdeas())
    control("creator/generateplot.png", 60, 318, layers.controls, {}).onRelease([] {
      PlotGenerator::init("Creator");
    });
  if (mayGiveFeedback())
    control("creator/give_feedback.png", 964, 318, layers.controls, {}).onRelease([] {
      settlePages();
      grades_handler::showEditor();
    });
}

void goHome() {
  if (resting.running()) return;
  // What the question is asked over stays as it is when the child changes its mind.
  if (whichMode == Mode::onePanel) showFrameEditing();
  if (isSubmit == "true" && !creator::isSaved())
    creator::helpAnimation::initialize("saveNGoBack");
  else
    leaveWorkspace();
}

void restHome() {
  resting = after(2000ms, [] {});
}

void save() {
  settlePages();
  creator::globalSaveProject();
}

void keepOpenBook() {
  if (mayKeep()) creator::keepUnsaved();
}

// The time goes on while the child looks at the preview: it may do so more often than that.
void keepNowAndThen() {
  if (keeping.running()) return;
  keeping = every(30s, [] { mayKeep() ? creator::keepUnsaved() : keeping.cancel(); });
}

void keepAtTheEnd() {
  static const Listener heard = onSystem([](SystemEvent event) {  // once: three screens load the editor
    if (event == SystemEvent::suspend) keepOpenBook();            // it may never come back
    if (event != SystemEvent::exit || !mayKeep()) return;
    if (creator::isSaved()) return creator::dropUnsaved();
    creator::squeezeProject();
    if (!creator::writeAllFiles()) print("The changes of " + projectName + " could not be kept");
  });
}

void leaveWorkspace() {
  keeping.cancel();
  // Its form keeps the pages as they are now, and their voices with them.
  if (!folderName.empty() && toplevelPath == "Review/") return goTo("creator.reviewer_creator");
  creator::dropUnsaved();
  creator::cleanUpExtraImage();
  if (folderName.empty()) return goTo("creator.project_page");
  projectName = "";
  goTo("topic_contents_layout");
}

}  // namespace app::editor
