// The effects of the open frame and of the word that is read, and the background sound.
#include <algorithm>

#include "app/Reader/ImageHandler.h"
#include "app/Reader/iBookEffects.h"
#include "app/Reader/simple_reader/parts.h"
#include "app/dialogs.h"

namespace app::Reader::simple_reader {
namespace {

// The names of the running effects.
std::vector<std::string> frameEffects;
std::string wordEffect;  // "": none
Timer wordEffectTimer;

// Returns whether the effect covers the page. After the start of such an effect, `refreshControls` has to
// raise or hide the voice buttons. `raiseControls` only raises the other controls.
bool coversPage(const std::string& name) { return iBookEffects::isGame(name) || name == "CaptureSelfImage"; }

// Starts an effect and stores its name in `running`. The name is stored first, so that stopEffect also stops
// an effect that has thrown an exception while starting. The exception isn't passed on, so the caller can
// still start the next effect.
void startEffect(const Effect& effect, std::string& running) {
  const std::string name = effect["effectName"];
  // An effect without a name can still have a sound. It gets the name "none" here, because `stopEffect` only
  // stops the sound if there is a name.
  running = name.empty() ? "none" : name;
  guarded([&] { iBookEffects::initialize(effect); });
}

void stopEffect(std::string& running) {
  if (const std::string name = std::exchange(running, ""); !name.empty())
    guarded([&] { iBookEffects::stop(name); });
}

void stopWordEffect() {
  wordEffectTimer.cancel();
  stopEffect(wordEffect);
}

// Opens the next frame, but waits while the child is recording, taking a photo or rating the book. Otherwise
// the child would miss the next frame, or lose a recording or photo. Also waits for the end of the child's
// recording, which can be longer than the book's narration.
void advanceWhenIdle() {
  if (isRecording || isOwnVoicePlaying() || ImageHandler::isBusy() ||
      (registration && registration->asksForRating()))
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
  for (auto& name : frameEffects) stopEffect(name);
  frameEffects.clear();
  stopWordEffect();
}

bool isGameOpen() {
  return iBookEffects::isCalledGameOpen() || iBookEffects::isGame(wordEffect) ||
         std::ranges::any_of(frameEffects, iBookEffects::isGame);
}

void startPageEffects(int frame) {
  stopEffects();
  auto& segments = book.segments(frame);
  if (segments.empty()) return;
  for (auto& effect : segments[0].sound.effects) {
    if (effect["effectType"] == "page") {
      autoAdvance.cancel();
      if (effect.has("autoNextTimer")) autoAdvance = after(effect.time("autoNextTimer"), advanceWhenIdle);
      startEffect(effect, frameEffects.emplace_back());
    }
    if (coversPage(effect["effectName"])) refreshControls();
  }
  raiseControls();
}

// Called for each word when it is read. `isFirst`: it is the first word of a segment. If an earlier word's
// effect is still running, it is stopped when a new segment begins, or when this word has an effect of its
// own.
void startWordEffect(const WordRecord& word, bool isFirst) {
  const bool hasEffect = word.effect["effectType"] == "word";
  if (isFirst || hasEffect) stopWordEffect();
  if (!hasEffect) return;
  startEffect(word.effect, wordEffect);
  if (word.effect.has("stopTimer")) wordEffectTimer = after(word.effect.time("stopTimer"), stopWordEffect);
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
