#include "app/editor/help.h"

#include "app/creator/helpAnimation.h"

namespace app::editor {
namespace {

std::string currentHelp;

bool isNotNeeded(const std::string& kind) {
  const auto& done = creator::helpArr;
  if (kind == "doubleTap") return done.editPageZoom > 0;
  if (kind == "panelType") return done.selectPanelType > 0;
  if (kind == "addNewAsset") return done.addNewAsset > 0;
  // The hint "assetProperty" isn't shown any more after the shelf was opened on an empty row a second time.
  return done.addNewAsset != 1 || done.assetProperty > 0;
}

}  // namespace

void startHelp(const std::string& kind) {
  if (isSubmit != "true" || isNotNeeded(kind)) return;
  stopHelp();
  currentHelp = kind;
  creator::helpAnimation::initialize(kind);
  if (kind == "assetProperty") creator::helpArr.assetProperty = 1;
}

void stopHelp() {
  if (!currentHelp.empty()) creator::helpAnimation::stop(std::exchange(currentHelp, ""));
}

}  // namespace app::editor
