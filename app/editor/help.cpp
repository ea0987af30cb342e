#include "app/editor/help.h"

namespace app::editor {

void startHelp(const std::string& kind) {
  stopHelp();
  currentHelp = kind;
}

void stopHelp() { currentHelp.clear(); }

}  // namespace app::editor
