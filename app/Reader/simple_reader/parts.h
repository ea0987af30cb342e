// Declarations shared by the files of the reading screen.
#pragma once

#include "app/Reader/convertXml.h"
#include "app/run.h"

namespace app::Reader::simple_reader {

// When a page opens its first frame automatically. In books that do this, a double tap doesn't close frames.
enum class AutoOpen { never, onFirstPage, always };

// The options of a type of books. Books without narration have the default type "Text".
struct BookKind {
  std::string_view type = "Text";
  AutoOpen autoOpen = AutoOpen::never;
  bool isAutoPlay = false;  // pages turn automatically: no arrows after the cover, no drawer button
  bool hasPhotos = false;   // slots for the child's photos
};

// The open book. Page 0 is the cover. Frames are 1-based here, and 0 means no frame.
struct OpenBook {
  BookKind kind{};
  FramesByPage<FrameRectangle> frames{};
  std::optional<FramesByPage<std::vector<Segment>>> narration{};
  std::string pictureExtension = ".jpg", voiceExtension = ".wav";
  int page = 0, frame = 0;  // while no frame is open, `frame` may be out of date
  bool isFrameOpen = false;

  int lastPage() const { return int(frames.size()) - 1; }
  int frameCount(int page) const { return page > 0 && page <= lastPage() ? int(frames[page].size()) : 0; }
  const FrameRectangle& frameRectangle(int page, int frame) const { return frames[page][frame - 1]; }
  // Returns the segments of a frame of the current page; empty if it has no narration.
  const std::vector<Segment>& segments(int frame) const;
};
inline OpenBook book;

// The objects and listeners that exist until the book is closed.
inline Run screen;

// ---- Pages and frames (pages.cpp) ----
void buildPages();
void enablePageTurning(const Object& object);  // by swipes that start on it, or taps near a screen edge
void showPage(int page);
void openFrame();
void closeFrame();
// Returns the screen position of the page's top left corner while a frame is open. The positions of page
// effects depend on it. `fitScale` is the scale at which the whole page is visible.
std::pair<double, double> pageCorner(const FrameRectangle& frame, double scale, double fitScale);
bool nextStep();  // returns false if no frame or page follows
void previousStep();
void advanceFrame();             // opens the next frame, also on the next page
void advanceFrame(int ordinal);  // opens the frame with this number among all frames of the book
struct Ordinal {
  int number = 0, total = 0;  // the current frame has this number among the book's `total` frames
};
Ordinal frameOrdinal();
void pauseInput(Ms time = 100ms);  // ignores keys, and gestures that turn pages
bool isInputPaused();
// The curtains are four pictures that hide everything around the open frame. This function puts them above
// the page and its effects.
void bringCurtainsToFront();
void releasePages();

// ---- The controls (controls.cpp) ----
void buildHomeButton();
void buildControls();
void refreshControls();  // shows the controls that fit the page or the open frame
void raiseControls();    // above newer objects: the frame's effects and the word marker
void showOrdinal();
void showDrawerButton();
void closeDrawer();

// ---- Narration (narration.cpp) ----
inline Timer pendingStart;  // starts narration and effects right after a frame has opened
void buildNarration();
void loadPageNarration();  // of the current page
bool isNarrated(int frame);
void playFrameNarration(int frame);
void stopNarration();
// Returns whether the child's recording is playing. As the narration of a frame with several segments, it is
// played again for each of them. Only the first time counts.
bool isOwnVoicePlaying();
void releaseNarration();
enum class VoiceSource { book, child };
inline VoiceSource voiceSource = VoiceSource::book;
inline bool isMuted = false, isAudioEnabled = true;

// ---- The child's own recordings (own_voice.cpp) ----
inline bool isRecordingMode = false, isRecording = false;
inline Voice replay;  // of the recording, started with the play button
void buildOwnVoice(const Group& drawer);
void showVoiceButtons(bool show);
void stopOwnVoice();  // stops recording and playback
void hideRecordingHelp();
Path recordingOf(int frame);  // of the current page

// ---- Effects and background sound of a frame (frame_effects.cpp) ----
void startPageEffects(int frame);
void startWordEffect(const WordRecord& word, bool isFirst);  // `isFirst`: the first word of its segment
void stopEffects();
bool isGameOpen();  // effects must not be restarted then, since the child may be playing
void playBackgroundLoop(int frame);
void resumeBackgroundLoop();
void muteBackgroundLoop();
void releaseBackgroundLoop();
inline Timer autoAdvance;

// ---- Closing the book (closing.cpp) ----
void goHome();  // called when the child touches the home button
void leaveByKey();
void savePhotos();  // saves the photo list, and deletes photos that no slot uses
inline Timer leaveTimer;

}  // namespace app::Reader::simple_reader
