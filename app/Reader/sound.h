// The reader's own small sounds, and the sounds of one story, frame by frame. They are there once the module
// is loaded.
#pragma once

#include "app/fields.h"

namespace app::Reader::sound {

inline std::string device;  // "android" takes the mp3 files
inline Sound sndUIBeep1, sndUIClick1, sndUIClick2, sndUIPageTurn, sndUIZoom1In, sndUIZoom1Out;

// Something that happens on a channel when a frame opens.
struct Cue {
  int channel = 1;
  Sound sound{};  // none: only the volume changes
  Ms delay{0};
  std::optional<double> start_volume{}, targ_volume{};  // fades from one to the other
  Ms fade_duration{0};
  int loop = 0;  // -1: without end
};
inline std::vector<std::vector<std::vector<Cue>>> cues;  // pages from 0 on, and their frames

void load();

}  // namespace app::Reader::sound
