// Sounds that play one after the other ("sequentialSndPlay"). Another start adds its sounds to those that
// play.
#include "app/Reader/iBookEffects/parts.h"

namespace app::Reader::iBookEffects {
namespace {

std::vector<std::string> sequence;
std::size_t position = 0;
Voice voice;
Timer waiting;

void playSeqSnd() {
  voice.stop();
  if (position >= sequence.size()) return;
  const Sound sound = loadSound(bookFile(sequence[position]));
  if (!sound) return;
  voice = play(sound, {.then = [](bool toItsEnd) {
                 if (!toItsEnd) return;
                 ++position;
                 playSeqSnd();
               }});
}

void start(const Effect& effect) {
  for (auto& name : effect.snds)
    if (!name.empty()) sequence.push_back(name);
  waiting.cancel();
  if (effect.has("delay"))
    waiting = after(effect.time("delay"), playSeqSnd);
  else
    playSeqSnd();
}

void stop() {
  waiting.cancel();
  voice.stop();
  position = 0;
  sequence.clear();
}

}  // namespace

Player soundsInTurn() { return {start, stop}; }

}  // namespace app::Reader::iBookEffects
