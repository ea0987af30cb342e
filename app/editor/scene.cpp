#include "app/editor/scene.h"

#include "app/PlotGenerator/plot_generator_handler.h"
#include "app/Reader/recommendation.h"
#include "app/controls/colorPick.h"
#include "app/creator/dialogs.h"
#include "app/creator/helpAnimation.h"
#include "app/creator/shared.h"
#include "app/editor/borders.h"
#include "app/editor/clipboard.h"
#include "app/editor/keys.h"
#include "app/editor/leaving.h"
#include "app/editor/shelf.h"
#include "app/grades_handler.h"
#include "app/toast.h"

namespace app::editor {
namespace {

Object background;
// For workspaces with `keepsShelfFolder`: the folder that the asset shelf showed when the last book was
// closed. The shelf of the next book opens in this folder.
std::string lastShelfFolder = "Assets";

std::vector<Group*> allLayers() {
  return {&layers.page, &layers.controls, &layers.corners, &layers.bars, &layers.marks, &layers.shelves};
}

}  // namespace

void load() {
  creator::leaveWorkspace = leaveWorkspace;
  creator::rebuildAssetShelf = rebuildAssetShelf;
  saveOnExit();
}

void open(const Workspace& opened) {
  hideKidozAd();
  workspace = &opened;
  creator::isKeyBoardBlocked = false;
  resetClipboards();
  if (!workspace->isComic()) creator::isItANewProject = false;
  openFolder(workspace->keepsShelfFolder ? lastShelfFolder : "Assets");
  isBookFrameEnable = workspace->hasBorders && isShowFrame == "true";

  background = creator::creatorBackground();
  for (auto* layer : allLayers()) *layer = group();
  layers.corners.into(layers.controls);
  currentPage = currentRow = currentFrame = 0;
  if (workspace->startsEditing && !arr.empty()) {
    creator::helpArr.editPageZoom = 1;
    showFrameEditing();
  } else {
    showPageOverview();
  }
  if (workspace->tellsItsMode)
    toast->show("Entering "s + (isSubmit == "true" ? "Edit" : "View") + " Mode - \"" +
                    creator::book.ActualProjectName + "\"",
                5200ms);
  if (workspace->hasKeys && deviceName == "Win32") listenToKeys();
  startAutosaveTimer();
}

void close() {
  if (workspace->keepsShelfFolder) lastShelfFolder = shelfFolder;
  stopKeys();
  clearView();
  grades_handler::close();
  PlotGenerator::close();
  creator::closeDialog();
  closeColourPicker();
  creator::isKeyBoardBlocked = false;
  for (auto* layer : allLayers()) layer->remove();
  background.remove();
}

}  // namespace app::editor
