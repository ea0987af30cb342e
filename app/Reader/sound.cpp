#include "app/Reader/sound.h"

namespace app::Reader::sound {
namespace {

constexpr int music = 1, crowd = 10, growling = 11, cheering = 12;

Sound named(const std::string& name) {
  return loadSound("sound/" + name + (device == "android" ? ".mp3" : ".m4a"));
}

Cue fadeOut(int channel, Ms time) { return {.channel = channel, .targ_volume = 0, .fade_duration = time}; }
Cue fadeIn(int channel, const Sound& sound, double volume, Ms time) {
  return {.channel = channel,
          .sound = sound,
          .start_volume = 0,
          .targ_volume = volume,
          .fade_duration = time,
          .loop = -1};
}
Cue once(int channel, const Sound& sound, double volume, Ms delay) {
  return {.channel = channel, .sound = sound, .delay = delay, .start_volume = volume};
}

}  // namespace

void load() {
  for (auto [sound, name] : {std::pair(&sndUIBeep1, "ui_beep_1"),
                             {&sndUIClick1, "ui_click_1"},
                             {&sndUIClick2, "ui_click_2"},
                             {&sndUIPageTurn, "ui_page_turn_1"},
                             {&sndUIZoom1In, "zoom1_in"},
                             {&sndUIZoom1Out, "zoom1_out"}})
    *sound = named(name);

  const Sound theme = named("msc_theme"), growl = named("character_growl"), cheer = named("cheer_group");
  const Cue suburb = fadeIn(music, named("amb_suburbs_short"), 0.3, 2s),
            clapping = fadeIn(music, named("clapping_friends"), 1, 1s),
            murmur = fadeIn(crowd, named("crowd_murmur_small_lp"), 0.6, 1s);
  cues = {
      {{{.sound = theme, .delay = 1s, .start_volume = 1, .loop = -1}}},
      {{fadeOut(music, 2s), fadeOut(music, 1s), fadeIn(music, theme, 1, 2s)}},
      {{fadeOut(music, 2s), fadeOut(crowd, 500ms), fadeOut(cheering, 500ms), suburb, clapping},
       {fadeOut(music, 2s), suburb, clapping},
       {fadeOut(cheering, 500ms), suburb, clapping},
       {fadeOut(crowd, 500ms), suburb, clapping, once(cheering, cheer, 0.7, 950ms)},
       {fadeOut(music, 2s), fadeOut(cheering, 1s), fadeOut(growling, 500ms), suburb, murmur},
       {fadeOut(music, 2s), suburb, murmur, once(growling, growl, 0.5, 350ms)}},
  };
}

}  // namespace app::Reader::sound
