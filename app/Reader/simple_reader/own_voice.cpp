// The child's own recordings: one for each frame, which can be played instead of the book's narration.
#include <array>

#include "app/Log.h"
#include "app/Reader/simple_reader/parts.h"
#include "app/toast.h"

namespace app::Reader::simple_reader {
namespace {

const std::string assets = "Reader/assets/";

// Two buttons in the same place, of which at most one is visible.
struct ButtonPair {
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
ButtonPair voiceButtons, modeButtons, recordButtons, playButtons;

Object recordingHelp;
Timer helpTimer;
bool wasHelpShown = false;

void showHelp() {
  recordingHelp.show().toFront();
  helpTimer.cancel();
  helpTimer = after(4000ms, hideRecordingHelp);
}

bool isReading() { return book.isFrameOpen && book.frame > 0 && book.page > 0 && book.narration; }

// Restarts the narration and the effects of the open frame.
void restartFrame() {
  if (!isReading()) return;
  stopNarration();  // also cancels a start that is still pending
  loadPageNarration();
  isAudioEnabled = !isMuted;
  if (!isMuted) playFrameNarration(book.frame);
  if (!isGameOpen()) startPageEffects(book.frame);
}

// ---- Choosing the voice ----

void chooseVoice(VoiceSource source) {
  isAudioEnabled = false;
  stopNarration();
  stopOwnVoice();
  voiceSource = source;
  voiceButtons.show(source == VoiceSource::book);
  if (source == VoiceSource::child) ++counters[0];
  toast->showInstead(source == VoiceSource::child ? "Now playing audio recorded by you."
                                                  : "Now playing original audio of the book.",
                     3000ms);
  restartFrame();
  if (isReading() && isMuted) toast->showInstead("Please exit recording mode to play the audio.", 3000ms);
  isAudioEnabled = !isMuted;
  closeDrawer();
}

// ---- Recording mode ----

void setMute(bool mute) {
  isRecordingMode = isMuted = mute;
  isAudioEnabled = !mute;
  modeButtons.show(!mute);
  showVoiceButtons(mute);
  if (!mute) return;
  stopNarration();
  muteBackgroundLoop();
}

void beginRecordingMode() {
  // Explains the record button: the first time with a picture next to it, later with a toast.
  if (!std::exchange(wasHelpShown, true))
    showHelp();
  else
    toast->showInstead("Recording mode is now turned on. Press and hold record button to start recording",
                       4000ms);
  setMute(true);
  ++counters[1];
  closeDrawer();
}

void endRecordingMode() {
  stopOwnVoice();  // another finger may still hold the record button
  toast->showInstead("Recording mode is now turned off.", 2000ms);
  setMute(false);
  restartFrame();
  resumeBackgroundLoop();
  closeDrawer();
}

// ---- Recording, while a finger holds the button ----

constexpr Ms minLength = 400ms;  // a shorter touch is a tap
Recording recording;             // stops by itself if the disk is full
Ms recordingBegan{0};

void beginRecording() {
  stopOwnVoice();
  recording = record(recordingOf(book.frame));
  isRecording = recording.running();
  if (!isRecording) return toast->showInstead(recordingErrorText(recording), 3000ms);
  recordingBegan = now();
  recordButtons.show(false);
  toast->showInstead("Recording started.", 800ms);
  ++counters[2];
}

void endRecording() {
  if (!std::exchange(isRecording, false)) return;
  recordButtons.show(true);
  if (recording.running() && now() - recordingBegan < minLength) {  // keep the older recording
    recording.drop();
    return showHelp();
  }
  if (recording.stop())
    toast->showInstead("Recording Stopped.", 800ms);
  else
    toast->showInstead(recordingErrorText(recording), 3000ms);
}

void touchRecord(const Touch& touch) {
  if (touch.began()) {
    touch.capture();
    beginRecording();
  } else if (touch.ended()) {
    endRecording();
  }
}

// ---- Playback ----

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

ButtonPair pair(std::array<const char*, 2> pictures, std::array<const char*, 2> names, double x, double y) {
  ButtonPair buttons{screen.add(picture(assets + pictures[0])).name(names[0]).at(x, y),
                     screen.add(picture(assets + pictures[1])).name(names[1]).at(x, y)};
  buttons.show(true);
  return buttons;
}

}  // namespace

void buildOwnVoice(const Group& drawer) {
  // After a touch, the other button of the pair appears in the same place. An accidental second tap on it
  // would undo the first.
  voiceButtons = pair({"my_audio.png", "book_audio.png"}, {"myVoice", "bookVoice"}, 302, 48);
  ignoreAccidentalTaps(voiceButtons.first.into(drawer)).onRelease([] { chooseVoice(VoiceSource::child); });
  ignoreAccidentalTaps(voiceButtons.second.into(drawer)).onRelease([] { chooseVoice(VoiceSource::book); });
  modeButtons =
      pair({"record_mode_btn.png", "normal_mode_btn.png"}, {"recordingMode", "normalMode"}, 442, 48);
  ignoreAccidentalTaps(modeButtons.first.into(drawer)).onRelease(beginRecordingMode);
  ignoreAccidentalTaps(modeButtons.second.into(drawer)).onRelease(endRecordingMode);

  constexpr double size = 0.75;
  recordButtons =
      pair({"rec_btn.png", "recording.png"}, {"startRecording", "stopRecording"}, 50, canvasHeight - 50);
  recordButtons.first.scale(size).onTouch(touchRecord);
  recordButtons.second.scale(size);
  playButtons =
      pair({"play_btn.png", "stop_btn.png"}, {"playSound", "stopSound"}, canvasWidth - 50, canvasHeight - 50);
  playButtons.first.scale(size).onRelease([] { startStopSound(true); });
  playButtons.second.scale(size).onRelease([] { startStopSound(false); });
  recordingHelp = screen.add(picture(assets + "record_help.png")).name("recordingHelp").at(236, 520).hide();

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
  helpTimer.cancel();
  recordingHelp.hide();
}

Path recordingOf(int frame) {
  return bookFile("recordings/p" + std::to_string(book.page) + "_f" + std::to_string(frame) +
                  book.voiceExtension);
}

}  // namespace app::Reader::simple_reader
