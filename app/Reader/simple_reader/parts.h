// What the parts of the reading screen share.
#pragma once

#include "app/Reader/convertXml.h"
#include "app/run.h"

namespace app::Reader::simple_reader {

// When a page opens its first frame by itself. In books that do, a double tap closes none.
enum class Opens { never, onFirstPage, always };

// What a type of books does differently. "Text" has no narration, and is only leafed through.
struct BookKind {
  std::string_view type = "Text";
  Opens opens = Opens::never;
  bool turnsItself = false;  // the child needs neither arrows nor the drawer
  bool hasPhotos = false;    // places for the child's own
};

// The open book. Page 0 is the cover; frames count from 1, and frame 0 is none.
struct OpenBook {
  BookKind kind{};
  FramesByPage<FrameRectangle> frames{};
  std::optional<FramesByPage<std::vector<Segment>>> narration{};
  std::string pictureEnding = ".jpg", voiceEnding = ".wav";
  int page = 0, frame = 0;  // the frame stays while pages are turned
  bool isFrameOpen = false;

  int lastPage() const { return int(frames.size()) - 1; }
  int frameCount(int page) const { return page > 0 && page <= lastPage() ? int(frames[page].size()) : 0; }
  // Of a frame of the current page; none when nothing is told there.
  const std::vector<Segment>& segments(int frame) const;
};
inline OpenBook book;

// All that stands on the screen until the book is closed.
inline Run screen;

// ---- Pages and frames (pages.cpp) ----
void buildPages();
void turnsPages(const Object& place);  // for whoever swipes there, or taps at an edge of the screen
void showPage(int page);
void openFrame();
void closeFrame();
// Where the page's top left corner is while a frame is open, on the screen: effects count on it. `fitScale`
// is the scale at which the page is seen whole.
std::pair<double, double> pageCorner(const FrameRectangle& frame, double scale, double fitScale);
bool nextStep();  // false: this was the last page
void previousStep();
void advanceFrame(std::optional<int> ordinal = {});  // without one, to the next frame
struct Ordinal {
  int number = 0, total = 0;  // of the current frame among all of the book
};
Ordinal frameOrdinal();
void takeInput(bool now, Ms rest = 100ms);  // swipes and arrow keys; false: again after a rest
bool takesInput();
void raiseCurtains();
void forgetPages();

// ---- The controls (controls.cpp) ----
void buildHomeButton();
void buildControls();
void refreshControls(bool keepCurtains = false);
void raiseControls();  // above what has come since: the frame's effects, and the word that is marked
void showOrdinal();
void offerDrawer();
void closeDrawer();

// ---- The narrator (narration.cpp) ----
inline Timer pendingStart;  // what a frame begins with, a moment after it has opened
void buildNarration();
void loadPageNarration();  // of the current page
bool isNarrated(int frame);
void playFrameNarration(int frame);
void stopNarration();
void releaseNarration();
enum class VoiceSource { book, child };
inline VoiceSource voiceSource = VoiceSource::book;
inline bool isMuted = false, isAudioEnabled = true;

// ---- The child's own voice (own_voice.cpp) ----
inline bool isRecordingMode = false, isRecording = false;
void buildOwnVoice(const Group& drawer);
void showVoiceButtons(bool show);
void stopOwnVoice();  // recording and replaying
void hideRecordingHelp();
Path recordingOf(int frame);  // of the current page

// ---- What moves and sounds in a frame (frame_effects.cpp) ----
void startPageEffects(int frame);
void startWordEffect(const WordRecord& word, bool isFirst);
void stopEffects();
bool isGameOpen();  // something that the child has begun, and that a new start would spoil
void playBackgroundLoop(int frame);
void resumeBackgroundLoop();
void muteBackgroundLoop();
void releaseBackgroundLoop();
inline Timer autoAdvance;

// ---- Leaving (closing.cpp) ----
void goHome();  // the button
void leaveByKey();
void keepPhotos();  // of a book with places for them
inline Timer leaving;

}  // namespace app::Reader::simple_reader
