// Voice recordings for the frames of a book: p<page>_f<slot>.wav in the project's folder. When pages are
// inserted, deleted or moved, their recordings are renamed on disk at once, since the preview plays them from
// there. A file in the same folder lists which position each page had when the project was last saved.
#pragma once

#include "app/creator/project.h"

namespace app::creator {

inline std::string ext = ".wav";  // the file extension of recordings on this device

// Renames the recordings after the pages were reordered. `order[i]` is the index that page i had before, or
// `newPage` if the page was inserted. Recordings of deleted pages are kept until the project is saved, except
// those of pages that were inserted after the last save. The autosave is written in the same transaction
// (files.h). Returns false, with nothing changed on disk, on failure.
inline constexpr int newPage = -1;
[[nodiscard]] bool moveVoices(const std::vector<int>& order);

bool hasVoices(int page);

// Return the path of a frame's recording, which may not exist. For `savedVoice`, `page` is the index of the
// page in the saved project.
Path voiceFile(int page, int slot);
Path savedVoice(int page, int slot);

// Undoes the calls of `moveVoices` since the last save: recordings move back with their page. Those of a page
// that was never saved are deleted.
void restoreVoices();

// When the project is saved, the recordings of deleted pages and the list of positions are no longer needed.
// Returns their deletions, which belong to the same transaction as the save.
std::vector<Replacement> oldVoiceDeletions();

}  // namespace app::creator
