// The screens of the three workspaces.
#pragma once

#include "app/editor/workspaces.h"

namespace app::editor {

void load();
void open(const Workspace& workspace);
void close();

}  // namespace app::editor
