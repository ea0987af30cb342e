// The effects of the open frame and of the word that is read, and the background sound.
#include <algorithm>

#include "app/Reader/ImageHandler.h"
#include "app/Reader/iBookEffects.h"
#include "app/Reader/simple_reader/parts.h"
#include "app/dialogs.h"

namespace app::Reader::simple_reader {
namespace {

// The names of the running effects: first those of the frame, then at most one of a word.
std::vector<std::string> slots;
std::size_t pageEffects = 0;
Timer wordEffectTimer;

// Returns whether the effect covers the page, so that the controls have to be raised.
bool coversPage(const std::string& name) { return iBookEffects::isGame(name) || name == "CaptureSelfImage"; }

// The name is stored first, so that an effect that throws is stopped like any other. The following effects
// start anyway.
void startEffect(const Effect& effect) {
  const std::string name = effect["effectName"];
  slots.push_back(name.empty() ? "none" : name);
  guarded([&] { iBookEffects::initialize(effect); });
}

void stopEffectSlot(std::size_t slot) {
  wordEffectTimer.cancel();
  if (slot >= slots.size()) return;
  const std::string name = std::exchange(slots[slot], "");
  while (!slots.empty() && slots.back().empty()) slots.pop_back();
  if (!name.empty()) guarded([&] { iBookEffects::stop(name); });
}

// Opens the next frame, but waits while the child is recording, taking a photo or rating the book. Otherwise
// the child would miss the next frame, or lose a recording or photo.
void advanceWhenIdle() {
  if (isRecording || ImageHandler::isBusy() || (registration && registration->asksForRating()))
    autoAdvance = after(500ms, advanceWhenIdle);
  else
    advanceFrame();
}

// ---- Background sound ----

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
      if (effect.has("autoNextTimer")) autoAdvance = after(effect.time("autoNextTimer"), advanceWhenIdle);
      ++pageEffects;
      startEffect(effect);
    }
    if (coversPage(effect["effectName"])) refreshControls(true);
  }
  raiseControls();
}

void startWordEffect(const WordRecord& word, bool isFirst) {
  if (isFirst) stopEffectSlot(pageEffects);  // the last effect of the previous segment
  if (word.effect["effectType"] != "word") return;
  if (slots.size() != pageEffects) stopEffectSlot(slots.size() - 1);
  startEffect(word.effect);
  if (word.effect.has("stopTimer"))
    wordEffectTimer = after(word.effect.time("stopTimer"), [] { stopEffectSlot(slots.size() - 1); });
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
