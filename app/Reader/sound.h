// Sound effects for the reader, and the sounds for one particular story: `cues` lists those that start when a
// frame of the story opens. No screen uses any of these sounds yet.
#pragma once

#include "app/globals.h"

namespace app::Reader::sound {

inline std::string device;  // "android": the sounds are mp3 files; otherwise they are m4a files
inline Sound sndUIBeep1, sndUIClick1, sndUIClick2, sndUIPageTurn, sndUIZoom1In, sndUIZoom1Out;

// A sound or a volume change on a channel when a frame opens.
struct Cue {
  int channel = 1;
  Sound sound{};  // none: only the volume changes
  Ms delay{0};
  std::optional<double> start_volume{}, targ_volume{};  // at the start, and after the fade
  Ms fade_duration{0};
  int loop = 0;  // -1: endless
};
inline std::vector<std::vector<std::vector<Cue>>> cues;  // by page (0-based) and frame

void load();

}  // namespace app::Reader::sound
