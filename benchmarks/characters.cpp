// Fifty animated characters: the time per frame, without painting.
#include "benchmarks/support.h"
#include "engine/engine.h"
#include "engine/moving/character.h"

using namespace engine;

int main() {
  setFolders({.resources = buildFolder() / "resources"});

  std::vector<Character> all;
  const std::pair<const char*, const char*> cast[] = {{"crab", "run"},      {"fish", "swim"},
                                                      {"bee", "fly"},       {"turtle", "swim"},
                                                      {"dolphin", "happy"}, {"snail", "crawl"}};
  for (int i = 0; i < 50; ++i) {
    auto& [name, animation] = cast[i % std::size(cast)];
    std::string folder = "spine_example/"s + name;
    all.push_back(character(readFile(folder + "/skeleton.json").value_or(""), [=](const std::string& part) {
      return picture(folder + "/Images/" + part + ".png");
    }));
    all.back().animate(animation);
    all.back().group().at(100 + i % 10 * 90, 130 + i / 10 * 130).scale(0.2);
  }

  auto step = [&] {
    for (auto& character : all) character.step(16.7ms);
  };
  double playing = medianTime(1000, step);
  double mixing = medianTime(1000, [&] {
    for (auto& character : all) character.animate(character.animation());
    step();
  });
  return printTable("50 characters at once, a frame without painting",
                    {{"each plays an animation", playing, 2, "ms"},
                     {"each gets a new one in every frame", mixing, 4, "ms"}});
}
