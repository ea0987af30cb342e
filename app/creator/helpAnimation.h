// Hints that show a child what to touch, until it has done so once.
#pragma once

#include "app/globals.h"

namespace app::creator {

// Counts what the child has already done in this run of the app. The editor has hints for `editPageZoom`,
// `selectPanelType`, `addNewAsset` and `assetProperty`, and shows each only while its counter is 0. Nothing
// reads the other counters.
struct HelpCounters {
  int editPageZoom = 0, previewPageZoom = 0, createNewProject = 0, selectPanelType = 0, addNewAsset = 0,
      assetProperty = 0, openBook = 0, statusHelp = 0, snapShot = 0;
};
inline HelpCounters helpArr;

namespace helpAnimation {

// Hints float above the screen and ignore touches. The caller must stop a hint before it starts the next one,
// and when its screen exits. The editor shows the kinds "doubleTap", "panelType", "addNewAsset" and
// "assetProperty". No screen shows the other kinds at present: "doubleTapPreview", "newProject", "openBook",
// "iWillHelp", "statusHelp", "snapShotHelp", "startAnimation" and "stopAnimation". The kind "saveNGoBack"
// isn't a hint, but a question: whether to save the book before the workspace is left.
void initialize(const std::string& kind);
void stop(const std::string& kind);

}  // namespace helpAnimation

}  // namespace app::creator
