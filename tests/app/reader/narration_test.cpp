// The sounds and effects of an open frame: narration word by word, the child's own recordings, background
// sound, and the effects of the frame and its words.
#include "engine/sound/microphone.h"
#include "tests/app/reader/book.h"

using namespace engine;

namespace {

const std::string marker = "Reader/assets/howerr_3letter.png";

// Returns a book with two frames side by side and this narration.
Package book(const std::string& first, const std::string& second = "") {
  return {{"coordinates.xml",
           R"(<b><p><f x="10" y="10" w="497" h="497"/><f x="517" y="10" w="497" h="497"/></p></b>)"},
          {"output.xml", "<b><p><f>" + first + "</f><f>" + second + "</f></p></b>"},
          {"one.wav", wav(1000)},
          {"two.wav", wav(800)}};
}

std::string word(int x, int start, int end, const std::string& effect = "") {
  return "<w x='" + std::to_string(x) + "' y='50' start='" + std::to_string(start) + "' end='" +
         std::to_string(end) + "'>" + effect + "</w>";
}

// Returns the x coordinate of the marked word, or 0.
int marked(App& app) {
  ObjectSnapshot object = app.find(marker);
  return object.onScreen ? int(object.x) : 0;
}

}  // namespace

TEST(Narration, MarksEachWordWhileItIsRead) {
  Reading app(book("<s>" + word(100, 300, 700) + word(200, 800, 1200) + word(250, 1200, 1200) +
                   "<sound sndname='one.wav' snddelay='500'/></s>" + "<s>" + word(300, 0, 400) +
                   "<sound sndname='two.wav' snddelay='100'/></s>"));
  app.openFrame(250, 100);
  struct {
    int at, word;
    Texts sounds;
  } moments[] = {{490, 0, {}},
                 {510, 100, {"one.wav"}},
                 {890, 100, {"one.wav"}},
                 {910, 0, {"one.wav"}},
                 {1010, 200, {"one.wav"}},
                 {1390, 200, {"one.wav"}},
                 {1410, 0, {"one.wav"}},
                 {1590, 0, {}},
                 {1610, 300, {"two.wav"}},
                 {2010, 0, {"two.wav"}},
                 {2500, 0, {}}};
  int now = 0;
  for (auto& [at, word, sounds] : moments) {
    app.advance(Ms(at - std::exchange(now, at)));
    EXPECT_EQ(marked(app), word) << at;
    EXPECT_EQ(app.sounds(), sounds) << at;
  }

  // The child closes the frame, opens it again, and closes it while "two.wav" plays. When the frame opens the
  // next time, the narration starts from the beginning.
  app.doubleTap(250, 100);
  app.doubleTap(250, 100);
  app.advance(1700ms);
  EXPECT_EQ(app.sounds(), Texts{"two.wav"});
  app.doubleTap(250, 100);
  EXPECT_EQ(app.sounds(), Texts{});
  EXPECT_EQ(marked(app), 0);
  app.doubleTap(250, 100);
  app.advance(600ms);
  EXPECT_EQ(app.sounds(), Texts{"one.wav"});

  app.touch("drawBtn");
  app.advance(600ms);
  EXPECT_EQ(marked(app), 200);
  EXPECT_LT(app.find(marker).order, app.find("myVoice").order);
}

TEST(Narration, IsSilentIfASoundIsMissing) {
  for (auto narration :
       {"<s><w x='100' y='50' start='0' end='900'/><sound/></s>",                     // no sound is named
        "<s><w x='100' y='50' start='0' end='900'/><sound sndname='none.wav'/></s>",  // no such file
        "<s><w x='100' y='50' start='0' end='900'/><sound sndname='../../x.wav'/></s>", "", "<s/>"}) {
    Reading app(book(narration));
    app.openFrame(250, 100);
    app.advance(300ms);
    EXPECT_EQ(marked(app), 0) << narration;
    EXPECT_EQ(app.shownToasts(), Texts{}) << narration;
  }
  // Words without times or positions don't delay the others.
  Reading app(book("<s><w/><w start='9' end='1'/>" + word(300, 1, 500) + "<sound sndname='one.wav'/></s>"));
  app.openFrame(250, 100);
  app.advance(200ms);
  EXPECT_EQ(marked(app), 300);
}

TEST(Narration, PlaysTheChildsRecordingsAfterARestart) {
  const Package files = book("<s><sound sndname='one.wav' snddelay='300' bgsndname='two.wav'/></s>");
  Reading app(files);
  app.openFrame(250, 100);
  app.advance(400ms);
  EXPECT_EQ(app.sounds(), (Texts{"two.wav", "one.wav"}));
  auto touchInDrawer = [&](const char* name) {
    app.touch("drawBtn");
    app.advance(600ms);
    app.touch(name);
    app.advance(600ms);
  };
  touchInDrawer("myVoice");
  EXPECT_TRUE(app.shows("No audio found. You can record your own voice by turning on recording mode "));

  touchInDrawer("recordingMode");
  EXPECT_EQ(app.sounds(), Texts{});
  const std::string file = "caches/Tales/recordings/p1_f1.wav";
  auto holdRecordButton = [&](Ms time) {
    app.finger(1, Phase::began, 50, 634);
    app.advance(time);
    app.finger(1, Phase::moved, 500, 300);  // the finger slides off the button
    app.finger(1, Phase::ended, 500, 300);
  };
  holdRecordButton(2s);
  const auto first = app.read(file);
  EXPECT_GT(first.size(), 100'000u);
  holdRecordButton(100ms);  // a tap doesn't replace the recording, but shows the help
  EXPECT_EQ(app.read(file), first);
  EXPECT_TRUE(app.shows("Reader/assets/record_help.png"));
  app.touch("playSound");
  EXPECT_EQ(app.sounds(), Texts{"p1_f1.wav"});
  app.advance(2500ms);
  EXPECT_TRUE(app.shows("playSound"));

  // The book is closed during a new recording. The part that has been recorded replaces the first recording.
  app.finger(1, Phase::began, 50, 634);
  app.advance(1s);
  app.run([] { goTo("topic_contents_layout"); });
  EXPECT_LT(app.read(file).size(), first.size());
  EXPECT_GT(app.read(file).size(), 50'000u);

  app.start();
  app.openFrame(250, 100);
  app.advance(400ms);
  EXPECT_EQ(app.sounds(), (Texts{"two.wav", "one.wav"}));
  touchInDrawer("myVoice");
  EXPECT_EQ(app.sounds(), (Texts{"two.wav", "p1_f1.wav"}));
}

TEST(Narration, PlaysRecordingsInFramesWithoutNarration) {
  Reading app(book("<s><sound/></s>"));
  for (auto frame : {"1", "2"}) app.write("caches/Tales/recordings/p1_f"s + frame + ".wav", wav(1000));
  app.openFrame(250, 100);
  EXPECT_EQ(app.sounds(), Texts{});
  app.touch("drawBtn");
  app.advance(600ms);
  app.touch("myVoice");
  app.advance(100ms);
  EXPECT_EQ(app.sounds(), Texts{"p1_f1.wav"});
  app.touch("next");  // a frame without any narration data
  app.advance(100ms);
  EXPECT_EQ(app.sounds(), Texts{"p1_f2.wav"});
}

TEST(Narration, StopsRecordingWhenTheModeEnds) {
  Reading app(book("<s><sound sndname='one.wav'/></s>"));
  app.openFrame(250, 100);
  for (auto tool : {"recordingMode", "normalMode"}) {
    app.touch("drawBtn");
    app.advance(600ms);
    if (tool == "normalMode"s) app.finger(7, Phase::began, 50, 634);
    app.advance(1s);
    app.touch(tool);
    app.advance(600ms);
  }
  const std::string file = "caches/Tales/recordings/p1_f1.wav";
  const auto recorded = app.read(file);
  EXPECT_GT(recorded.size(), 50'000u);
  app.advance(1s);
  app.finger(7, Phase::ended, 50, 634);
  EXPECT_EQ(app.read(file), recorded);
  EXPECT_FALSE(app.shows("startRecording"));
}

TEST(Narration, HidesTheRecordButtonInAGameWithoutNarration) {
  Package files = book("<s><sound sndname='one.wav'/></s>",
                       "<s><sound><e effectName='Paint' effectType='page' pngName='a.png'/></sound></s>");
  files["effects/a.png"] = dot();
  Reading app(files);
  app.openFrame(250, 100);
  app.touch("drawBtn");
  app.advance(600ms);
  app.touch("recordingMode");
  for (auto [arrow, offers] : {std::pair("next", false), {"prev", true}}) {
    app.advance(1s);
    app.touch(arrow);
    app.advance(1s);
    EXPECT_EQ(app.shows("startRecording"), offers);
  }
}

TEST(Narration, PlaysOnceIfRecordingModeEndsWhileAFrameOpens) {
  const std::string narration = "<s><sound sndname='one.wav'/></s>";
  Reading app(book(narration, narration));
  app.openFrame(250, 100);
  for (auto button : {"recordingMode", "normalMode"}) {
    app.touch("drawBtn");
    app.advance(600ms);
    if (button == "normalMode"s) app.touch("next");
    app.touch(button);
    app.advance(600ms);
  }
  EXPECT_EQ(app.sounds(), Texts{"one.wav"});
}

TEST(Narration, ExplainsWhyNothingIsRecorded) {
  Reading app(book("<s><sound sndname='one.wav'/></s>"));
  app.openFrame(250, 100);
  app.advance(400ms);
  app.touch("drawBtn");
  app.advance(600ms);
  // The child taps twice on "recordingMode". After the first tap, the button "normalMode" appears in its
  // place. This button ignores the second tap.
  for (int taps = 0; taps < 2; ++taps) app.touch(442, 48), app.advance(50ms);
  // Waits until the app has unpacked its bundled pictures. Then `failDiskOperation` only counts the disk
  // operations of the recording.
  app.settle(5s);
  EXPECT_FALSE(app.shows("recordingHelp"));

  app.failDiskOperation(5);  // the disk gets full during the recording
  app.finger(1, Phase::began, 50, 634);
  app.advance(2s);
  app.finger(1, Phase::ended, 50, 634);
  EXPECT_EQ(app.shownToasts(), Texts{"Please free some space on this device and try again."});
  EXPECT_TRUE(app.shows("startRecording"));
  app.advance(5s);

  app.touch("playSound");  // before there is a recording
  EXPECT_TRUE(app.shows("recordingHelp"));
  app.turn();
  EXPECT_GT(app.find("recordingHelp").order, app.find("curtain").order);
  app.run([] { useFakeMicrophone(false); });
  app.touch("startRecording");
  EXPECT_EQ(app.shownToasts(), Texts{"There is no microphone, or it is switched off."});
}

// A microphone that can't start is silent. This is reason enough for the message.
TEST(Narration, DoesNotOpenASilentMicrophoneAgain) {
  Reading app(book("<s><sound sndname='one.wav'/></s>"));
  app.openFrame(250, 100);
  app.advance(400ms);
  app.touch("drawBtn");
  app.advance(600ms);
  app.touch("recordingMode");
  app.advance(1s);
  static int openings = 0;
  app.run([] {
    struct Silent : Microphone {
      std::optional<std::vector<short>> takeSamples() override { return std::vector<short>(); }
    };
    setMicrophoneSource([]() -> std::unique_ptr<Microphone> {
      ++openings;
      return std::make_unique<Silent>();
    });
  });
  app.finger(1, Phase::began, 50, 634);
  app.advance(2s);
  app.finger(1, Phase::ended, 50, 634);
  EXPECT_EQ(app.shownToasts(), Texts{"There is no microphone, or it is switched off."});
  EXPECT_EQ(app.run([](const Json&) -> Json { return openings; }), 1);
}

TEST(Narration, ContinuesTheBackgroundSoundInTheNextFrame) {
  auto narration = [](const char* sound) { return "<s><sound bgsndname='"s + sound + "'/></s>"; };
  Reading app(book(narration("one.wav"), narration("one.wav")));
  app.openFrame(250, 100);
  app.advance(700ms);
  app.turn();
  EXPECT_EQ(app.sounds(), Texts{"one.wav"});
  EXPECT_EQ(app.run([](const Json&) -> Json { return allPlaying().size(); }), 1);
  app.doubleTap(250, 100);
  EXPECT_EQ(app.sounds(), Texts{});

  Reading other(book(narration("one.wav"), narration("nil.mp3")));
  other.openFrame(250, 100);
  other.turn();
  EXPECT_EQ(other.sounds(), Texts{});
  other.turn(-1);
  EXPECT_EQ(other.sounds(), Texts{"one.wav"});
  other.turn(-1);  // the cover
  EXPECT_EQ(other.sounds(), Texts{});
}

TEST(FrameEffects, EndWithTheirFrameOrWord) {
  auto effect = [](const char* name, const char* type, const char* more = "") {
    return "<e effectName='"s + name + "' effectType='" + type + "' pngName='" + name +
           "' pngNum='1' xMin='100' xMax='900' yMin='100' yMax='600' x='500' y='300' " + more + "/>";
  };
  Package files =
      book("<s>" + word(100, 0, 1000, effect("leafRise", "word")) + word(200, 1000, 2000) +
           word(300, 2000, 3000, effect("gemsFall", "word", "stopTimer='700'")) +
           "<sound sndname='one.wav'>" + effect("leafFall", "page") + effect("collect", "") + "</sound></s>");
  const Texts names{"leafFall", "leafRise", "gemsFall", "collect"};
  for (auto& name : names) files["effects/" + name + "1.png"] = dot();
  Reading app(files);
  auto running = [&] {
    app.advance(450ms);
    Texts found = names;
    std::erase_if(found, [&](auto& name) { return !app.find("Tales/effects/" + name + "1.png"); });
    return found;
  };
  app.openFrame(250, 100);
  EXPECT_EQ(running(), (Texts{"leafFall", "leafRise"}));
  app.advance(1s);
  EXPECT_EQ(running(), (Texts{"leafFall", "leafRise"}));
  app.advance(200ms);
  EXPECT_EQ(running(), (Texts{"leafFall", "gemsFall"}));
  app.advance(200ms);
  EXPECT_EQ(running(), (Texts{"leafFall"}));
  app.doubleTap(250, 100);
  EXPECT_EQ(running(), Texts{});
}

TEST(FrameEffects, DoNotCoverTheArrows) {
  Reading app(
      book("<s><sound><e effectName='MultiObjectTouch' effectType='page'>"
           "<rect x='512' y='342' w='1024' h='684' snd='one.wav'/></e></sound></s>"));
  app.openFrame(250, 100);
  app.touch(500, 300);
  EXPECT_EQ(app.sounds(), Texts{"one.wav"});
  app.touch("next");
  EXPECT_EQ(app.page(), "Page:2");
}

TEST(FrameEffects, OpenTheNextFrameAutomatically) {
  const std::string next = "<s><sound><e effectType='page' autoNextTimer='2000'/></sound></s>";
  Reading app(book(next, next));
  app.openFrame(250, 100);
  EXPECT_EQ(app.shownToasts(), Texts{});
  app.advance(1700ms);
  EXPECT_EQ(app.page(), "Page:1");
  app.advance(200ms);
  EXPECT_EQ(app.page(), "Page:2");
  app.advance(3s);
  EXPECT_EQ(app.page(), "Page:2");
}

TEST(FrameEffects, StopCalledGamesInTheNextFrame) {
  for (auto [called, shown] :
       {std::pair("'Paint' pngName='a.png'", "Reader/sketch_kit/bg_paint.jpg"),
        {"'quiz' xmlName='ask.xml' quesNum='1'", "Quiz/quiz_asset/submit_button.png"}}) {
    Package files = book(
        "<s><sound><e effectName='callOtherEffect' effectType='page' touchImg='a' touchImgX='500' "
        "touchImgY='300' callEffectName=" +
        std::string(called) + "/></sound></s>");
    files["effects/a.png"] = dot();
    files["ask.xml"] = "<quiz><q/></quiz>";
    Reading app(files);
    app.openFrame(250, 100);
    app.touch(500, 300);
    EXPECT_TRUE(app.shows(shown));
    app.turn();
    EXPECT_EQ(app.page(), "Page:2");
    EXPECT_FALSE(app.shows(shown));
  }
}

TEST(FrameEffects, DoNotTurnThePageDuringARecording) {
  Reading app(
      book("<s><sound sndname='one.wav'><e effectName='none' effectType='page' autoNextTimer='4000'/>"
           "</sound></s>"));
  app.openFrame(250, 100);
  app.touch("drawBtn");
  app.advance(600ms);
  app.touch("recordingMode");
  EXPECT_EQ(app.sounds(), Texts{});
  app.advance(600ms);
  app.finger(1, Phase::began, 50, 634);
  app.advance(5s);
  for (double x : {1000, 250, 250}) {  // a second finger taps on the page during the recording
    app.finger(2, Phase::began, x, 300);
    app.finger(2, Phase::ended, x, 300);
  }
  EXPECT_EQ(app.page(), "Page:1");
  app.advance(100ms);
  app.finger(1, Phase::ended, 50, 634);
  EXPECT_GT(app.read("caches/Tales/recordings/p1_f1.wav").size(), 400'000u);
  app.advance(1s);
  EXPECT_EQ(app.page(), "Page:2");
}

TEST(FrameEffects, LetTheChildsVoiceFinishBeforeTheNextFrame) {
  // With the child's voice, each of the two segments plays the whole recording.
  Package files = book(
      "<s><sound sndname='one.wav'><e effectName='none' effectType='page' autoNextTimer='2000'/>"
      "</sound></s><s><sound sndname='two.wav'/></s>");
  files["recordings/p1_f1.wav"] = wav(5200);
  Reading app(files, {.kind = "AutoPlayBooks"});
  app.turn();
  app.touch("pageNum");
  app.advance(600ms);
  app.touch("myVoice");
  app.advance(4900ms);
  EXPECT_EQ(app.sounds(), Texts{"p1_f1.wav"});
  app.advance(1s);
  EXPECT_EQ(app.page(), "Page:2");

  app.turn(-1);
  app.touch("pageNum");
  app.advance(600ms);
  app.touch("recordingMode");
  app.touch("playSound");
  app.advance(4900ms);
  EXPECT_EQ(app.sounds(), Texts{"p1_f1.wav"});
}
