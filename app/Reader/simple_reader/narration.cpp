// The narrator: reads a frame segment by segment, while a marker goes from word to word.
#include "app/Reader/simple_reader/parts.h"
#include "app/toast.h"

namespace app::Reader::simple_reader {
namespace {

Object marker;

// A segment's sound, and how long it waits. By frame; a frame has none when one of its segments names no
// sound.
struct Reading {
  Sound sound;
  Ms delay{0};
};
std::vector<std::vector<Reading>> readings;

Voice narrator;
Timer segmentDelay, highlight;

void hideMarker() {
  highlight.cancel();
  marker.hide();
}

// The times count from the first word, which is marked when the sound begins.
void highlightWord(int frame, std::size_t segment, std::size_t number) {
  auto& words = book.segments(frame)[segment].words;
  marker.hide();
  if (number < words.size()) {
    const WordRecord& word = words[number];
    auto time = [](std::optional<double> from, std::optional<double> to) {
      return Ms(from && to ? *to - *from : 0);
    };
    const Ms spoken = time(word.start_at, word.end_at);  // of a sign that stands alone: nothing
    if (word.x && word.y && spoken > 0ms) marker.at(*word.x, *word.y).show().toFront();
    startWordEffect(word, number == 0);
    const Ms gap = number + 1 < words.size() ? time(word.end_at, words[number + 1].start_at) : 0ms;
    highlight = after(spoken, [=] {
      marker.hide();
      auto next = [=] { highlightWord(frame, segment, number + 1); };
      if (gap > 0ms)
        highlight = after(gap, next);
      else
        next();  // a timer would lose a moment with each word
    });
  }
  raiseControls();
}

void startSegment(int frame, std::size_t segment) {
  const Reading reading = readings[frame - 1][segment];
  if (!reading.sound || !isAudioEnabled) return;
  segmentDelay = after(reading.delay, [=] {
    narrator = play(reading.sound, {.then = [=](bool toItsEnd) mutable {
                      if (!toItsEnd) return Sound(reading.sound).rewind();
                      if (segment + 1 == readings[frame - 1].size()) return;
                      hideMarker();
                      startSegment(frame, segment + 1);
                    }});
    if (segment < book.segments(frame).size()) highlightWord(frame, segment, 0);
  });
}

}  // namespace

void buildNarration() {
  const Path own = effectFile("howerr_3letter.png");
  marker = screen.add(picture(fileExists(own) ? own : Path("Reader/assets/howerr_3letter.png"))).hide();
}

void loadPageNarration() {
  readings.clear();
  for (int frame = 1; frame <= book.frameCount(book.page); ++frame) {
    auto& list = readings.emplace_back();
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
    // Where the book says nothing, the child may have told what it sees.
    const Path own = recordingOf(frame);
    if (voiceSource == VoiceSource::child && list.empty() && fileExists(own))
      list.push_back({openStream(own)});
  }
}

bool isNarrated(int frame) {
  return frame >= 1 && frame <= int(readings.size()) && !readings[frame - 1].empty();
}

void playFrameNarration(int frame) {
  hideMarker();
  if (!isAudioEnabled || !isNarrated(frame)) return;
  if (readings[frame - 1][0].sound)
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

void releaseNarration() {
  stopNarration();
  readings.clear();
}

}  // namespace app::Reader::simple_reader
