// Shared by the screens of the creator: the background, the sounds, and opening a book in its workspace.
#pragma once

#include "app/globals.h"

namespace app::creator {

Group creatorBackground();  // of the project page, the editor and the preview

void loadSounds();
void playMySound(std::string_view name);  // "clap", "bookStart" or "snap"
void loadBgSound();
void stopBgSound();

void enterBook();  // opens the project's workspace, or its preview if it is read-only

inline bool callingforExport = false;  // the preview was opened by the project page, and returns to it
// Set when the user enters the creator, and reset by the first screen that opens there.
inline bool callingFromItermediate = true;

// Callbacks of the workspace, empty until a workspace is loaded. `rebuildAssetShelf` updates the open shelf
// and the page after packs have changed.
inline std::function<void()> leaveWorkspace, rebuildAssetShelf;

}  // namespace app::creator
