// Hints that show a child once what to touch.
#pragma once

#include "app/fields.h"

namespace app::creator {

// What the child has found out in this run. A screen shows its hint while the counter is below 1, and sets it
// to 1 once the child has done what the hint says.
struct HelpCounters {
  int editPageZoom = 0, previewPageZoom = 0, createNewProject = 0, selectPanelType = 0, addNewAsset = 0,
      assetProperty = 0, openBook = 0, statusHelp = 0, snapShot = 0;
};
inline HelpCounters helpArr;

namespace helpAnimation {

// Hints stand above the screen, take no touches and belong to nobody: stop the one that is shown before the
// next one, and when the screen is left. Kinds: "doubleTap", "doubleTapPreview", "addNewAsset",
// "assetProperty", "panelType", "newProject", "openBook", "iWillHelp", "statusHelp", "snapShotHelp",
// "startAnimation", "stopAnimation". "saveNGoBack" asks whether to save before the workspace is left.
void initialize(const std::string& kind);
void stop(const std::string& kind);

}  // namespace helpAnimation

}  // namespace app::creator
