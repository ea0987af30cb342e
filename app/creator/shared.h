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
// Whether the user has just entered the creator. The first screen that opens there resets this flag. If
// it was set, the screen closes the book of the last visit, or loads the book that is to be reviewed. If it
// wasn't, the user has returned from a workspace or a preview, and the current book stays open.
inline bool callingFromItermediate = true;

// Callbacks of the workspace, empty until a workspace is loaded. `rebuildAssetShelf` updates the open shelf
// and the page after packs have changed.
inline std::function<void()> leaveWorkspace, rebuildAssetShelf;

}  // namespace app::creator
