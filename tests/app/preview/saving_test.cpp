// What the preview saves: the child's voice for each frame, and photos.
#include <filesystem>

#include "engine/stage/node.h"
#include "tests/app/preview/book.h"

using namespace engine;
using sample::doubleTap, sample::fox, sample::next, sample::position, sample::play, sample::press;

namespace {

constexpr auto recordButton = "creator/assets/rec_btn.png", recording = "creator/assets/recording.png",
               playButton = "creator/assets/play_btn.png", stopButton = "creator/assets/stop_btn.png",
               help = "creator/assets/record_help.png";

void hold(App& app, Ms time) {
  const ObjectSnapshot button = app.find(recordButton);
  app.finger(1, Phase::began, button.x, button.y);
  app.advance(time);
}
void release(App& app) { app.finger(1, Phase::ended, 500, 500); }

// Returns the length of a recording in seconds, or 0 if there is none.
double length(App& app, const std::string& file) {
  return app.run(
      [](std::string file) {
        return loadSound(documents / ("Project/anna/Sample/" + file)).length().count() / 1000;
      },
      file);
}

}  // namespace

TEST(OwnVoice, IsRecordedAndHeardFrameByFrame) {
  App app;
  play(app);
  EXPECT_FALSE(app.shows(recordButton));
  press(app, next);
  EXPECT_TRUE(app.shows(help) && !app.shows(playButton));
  press(app, next);
  EXPECT_FALSE(app.shows(help));
  hold(app, 2s);
  EXPECT_TRUE(app.shows(recording) && !app.shows(playButton));
  release(app);
  app.advance(300ms);
  EXPECT_EQ(app.toasts(), Texts{"Recording stopped. Audio file saved. "});
  EXPECT_NEAR(length(app, "p1_f2.wav"), 2, 0.1);

  // Two quick touches on the buttons aren't a double tap on the frame.
  app.touch(playButton);
  EXPECT_TRUE(app.shows(stopButton));
  app.touch(stopButton);
  app.touch(playButton);
  EXPECT_EQ(position(app), "1/2");
  app.advance(2100ms);
  EXPECT_TRUE(app.shows(playButton));
  app.touch(playButton);
  press(app, next);
  EXPECT_EQ(app.run([] { return allPlaying().size(); }), 0u);
  press(app, sample::previous);

  // A tap on the record button doesn't replace the recording, but shows the help.
  app.advance(5s);
  hold(app, 100ms);
  release(app);
  EXPECT_TRUE(app.shows(help));
  EXPECT_NEAR(length(app, "p1_f2.wav"), 2, 0.1);

  hold(app, 45s);
  release(app);
  EXPECT_NEAR(length(app, "p1_f2.wav"), 30, 0.1);

  // If the disk is full, the older recording is kept.
  app.advance(5s);
  app.failDiskOperation(5);
  hold(app, 2s);
  release(app);
  app.advance(300ms);
  EXPECT_EQ(app.toasts(),
            Texts{"Your voice could not be saved. Please free some space on this device and try again."});
  EXPECT_TRUE(app.shows(recordButton) && app.shows(playButton));
  EXPECT_NEAR(length(app, "p1_f2.wav"), 30, 0.1);
  app.advance(5s);

  app.run([] { useFakeMicrophone(false); });
  hold(app, 2s);
  EXPECT_EQ(app.toasts(), Texts{"There is no microphone, or it is switched off."});
  release(app);
  EXPECT_NEAR(length(app, "p1_f2.wav"), 30, 0.1);
}

TEST(OwnVoice, IsSavedHoweverTheRecordingEnds) {
  App app;
  auto again = [&] {
    play(app);
    press(app, next);
    hold(app, 2s);
  };
  again();
  app.run([] { alert("", "Somebody calls", {"OK"}); });
  app.advance(1s);
  EXPECT_NEAR(length(app, "p1_f1.wav"), 2, 0.1);
  app.pressAlert("OK");
  app.run([] { goTo("menu"); });
  again();
  app.advance(1s);
  app.run([] { goTo("menu"); });
  EXPECT_NEAR(length(app, "p1_f1.wav"), 3, 0.1);
  app.advance(31s);
  release(app);
  again();
  app.end();
  app.start();
  EXPECT_NEAR(length(app, "p1_f1.wav"), 2, 0.1);
}

TEST(Photo, ShowsOnlyTheFrameThatWasOpen) {
  App app;
  play(app, "Greeting", [] {
    using namespace sample;
    arr[0][0] = {pictureOf(fox, 512, 512, frame[0][0][0])};
  });
  press(app, next);
  app.touch("creator/snap.png");
  // A photo is saved after a short delay. During this delay the child opens the next page, which is empty.
  app.touch(next);
  app.advance(1s);
  EXPECT_EQ(app.toasts(), Texts{"Screen-shot has been saved in the gallery."});

  const auto photos = std::filesystem::directory_iterator(app.folder() + "/pictures");
  app.write("documents/photo.png", app.read("pictures/" + photos->path().filename().string()));
  app.run([] {
    auto photo = pictureSource(documents / "photo.png")->pixels({});
    ASSERT_EQ(photo.width, photo.height);
    int ofFox = 0, ofStamp = 0, others = 0;
    for (int i = 0; i < photo.width * photo.height; ++i) {
      if (photo.rgba[i] == 0xffffffff) continue;
      const double x = double(i % photo.width) / photo.width, y = double(i / photo.width) / photo.height;
      const bool isFox = std::abs(x - 0.5) < 0.08 && std::abs(y - 0.5) < 0.08;
      ++(isFox ? ofFox : x > 0.75 && y > 0.9 ? ofStamp : others);
    }
    EXPECT_TRUE(ofFox > 1000 && ofStamp > 1000);
    EXPECT_EQ(others, 0);
  });
}

TEST(Photo, IncludesTextInTheBottomRightCorner) {
  App app;
  play(app, "Greeting", [] {
    using namespace sample;
    arr[0][0] = {textOf("THE END", 900, 970, frame[0][0][0])};
    arr[0][0][0].textSizeType = "text1";
    arr[0][0][0].r = 1;
  });
  press(app, next);
  app.touch("creator/snap.png");
  app.advance(1s);
  const auto photos = std::filesystem::directory_iterator(app.folder() + "/pictures");
  app.write("documents/photo.png", app.read("pictures/" + photos->path().filename().string()));
  app.run([] {
    const auto photo = pictureSource(documents / "photo.png")->pixels({});
    EXPECT_GT(std::ranges::count(photo.rgba, 0xff0000ff), 1000);  // red
  });
}

TEST(Photo, ReportsAFailedSave) {
  App app;
  play(app);
  std::filesystem::remove_all(app.folder() + "/pictures");
  app.write("pictures", "no folder");
  app.touch("creator/snap.png");
  app.advance(1s);
  EXPECT_EQ(app.toasts(),
            Texts{"The picture could not be saved. Please free some space on this device and try again."});
}
