// A page full of rotating and moving pictures, compared with the same page in the game framework LÖVE.
#include <QGuiApplication>
#include <QWindow>
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <numbers>

#include "benchmarks/support.h"
#include "engine/engine.h"
#include "engine/paint/surface.h"
#include "engine/window/window.h"

using namespace engine;

// The same scene as in heavy_page/main.lua, painted as fast as possible.
static int paintPage(const std::string& folder, double scale) {
  // Runs in a process of its own and prints a single number, the mean milliseconds per frame,
  // which `main` reads with `atof`.
  return runApp({.title = "Heavy page", .start = [=] {
                   setFolders({folder, folder + "/documents", folder + "/caches", folder + "/temporary"});
                   picture("background.png", canvasWidth, canvasHeight).at(centreX, centreY);
                   std::vector<Object> pictures, stars;
                   // A grid of eight columns and five rows: picture 39 is in column 7 and row 4,
                   // at (960, 614).
                   for (int i = 0; i < 40; ++i)
                     pictures.push_back(
                         picture("picture.png").at(64 + i % 8 * 128, 70 + i / 8 * 136).alpha(0.8));
                   // The stars get their positions in the loop below, before the first measured
                   // frame.
                   for (int i = 0; i < 80; ++i) stars.push_back(picture("star.png").alpha(0.5));

                   // The lambda runs after this function's locals are gone, so it keeps copies of
                   // both lists. `mutable` lets it change the objects through them.
                   after(300ms, [=]() mutable {
                     // Scale 2 doubles both sides, so four times as many pixels have to be
                     // painted.
                     QGuiApplication::topLevelWindows().front()->resize(int(canvasWidth * scale),
                                                                        int(canvasHeight * scale));
                     // Lets Qt handle the resize before the loop, which would otherwise block its
                     // events.
                     QCoreApplication::processEvents();
                     constexpr int warmUp = 20, frames = 200;
                     std::chrono::steady_clock::time_point began;
                     // The first 20 frames are painted but not timed. The clock starts at frame
                     // 20, so the total is divided by 200 and not by 220.
                     for (int frame = 0; frame < warmUp + frames; ++frame) {
                       if (frame == warmUp) began = std::chrono::steady_clock::now();
                       // The angle is reckoned in radians and converted to degrees. Each frame
                       // adds 0.02 radians, about 1.15 degrees, and neighbouring pictures are one
                       // radian apart.
                       for (int i = 0; i < 40; ++i)
                         pictures[i].rotation((frame * 0.02 + i) * 180 / std::numbers::pi);
                       // Each frame moves a star by 3 to the right and 2 down, and the remainders
                       // wrap it at the edges. Star 20 starts at (1060 % 1024, 1940 % 684), which
                       // is (36, 572).
                       for (int i = 0; i < 80; ++i)
                         stars[i].at((i * 53 + frame * 3) % 1024, (i * 97 + frame * 2) % 684);
                       paintWindow();
                     }
                     std::printf("%f\n", Ms(std::chrono::steady_clock::now() - began).count() / frames);
                     quit();
                   });
                 }});
}

static void makePictures(const std::string& folder) {
  // The painted area is as large as the picture in pixels, so one unit in `draw` is one pixel of
  // the file.
  auto save = [&](const char* name, int width, int height, const std::function<void(Painter&)>& draw) {
    Bytes png = pngOf(paintPixels({0, 0, double(width), double(height)}, width, height, draw));
    std::ofstream(folder + "/" + name, std::ios::binary) << png;
  };
  // A square whose corner radius is half its side is a circle. Shapes start at their top left
  // corner, so the matrix shifts by the radius to put the centre at (x, y).
  auto disc = [](Painter& painter, double x, double y, double radius, Colour colour) {
    painter.shape({.width = 2 * radius, .height = 2 * radius, .radius = radius, .fill = colour},
                  {1, 0, 0, 1, x - radius, y - radius}, 1, Blend::normal);
  };
  save("background.png", 1368, 912, [&](Painter& painter) {
    painter.shape({.width = 1368, .height = 912, .fill = Gradient{{0.5, 0.8, 1}, {0.7, 0.9, 0.5}}}, {}, 1,
                  Blend::normal);
    for (int i = 0; i < 60; ++i) disc(painter, i * 379 % 1368, i * 211 % 912, 30 + i, {1, 1, 1, 0.2});
  });
  save("picture.png", 200, 200, [&](Painter& painter) {
    disc(painter, 100, 100, 98, {1, 0.6, 0.1});
    for (int eye : {70, 130}) disc(painter, eye, 80, 15, black);
    disc(painter, 100, 130, 25, {0.8, 0.2, 0.2});
  });
  save("star.png", 50, 50, [&](Painter& painter) {
    // Five bars, 72 degrees apart, start at the centre (25, 25). The shift by -5 centres a bar's
    // height of 10 on its axis before it is rotated. With a length of 24 it ends within the 50
    // pixels.
    for (int i = 0; i < 5; ++i) {
      double turn = i * 2 * std::numbers::pi / 5, x = std::cos(turn), y = std::sin(turn);
      painter.shape({.width = 24, .height = 10, .fill = Colour{1, 0.9, 0.2}},
                    Matrix{x, y, -y, x, 25, 25} * Matrix::shift(0, -5), 1, Blend::normal);
    }
  });
}

int main(int argc, char** argv) {
  // The program starts itself with a folder and a scale for each measurement. Without these
  // arguments it prepares the pictures and compares the results.
  if (argc == 3) return paintPage(argv[1], std::atof(argv[2]));

  std::string folder = (std::filesystem::temp_directory_path() / "storymint-heavy-page").string();
  std::filesystem::create_directories(folder);
  makePictures(folder);
  using Copying = std::filesystem::copy_options;
  // The folder's name is the same in each run, so files left by an interrupted run are
  // overwritten.
  std::filesystem::copy(HERE "/heavy_page", folder, Copying::recursive | Copying::overwrite_existing);

  // Twice the area of 1024 by 684 in which the stars move, so the window also fits at scale 2.
  VirtualDisplay display("2048x1368x24");
  std::vector<Measurement> measurements;
  for (const char* scale : {"1", "2"}) {
    // The fastest of three rounds counts, since other programs can only slow a round down.
    double ours = 1e9, theirs = 1e9;
    for (int round = 0; round < 3; ++round) {
      ours = std::min(ours, std::atof(startProgram({argv[0], folder, scale}).output().c_str()));
      // LÖVE gets the same folder and scale, and `timeout` ends it after 60 seconds.
      theirs = std::min(theirs,
                        std::atof(startProgram({"timeout", "60", "love", folder, scale}).output().c_str()));
    }
    measurements.push_back(
        {"a frame at "s + scale + " pixel(s) a unit (limit: LÖVE's time)", ours, theirs, "ms"});
  }
  std::filesystem::remove_all(folder);
  return printTable("The heavy page", measurements);
}
