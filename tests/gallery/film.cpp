// Records a video of how a child makes its first book: film OUT.mp4 (needs ffmpeg). The web server shows it
// as a tutorial; record it again when the creator looks different.
#include <filesystem>
#include <fstream>
#include <iostream>

#include "app/creator/files.h"
#include "app/editor/editor.h"
#include "tests/app/editor/project.h"
#include "tests/app/sign_in.h"
#include "tests/support/folder.h"
#include "tests/support/shell.h"

using namespace engine;
namespace files = std::filesystem;

namespace {

// Set by main before the tests run, and read when a Film is made.
std::string target;
constexpr int framesPerSecond = 12;

// Shown in the app: a finger at the touched place, and a caption.
Object finger;
Group caption;

// Drives the app like a hand and films it. Time in the video passes only in wait(), which lets the
// app run and sends its screen to ffmpeg; whatever happens between two waits appears at once in
// the next picture.
class Film {
 public:
  explicit Film(App& app) : app(app) {
    // ffmpeg reads PNG pictures from its standard input, one after another. The frame rate given
    // here must be the one wait() uses, or the video would run too fast or too slow.
    auto command = "ffmpeg -y -loglevel error -f image2pipe -c:v png -framerate " +
                   std::to_string(framesPerSecond) +
                   " -i - -c:v libx264 -preset veryslow -tune animation -crf 35 -pix_fmt yuv420p"
                   " -movflags +faststart " +
                   shellQuoted(target);
    encoder = popen(command.c_str(), "w");
    app.run([] { finger = picture("creator/zoom_help.png").scale(0.4).at(1100, 800).floating(); });
  }
  ~Film() {
    // Closes the pipe, which tells ffmpeg that no more pictures come, and waits until it has
    // finished the video.
    pclose(encoder);
    files::remove(screenshot);
  }

  void wait(Ms time) {
    // Any time above zero gives at least one picture: 80 ms gives one, and 650 ms gives eight.
    for (Ms at(0); at < time; at += Ms(1000) / framesPerSecond) {
      app.settle(Ms(1000) / framesPerSecond);
      app.saveScreen(screenshot);
      std::ifstream file(screenshot, std::ios::binary);
      std::string png{std::istreambuf_iterator<char>(file), {}};
      std::fwrite(png.data(), 1, png.size(), encoder);
    }
  }
  void showCaption(const std::string& words) {
    app.run(
        [](std::string words) {
          caption.remove();
          caption = group();
          caption.floating();
          Text line = text(words, {.size = 28, .colour = white});
          // The line is measured first, so the box leaves 20 on each side of it. The text joins
          // the group after the box.
          rectangle(line.width() + 40, 50).at(centreX, 652).fill(Colour{0.15, 0.1, 0.05, 0.9}).into(caption);
          line.at(centreX, 652).into(caption);
        },
        words);
    wait(1500ms);
  }
  void moveFinger(double x, double y) {
    // The finger's picture is set off by 6 and 18 from the touched point. Its move takes 500 ms,
    // so it has arrived when the wait of 650 ms ends.
    app.run([](double x, double y) { move(finger, {.x = x + 6, .y = y + 18}, 500ms); }, x, y);
    wait(650ms);
  }
  void touch(double x, double y, int times = 1) {
    moveFinger(x, y);
    // No wait between the touches, so two of them come quickly enough to act as a double tap.
    for (int i = 0; i < times; ++i) app.touch(x, y);
    wait(1s);
  }
  void touch(const std::string& target) {
    const ObjectSnapshot seen = app.find(target);
    touch(seen.x, seen.y);
  }
  void drag(double fromX, double fromY, double toX, double toY) {
    moveFinger(fromX, fromY);
    app.finger(1, Phase::began, fromX, fromY);
    // Twelve equal steps, each filmed as one picture: from x = 150 to 330, the finger moves 15 per
    // step. The picture of the finger is placed directly, to stay with the touch.
    for (int i = 1; i <= 12; ++i) {
      const double x = fromX + (toX - fromX) * i / 12, y = fromY + (toY - fromY) * i / 12;
      app.finger(1, Phase::moved, x, y);
      app.run([](double x, double y) { finger.at(x + 6, y + 18); }, x, y);
      wait(80ms);
    }
    app.finger(1, Phase::ended, toX, toY);
    wait(700ms);
  }
  void type(const std::string& words) {
    // Goes byte by byte, so the words must be plain ASCII.
    for (char letter : words) {
      app.type(std::string(1, letter));
      wait(80ms);
    }
  }

 private:
  App& app;
  FILE* encoder;
  // The process number keeps recordings that run side by side from sharing a file.
  const std::string screenshot = files::temp_directory_path() / ("film-" + std::to_string(getpid()) + ".png");
};

// Unpacks the picture packs into the app's documents. The build must have made the packs before.
void fetchPacks(const App& app) {
  const auto packs = builtFolder() / "world/web/VYP/packs";
  for (auto pack : {"Friends", "Places"}) {
    auto command = "python3 -m zipfile -e " + shellQuoted(packs / (pack + ".zip"s)) + " " +
                   shellQuoted(app.folder() + "/documents");
    ASSERT_EQ(std::system(command.c_str()), 0);
  }
}

// Makes the first page with all its pictures.
void makePage() {
  using namespace app::editor;
  // One entry for each picture on the page, in reading order; nullptr means that there is no
  // second friend.
  struct Scene {
    const char *place, *friends[2], *words;
  } scenes[] = {{"forest", {"Fox/hold", nullptr}, "A letter! Who wrote it?"},
                {"pond", {"Fox/point", "Frog/sit"}, "Was it you, Frog?"},
                {"night", {"Fox/sleep", nullptr}, "Nobody knows ..."},
                {"beach", {"Fox/cheer", "Rabbit/jump"}, "It was Rabbit!"}};
  // Keeps only the first page, whose layout the touched templates have made. `arr` gets one page
  // with two rows to match.
  frame.resize(1);
  arr.assign(1, {{}, {}});
  int number = 0;
  for (auto& row : frame[0])
    for (auto& in : row) {
      // Counts on across the rows, so the page can have at most four pictures.
      auto& [place, friends, words] = scenes[number++];
      auto add = [&](projectObject made) {
        made.frameNum = in.frameX > 500 ? 2 : 1;
        // The row's index comes from its address within the page, so `row` must be a reference and
        // not a copy.
        arr[0][&row - frame[0].data()].push_back(made);
      };
      add(sample::pictureOf("Assets/Places/Square/"s + place + ".jpg", in.frameX + 248, 420, in));
      for (int i = 0; i < 2; ++i)
        if (friends[i])
          add(sample::pictureOf("Assets/Friends/"s + friends[i] + ".png", in.frameX + 150 + 190 * i, 520,
                                in));
      add(sample::pictureOf("Assets/Abc/Bubbles/Speak_long.png", in.frameX + 270, 270, in));
      add(sample::textOf(words, in.frameX + 270, 250, in));
    }
}

}  // namespace

TEST(Film, HowABookIsMade) {
  App app;
  app::signIn(app);
  app.settle();
  fetchPacks(app);
  app.touch("assets/create.png");
  app.settle(1s);

  // Recording begins here, after signing in and unpacking, so neither is in the video.
  Film film(app);
  film.showCaption("Make a book of your own!");
  film.touch("creator/new_button.png");
  film.showCaption("Give it a title, and tell who makes it.");
  film.touch(562, 153);
  film.type("A letter for Fox");
  film.touch(562, 251);
  film.type("Anna");
  film.touch("creator/ok_button.png");

  app.run([] {
    app::creator::isItANewProject = true;
    goTo("creator.work_space_comic");
  });
  film.showCaption("How many pictures shall the page have?");
  film.touch("creator/templates/icon2.png");
  film.touch("creator/templates/icon1.png");
  film.touch("creator/close.png");
  film.showCaption("Fill them with places, friends and words.");
  app.run([] {
    makePage();
    app::editor::showPageOverview();
  });
  film.wait(1500ms);
  film.showCaption("Tap a picture twice to work on it.");
  // Two taps open the picture, as the caption says; the drag then happens inside it.
  film.touch(367, 235, 2);
  film.drag(150, 520, 330, 540);
  film.touch("creator/zoom_out_button.png");
  film.showCaption("Then touch Play, and show it to everybody!");
  film.touch("creator/preview_button.png");
  app.run([] { caption.remove(); });
  film.wait(1s);
  for (int i = 0; i < 4; ++i) film.touch("creator/next.png");
  film.wait(1s);
}

int main(int argc, char** argv) {
  // Comes first, because it takes GoogleTest's own options out of `argc` before the arguments are
  // counted.
  testing::InitGoogleTest(&argc, argv);
  if (argc != 2) return std::cerr << "film OUT.mp4\n", 1;
  target = files::absolute(argv[1]);
  return RUN_ALL_TESTS();
}
