// What all of the creator's screens share: how they look and sound, and how one reaches another.
#pragma once

#include "app/fields.h"

namespace app::creator {

Group sky();  // behind all screens of the creator

void loadSounds();
void playMySound(std::string_view name);  // "clap", "bookStart" or "snap"
void loadBgSound();
void stopBgSound();

void enterBook();  // the open project's workspace; or its preview, when it may only be looked at

inline bool callingforExport = false;  // the project manager has opened the preview, which leads back there
inline bool callingFromItermediate = true;  // the creator has just been entered

// Of the workspace: empty until one is loaded. `rebuildAssetShelf` shows the packs as they are now, on the
// shelf if it is open, and on the page.
inline std::function<void()> leaveWorkspace, rebuildAssetShelf;

}  // namespace app::creator
