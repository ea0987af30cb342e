// The child's own voice: recorded frame by frame, and heard in place of the narrator's.
#include <array>

#include "app/Log.h"
#include "app/Reader/simple_reader/parts.h"
#include "app/toast.h"

namespace app::Reader::simple_reader {
namespace {

const std::string here = "Reader/assets/";

// Each pair stands in one place, and one of the two shows.
struct Pair {
  Object first, second;
  void show(bool isFirst) const {
    first.visible(isFirst);
    second.visible(!isFirst);
  }
  void hide() const {
    first.hide();
    second.hide();
  }
  void toFront() const {
    first.toFront();
    second.toFront();
  }
};
Pair voices, modes, recordButtons, playButtons;

Object recordingHelp;
Timer helpGoes;
bool wasHelpShown = false;

void showHelp() {
  recordingHelp.show().toFront();
  helpGoes.cancel();
  helpGoes = after(4000ms, hideRecordingHelp);
}

bool isReading() { return book.isFrameOpen && book.frame > 0 && book.page > 0 && book.narration; }

// Begins the open frame once more.
void readAgain() {
  if (!isReading()) return;
  stopNarration();  // the frame may just be about to begin by itself
  loadPageNarration();
  isAudioEnabled = !isMuted;
  if (!isMuted) playFrameNarration(book.frame);
  if (!isGameOpen()) startPageEffects(book.frame);
}

// ---- Whose voice reads ----

void chooseVoice(VoiceSource source) {
  isAudioEnabled = false;
  stopNarration();
  stopOwnVoice();
  voiceSource = source;
  voices.show(source == VoiceSource::book);
  if (source == VoiceSource::child) ++counters[0];
  toast->showInstead(source == VoiceSource::child ? "Now playing audio recorded by you."
                                                  : "Now playing original audio of the book.",
                     3000ms);
  readAgain();
  if (isReading() && isMuted) toast->showInstead("Please exit recording mode to play the audio.", 3000ms);
  isAudioEnabled = !isMuted;
  closeDrawer();
}

// ---- Recording mode ----

void setMute(bool mute) {
  isRecordingMode = isMuted = mute;
  isAudioEnabled = !mute;
  modes.show(!mute);
  showVoiceButtons(mute);
  if (!mute) return;
  stopNarration();
  muteBackgroundLoop();
}

void beginRecordingMode() {
  if (!std::exchange(wasHelpShown, true))
    showHelp();  // the same, beside the button
  else
    toast->showInstead("Recording mode is now turned on. Press and hold record button to start recording",
                       4000ms);
  setMute(true);
  ++counters[1];
  closeDrawer();
}

void endRecordingMode() {
  stopOwnVoice();  // another finger may still hold the button
  toast->showInstead("Recording mode is now turned off.", 2000ms);
  setMute(false);
  readAgain();
  resumeBackgroundLoop();
  closeDrawer();
}

// ---- Recording: as long as a finger holds the button ----

constexpr Ms shortest = 400ms;  // less is a tap
Recording recording;            // may have ended by itself, on a full disk
Ms recordingBegan{0};

void beginRecording() {
  stopOwnVoice();
  recording = record(recordingOf(book.frame));
  isRecording = recording.running();
  if (!isRecording) return toast->showInstead(whyNotRecorded(recording), 3000ms);
  recordingBegan = now();
  recordButtons.show(false);
  toast->showInstead("Recording started.", 800ms);
  ++counters[2];
}

void endRecording() {
  if (!std::exchange(isRecording, false)) return;
  recordButtons.show(true);
  if (recording.running() && now() - recordingBegan < shortest) {  // the older one stays
    recording.drop();
    return showHelp();
  }
  if (recording.stop())
    toast->showInstead("Recording Stopped.", 800ms);
  else
    toast->showInstead(whyNotRecorded(recording), 3000ms);
}

void touchRecord(const Touch& touch) {
  if (touch.began()) {
    touch.hold();
    beginRecording();
  } else if (touch.ended()) {
    endRecording();
  }
}

// ---- Hearing it ----

Voice replay;

void startStopSound(bool starts) {
  Log::show("startStopSound isRecordingInProgress "s + (isRecording ? "true" : "false"));
  if (isRecording) {
    toast->showInstead("You cannot play the audio while recording.", 1000ms);
    return;
  }
  replay.stop();
  if (starts && !fileExists(recordingOf(book.frame))) return showHelp();
  Sound sound = starts ? loadSound(recordingOf(book.frame)) : Sound();
  if (!sound) return;
  playButtons.show(false);
  replay = play(sound, {.then = [](bool) { playButtons.show(true); }});
}

// Two buttons in one place.
Pair pair(std::array<const char*, 2> pictures, std::array<const char*, 2> names, double x, double y) {
  Pair made{screen.add(picture(here + pictures[0])).name(names[0]).at(x, y),
            screen.add(picture(here + pictures[1])).name(names[1]).at(x, y)};
  made.show(true);
  return made;
}

}  // namespace

void buildOwnVoice(const Group& drawer) {
  // A second tap would undo the first.
  voices = pair({"my_audio.png", "book_audio.png"}, {"myVoice", "bookVoice"}, 302, 48);
  mustBeMeant(voices.first.into(drawer)).onRelease([] { chooseVoice(VoiceSource::child); });
  mustBeMeant(voices.second.into(drawer)).onRelease([] { chooseVoice(VoiceSource::book); });
  modes = pair({"record_mode_btn.png", "normal_mode_btn.png"}, {"recordingMode", "normalMode"}, 442, 48);
  mustBeMeant(modes.first.into(drawer)).onRelease(beginRecordingMode);
  mustBeMeant(modes.second.into(drawer)).onRelease(endRecordingMode);

  constexpr double size = 0.75;
  recordButtons =
      pair({"rec_btn.png", "recording.png"}, {"startRecording", "stopRecording"}, 50, canvasHeight - 50);
  recordButtons.first.scale(size).onTouch(touchRecord);
  recordButtons.second.scale(size);
  playButtons =
      pair({"play_btn.png", "stop_btn.png"}, {"playSound", "stopSound"}, canvasWidth - 50, canvasHeight - 50);
  playButtons.first.scale(size).onRelease([] { startStopSound(true); });
  playButtons.second.scale(size).onRelease([] { startStopSound(false); });
  recordingHelp = screen.add(picture(here + "record_help.png")).name("recordingHelp").at(236, 520).hide();

  voiceSource = VoiceSource::book;
  isRecordingMode = isMuted = false;
  isAudioEnabled = true;
}

void showVoiceButtons(bool show) {
  replay.stop();
  for (auto& buttons : {recordButtons, playButtons}) {
    buttons.show(true);
    if (show)
      buttons.toFront();
    else
      buttons.hide();
  }
  if (show)
    recordingHelp.toFront();
  else
    hideRecordingHelp();
}

void stopOwnVoice() {
  endRecording();
  replay.stop();
}

void hideRecordingHelp() {
  helpGoes.cancel();
  recordingHelp.hide();
}

Path recordingOf(int frame) {
  return bookFile("recordings/p" + std::to_string(book.page) + "_f" + std::to_string(frame) +
                  book.voiceEnding);
}

}  // namespace app::Reader::simple_reader
