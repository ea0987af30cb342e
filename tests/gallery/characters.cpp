// Saves each animation of the app's characters as one picture with several of its frames:
// character_strips RESOURCES FOLDER [NAME [FRAMES]]
#include <filesystem>
#include <fstream>
#include <iostream>

#include "engine/engine.h"
#include "engine/moving/character.h"
#include "engine/paint/surface.h"

using namespace engine;

namespace {

Path folderOf(const std::string& name) { return "spine_example/" + name; }

// Builds a new character on each call, so the callers can pose or remove theirs freely. A missing
// skeleton file is passed on as empty text.
Character read(const std::string& name) {
  return character(readFile(folderOf(name) / "skeleton.json").value_or(""), [=](const std::string& part) {
    return picture(folderOf(name) / "Images" / (part + ".png"));
  });
}

// Takes the time of the last key in each bone's tracks and returns the latest. Without bone tracks
// the result is 0. The skeleton file must exist.
double seconds(const std::string& name, const std::string& animation) {
  Json file = Json::parse(*readFile(folderOf(name) / "skeleton.json"));
  double longest = 0;
  for (auto& tracks : file["animations"][animation]["bones"])
    for (auto& track : tracks) longest = std::max(longest, track.back()[0].get<double>());
  return longest;
}

Bytes strip(const std::string& name, const std::string& animation, int frames) {
  Group scene = group();
  rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(Colour{0.8, 0.93, 0.97}).into(scene);
  // Adds one character just to measure its unscaled size, then removes it again as the scene's
  // last child.
  Box size = read(name).group().into(scene).bounds();
  Group(scene.children().back()).remove();
  // Rounds up so that all frames fit: 8 frames make 2 rows of 4, and 10 make 3 rows of 4.
  int rows = frames > 9 ? 3 : frames > 3 ? 2 : 1, across = (frames + rows - 1) / rows;
  double wide = canvasWidth / across, high = canvasHeight / rows;
  for (int i = 0; i < frames; ++i) {
    auto shown = read(name);
    shown.animate(animation);
    // Each frame has a fresh character, so this step counts from the animation's start. With 8
    // frames the last is at 7/8 of the length; the end itself isn't shown.
    shown.step(Ms(1000 * seconds(name, animation) * i / frames));
    double x = wide * (i % across + 0.5), ground = high * (i / across + 0.9);
    rectangle(wide - 6, 2).at(x, ground + 1).fill(Colour{0.5, 0.7, 0.6}).into(scene);
    shown.group().into(scene).at(x, ground).scale(
        std::min(wide * 0.95 / size.width(), high * 0.8 / size.height()));
  }
  // Takes the picture from the screen, so the scene must still be on the stage here.
  Bytes png = pngOf(screenPixels(2));
  scene.remove();
  return png;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) return std::cerr << "character_strips RESOURCES FOLDER [NAME [FRAMES]]\n", 1;
  std::filesystem::path resources = argv[1], folder = argv[2];
  std::filesystem::create_directories(folder);
  auto dataFolder = std::filesystem::temp_directory_path() / "storymint-gallery";
  setFolders({resources, dataFolder / "documents", dataFolder / "caches", dataFolder / "temporary"});
  for (auto& name : listFolder("spine_example")) {
    if (argc > 3 && name != argv[3]) continue;
    // Serves only to list the animations, and leaves the stage before any strip is drawn.
    auto shown = read(name);
    shown.remove();
    for (auto& animation : shown.animations()) {
      auto file = folder / (name + "-" + animation + ".png");
      std::ofstream(file) << strip(name, animation, argc > 4 ? std::stoi(argv[4]) : 8);
      std::cout << file.string() << "\n";
    }
  }
}
