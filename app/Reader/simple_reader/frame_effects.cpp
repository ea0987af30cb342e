// The effects that the open frame has started, the effect of the word that is read, and the sound behind all.
#include <algorithm>

#include "app/Reader/ImageHandler.h"
#include "app/Reader/iBookEffects.h"
#include "app/Reader/simple_reader/parts.h"
#include "app/dialogs.h"

namespace app::Reader::simple_reader {
namespace {

// The names of what runs: the frame's own effects first, then at most one of a word.
std::vector<std::string> slots;
std::size_t pageEffects = 0;
Timer wordEffectStops;

// The controls have to stand above what covers the page.
bool covers(const std::string& name) { return iBookEffects::isGame(name) || name == "CaptureSelfImage"; }

// The name is noted first: an effect that fails half-way is stopped like any other, and the next ones start.
void startEffect(const Effect& effect) {
  const std::string name = effect["effectName"];
  slots.push_back(name.empty() ? "none" : name);
  guarded([&] { iBookEffects::initialize(effect); });
}

void stopEffectSlot(std::size_t slot) {
  wordEffectStops.cancel();
  if (slot >= slots.size()) return;
  const std::string name = std::exchange(slots[slot], "");
  while (!slots.empty() && slots.back().empty()) slots.pop_back();
  if (!name.empty()) guarded([&] { iBookEffects::stop(name); });
}

// The page waits for a child that is recording, cutting out its face or giving stars: it would miss the next
// one, or lose what it has begun.
void goOnByItself() {
  if (isRecording || ImageHandler::isBusy() || (registration && registration->asksForRating()))
    autoAdvance = after(500ms, goOnByItself);
  else
    advanceFrame();
}

// ---- The sound behind a frame ----

Sound loop;
std::string loopName;
Voice loopVoice;
bool isLoopWanted = false;

}  // namespace

void stopEffects() {
  iBookEffects::stopCalledGames();
  for (std::size_t slot = 0; slot < slots.size(); ++slot) stopEffectSlot(slot);
}

bool isGameOpen() {
  return iBookEffects::isCalledGameOpen() || std::ranges::any_of(slots, iBookEffects::isGame);
}

void startPageEffects(int frame) {
  stopEffects();
  pageEffects = 0;
  auto& segments = book.segments(frame);
  if (segments.empty()) return;
  for (auto& effect : segments[0].sound.effects) {
    if (effect["effectType"] == "page") {
      autoAdvance.cancel();
      if (effect.has("autoNextTimer")) autoAdvance = after(effect.time("autoNextTimer"), goOnByItself);
      ++pageEffects;
      startEffect(effect);
    }
    if (covers(effect["effectName"])) refreshControls(true);
  }
  raiseControls();
}

void startWordEffect(const WordRecord& word, bool isFirst) {
  if (isFirst) stopEffectSlot(pageEffects);  // what the segment before has left
  if (word.effect["effectType"] != "word") return;
  if (slots.size() != pageEffects) stopEffectSlot(slots.size() - 1);
  startEffect(word.effect);
  if (word.effect.has("stopTimer"))
    wordEffectStops = after(word.effect.time("stopTimer"), [] { stopEffectSlot(slots.size() - 1); });
}

void playBackgroundLoop(int frame) {
  auto& segments = book.segments(frame);
  const std::string name = segments.empty() ? "" : segments[0].sound.bgsndname;
  isLoopWanted = !name.empty() && name != "nil.mp3";
  if (!isLoopWanted) return loopVoice.stop();
  if (name != loopName) {
    loopVoice.stop();
    loop = openStream(bookFile(name));
    loopName = name;
  }
  resumeBackgroundLoop();
}

void resumeBackgroundLoop() {
  if (isLoopWanted && isAudioEnabled && loop && !loopVoice.playing()) loopVoice = play(loop, {.loops = 0});
}

void muteBackgroundLoop() { loopVoice.stop(); }

void releaseBackgroundLoop() {
  loopVoice.stop();
  loop = {};
  loopName.clear();
  isLoopWanted = false;
}

}  // namespace app::Reader::simple_reader
