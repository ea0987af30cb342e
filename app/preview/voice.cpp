// The child's own narration: one recording for each frame, made while the child holds the button.
#include "app/creator/files.h"
#include "app/preview/preview.h"
#include "app/toast.h"

namespace app::preview {
namespace {

constexpr Ms minDuration = 400ms, maxDuration = 30s;  // a press below `minDuration` is a tap
constexpr int channel = 3;                            // the creator's music and effects use 1 and 2

Object recordButton, recordingIndicator, playButton, stopButton, recordHelp;
bool recordHelpPending = false;
bool isRecording = false;
Recording recording;  // stops by itself if the disk is full
Ms recordingBegan{0};
Timer recordingTimer, helpTimer;
Voice playback;

Path frameRecording() { return creator::voiceFile(currentPage - 1, currentFrameKind()->slot); }

// `recordButton` and `recordingIndicator` have the same position, so at most one of them is visible. The same
// is true for `playButton` and `stopButton`.
void updateButtons() {
  const bool isInFrame = isZoomed && currentPage > 0;
  recordButton.visible(isInFrame && !isRecording);
  recordingIndicator.visible(isInFrame && isRecording);
  stopButton.visible(isInFrame && playback.playing());
  if (!isRecording) playButton.visible(isInFrame && !playback.playing() && fileExists(frameRecording()));
}

void showHelp() {
  recordHelp.show();
  helpTimer.cancel();
  helpTimer = after(4000ms, [] { recordHelp.hide(); });
}

void stopFrameRecording() {
  if (!std::exchange(isRecording, false)) return;
  recordingTimer.cancel();
  if (recording.running() && now() - recordingBegan < minDuration) {  // keeps the previous recording
    recording.drop();
    showHelp();
  } else if (recording.stop()) {
    toast->showInstead("Recording stopped. Audio file saved. ", 1000ms);
  } else {
    toast->showInstead("Your voice could not be saved. " + recordingErrorText(recording), 3000ms);
  }
  updateButtons();
}

void startFrameRecording() {
  playback.stop();
  // If the book was changed on another computer, its pages may have other numbers now. Recordings are stored
  // by page number, so a new recording could belong to the wrong page.
  if (creator::warnIfOutdated()) return;
  recording = record(frameRecording());
  isRecording = recording.running();
  if (!isRecording) return toast->showInstead(recordingErrorText(recording), 3000ms);
  recordingBegan = now();
  recordingTimer = after(maxDuration, stopFrameRecording);
  toast->showInstead("Recording started..", 1000ms);
  updateButtons();
}

void startPlayback() {
  if (isRecording) return toast->showInstead("Please Stop The Recording And Play", 1000ms);
  if (Sound voice = loadSound(frameRecording()))
    playback = play(voice, {.channel = channel, .then = [](bool) { updateButtons(); }});
  else
    toast->showInstead("No recorded audio file found. Please press and hold record button for recording.",
                       2000ms);
  updateButtons();
}

// Without the empty tap handler, a double tap on the button would also reach the frame below it.
Object button(const char* file, double x) {
  return picture("creator/assets/"s + file).at(x, 442).into(layers.controls).onTap([] {});
}

}  // namespace

void buildVoiceButtons() {
  recordHelpPending = true;
  if (deviceName == "Amazon" || deviceName == "Win32") return;
  recordButton = button("rec_btn.png", 46).onTouch([](const Touch& touch) {
    if (touch.began()) {
      touch.capture();
      startFrameRecording();
    } else if (touch.ended()) {
      stopFrameRecording();
    }
  });
  recordingIndicator = button("recording.png", 46);
  playButton = button("play_btn.png", 984).onRelease(startPlayback);
  stopButton = button("stop_btn.png", 984).onRelease([] { playback.stop(); });
  recordHelp = picture("creator/assets/record_help.png").anchor(bottomLeft).at(0, canvasHeight);
  recordHelp.into(layers.controls);
}

void resetRecordingControls() {
  stopFrameRecording();
  playback.stop();
  updateButtons();
  recordHelp.hide();
  if (isZoomed && currentPage > 0 && std::exchange(recordHelpPending, false)) showHelp();
}

}  // namespace app::preview
