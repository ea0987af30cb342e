// The voices that a child has recorded for the frames of its book: p<page>_f<slot>.wav in the project's
// folder. When pages come, go and move, their voices follow on disk at once, since the preview plays them
// from there. A note beside them knows where they were when the project was last saved.
#pragma once

#include "app/creator/project.h"

namespace app::creator {

inline std::string ext = ".wav";  // how voice recordings end on this device

// The pages stand in another order now: the i-th one was the `order[i]`-th, or is new. The voices of pages
// that have gone are kept until the project is saved, and the book as it is now is kept with them (files.h).
// False: the disk didn't let it, and nothing has changed there.
inline constexpr int newPage = -1;
[[nodiscard]] bool moveVoices(const std::vector<int>& order);

bool hasVoices(int page);

// Where the voice of a frame lies, there or not, and where it lies while its page stands there in the saved
// project.
Path voiceFile(int page, int slot);
Path savedVoice(int page, int slot);

// Back to how it was when the project was last saved. A voice recorded since then goes back with its page,
// and goes with a page that was never saved.
void takeVoicesBack();

// What a save takes away, in one step with the files that it writes.
std::vector<Replacement> withoutOldVoices();

}  // namespace app::creator
