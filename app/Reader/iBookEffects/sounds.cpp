// Plays sounds one after the other ("sequentialSndPlay"). Starting the effect again appends the new sounds to
// the sequence, and restarts the current sound.
#include "app/Reader/iBookEffects/parts.h"

namespace app::Reader::iBookEffects {
namespace {

std::vector<std::string> sequence;
std::size_t position = 0;
Voice voice;
Timer startTimer;

void playSeqSnd() {
  voice.stop();
  if (position >= sequence.size()) return;
  const Sound sound = loadSound(bookFile(sequence[position]));
  if (!sound) return;
  voice = play(sound, {.then = [](bool hasFinished) {
                 if (!hasFinished) return;
                 ++position;
                 playSeqSnd();
               }});
}

void start(const Effect& effect) {
  for (auto& name : effect.snds)
    if (!name.empty()) sequence.push_back(name);
  startTimer.cancel();
  if (effect.has("delay"))
    startTimer = after(effect.time("delay"), playSeqSnd);
  else
    playSeqSnd();
}

void stop() {
  startTimer.cancel();
  voice.stop();
  position = 0;
  sequence.clear();
}

}  // namespace

Implementation soundSequence() { return {start, stop}; }

}  // namespace app::Reader::iBookEffects
