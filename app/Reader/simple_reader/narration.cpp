// Narration: plays the segments of a frame one after the other, and marks the word that is read.
#include "app/Reader/simple_reader/parts.h"
#include "app/toast.h"

namespace app::Reader::simple_reader {
namespace {

Object marker;

// The sound of a segment, and the delay before it. `segmentSounds` contains a list for each frame of the
// page.
struct SegmentSound {
  Sound sound;
  Ms delay{0};
};
std::vector<std::vector<SegmentSound>> segmentSounds;

Voice narrator;
std::size_t narratedSegment = 0;
Timer segmentDelay, highlight;

void hideMarker() {
  highlight.cancel();
  marker.hide();
}

// Marks this word and then the following ones. The first word is marked as soon as the sound starts, even if
// the book gives this word a later start time.
void highlightWord(int frame, std::size_t segment, std::size_t number) {
  auto& words = book.segments(frame)[segment].words;
  marker.hide();
  if (number < words.size()) {
    const WordRecord& word = words[number];
    auto time = [](std::optional<double> from, std::optional<double> to) {
      return Ms(from && to ? *to - *from : 0);
    };
    const Ms spoken = time(word.start_at, word.end_at);  // 0 for a separate punctuation mark
    if (word.x && word.y && spoken > 0ms) marker.at(*word.x, *word.y).show().toFront();
    startWordEffect(word, number == 0);
    const Ms gap = number + 1 < words.size() ? time(word.end_at, words[number + 1].start_at) : 0ms;
    highlight = after(spoken, [=] {
      marker.hide();
      auto next = [=] { highlightWord(frame, segment, number + 1); };
      if (gap > 0ms)
        highlight = after(gap, next);
      else
        next();  // a timer would add a delay with each word
    });
  }
  raiseControls();
}

void startSegment(int frame, std::size_t segment) {
  const SegmentSound segmentSound = segmentSounds[frame - 1][segment];
  if (!segmentSound.sound || !isAudioEnabled) return;
  segmentDelay = after(segmentSound.delay, [=] {
    narratedSegment = segment;
    narrator = play(segmentSound.sound, {.then = [=](bool hasFinished) mutable {
                      if (!hasFinished) return Sound(segmentSound.sound).rewind();
                      if (segment + 1 == segmentSounds[frame - 1].size()) return;
                      hideMarker();
                      startSegment(frame, segment + 1);
                    }});
    if (segment < book.segments(frame).size()) highlightWord(frame, segment, 0);
  });
}

}  // namespace

void buildNarration() {
  const Path bookMarker = effectFile("howerr_3letter.png");
  marker = screen.add(picture(fileExists(bookMarker) ? bookMarker : Path("Reader/assets/howerr_3letter.png")))
               .hide();
}

void loadPageNarration() {
  segmentSounds.clear();
  for (int frame = 1; frame <= book.frameCount(book.page); ++frame) {
    auto& list = segmentSounds.emplace_back();
    for (auto& segment : book.segments(frame)) {
      auto& sound = segment.sound;
      if (sound.sndname.empty()) {
        list.clear();
        break;
      }
      list.push_back(
          {openStream(voiceSource == VoiceSource::book ? bookFile(sound.sndname) : recordingOf(frame)),
           sound.snddelay});
    }
    // A frame without narration can still have a recording of the child.
    const Path recording = recordingOf(frame);
    if (voiceSource == VoiceSource::child && list.empty() && fileExists(recording))
      list.push_back({openStream(recording)});
  }
}

bool isNarrated(int frame) {
  return frame >= 1 && frame <= int(segmentSounds.size()) && !segmentSounds[frame - 1].empty();
}

void playFrameNarration(int frame) {
  hideMarker();
  if (!isAudioEnabled || !isNarrated(frame)) return;
  if (segmentSounds[frame - 1][0].sound)
    startSegment(frame, 0);
  else if (voiceSource == VoiceSource::child)
    toast->show("No audio found. You can record your own voice by turning on recording mode ", 5000ms);
}

void stopNarration() {
  hideMarker();
  segmentDelay.cancel();
  pendingStart.cancel();
  narrator.stop();
}

bool isOwnVoicePlaying() {
  return replay.playing() ||
         (voiceSource == VoiceSource::child && narratedSegment == 0 && narrator.playing());
}

void releaseNarration() {
  stopNarration();
  segmentSounds.clear();
}

}  // namespace app::Reader::simple_reader
