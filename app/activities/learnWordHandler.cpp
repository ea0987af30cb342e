// Teaches one word: its letters bounce about, and each one that is touched says its name and flies to its
// place.
#include <algorithm>

#include "app/activities/activities.h"
#include "app/activities/spelling.h"

namespace app::activities::learnWordHandler {
namespace {

Spelling game;
std::vector<std::string> word;
std::vector<Object> places;  // hidden once they are filled
std::size_t filled = 0;
bool isInOrder = true;

void finish() {
  if (isInOrder) {
    cheer(game.run);
    game.run.after(5000ms, [] { game.spellAloud(); });
  } else {
    game.run.after(700ms, [] { game.run.tell(sketchKit / "sounds/good.mp3"); });
    game.run.after(1500ms, [] { game.spellAloud(); });
  }
}

void touchLetter(Letter& letter) {
  game.run.tell(spokenLetter(letter.name));
  if (letter.isTaken) return;
  isInOrder = isInOrder && letter.name == word[filled];
  std::size_t place = 0;
  while (word[place] != letter.name || !places[place].visible()) ++place;
  game.fly(letter, places[place]);
  game.row[place] = letter;
  if (++filled == word.size()) finish();
}

void begin() {
  game.run.tell(game.word);
  for (auto& letter : word)
    game.letGo(sketchKit / ("LearnAlphabetBig/options/" + letter + ".png"), letter, touchLetter);
  swell(game.thing, 2, asPicture);
}

}  // namespace

void init(const Effect& effect) {
  if (lacks(effect, "pngName")) return;
  const std::string name = effect["pngName"], spelled = ownName(name).value_or(name);
  if (!std::ranges::all_of(spelled, [](char c) { return c >= 'a' && c <= 'z'; }))
    return print("spellGamePlay knows the letters from a to z, and can't spell " + spelled);
  game.begin(effect);
  word = characters(spelled);
  filled = 0;
  isInOrder = true;

  game.run.add(picture(sketchKit / "LearnWords/plane.png")).at(centreX - 5, 125);
  const std::string folder = effect["path"].empty() ? "" : effect["path"] + "/";
  game.showWord(fileOf(name, folder, "effects/", ".png"), soundOf(effect["spellSndName"]), centreY + 30, 0.1);
  places.clear();
  for (auto& letter : word) {
    auto place = game.run.add(picture(sketchKit / ("LearnAlphabetBig/ques/" + letter + ".png")));
    places.push_back(place.at(100 + 55. * double(places.size()), 120).scale(inRow.x, inRow.y));
  }
  game.row.resize(word.size());
  game.run.say(loadSound(sketchKit / "sounds/spell.mp3"), begin);
}

void removeItems() { game.end(); }

}  // namespace app::activities::learnWordHandler
