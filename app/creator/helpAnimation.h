// Hints that show a child what to touch, until it has done so once.
#pragma once

#include "app/globals.h"

namespace app::creator {

// Counts what the child has already done in this run of the app. While a counter is 0, screens may show the
// hint for it.
struct HelpCounters {
  int editPageZoom = 0, previewPageZoom = 0, createNewProject = 0, selectPanelType = 0, addNewAsset = 0,
      assetProperty = 0, openBook = 0, statusHelp = 0, snapShot = 0;
};
inline HelpCounters helpArr;

namespace helpAnimation {

// Hints float above the screen and ignore touches. The caller must stop a hint before it starts the next one,
// and when its screen exits. Kinds: "doubleTap", "doubleTapPreview", "addNewAsset", "assetProperty",
// "panelType", "newProject", "openBook", "iWillHelp", "statusHelp", "snapShotHelp", "startAnimation",
// "stopAnimation". The kind "saveNGoBack" isn't a hint, but a question: whether to save the book before the
// workspace is left.
void initialize(const std::string& kind);
void stop(const std::string& kind);

}  // namespace helpAnimation

}  // namespace app::creator
