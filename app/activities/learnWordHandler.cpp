// Teaches how to spell a word. Its letters bounce around; a letter that is touched says its name and flies to
// its slot.
#include <algorithm>

#include "app/activities/activities.h"
#include "app/activities/spelling.h"

namespace app::activities::learnWordHandler {
namespace {

Spelling game;
std::vector<std::string> word;
std::vector<Object> slots;  // a filled one is hidden
std::size_t filled = 0;
bool isInOrder = true;

void finish() {
  if (isInOrder) {
    cheer(game.run);
    game.run.after(5000ms, [] { game.spellAloud(); });
  } else {
    game.run.after(700ms, [] { game.run.playWithPriority(sketchKit / "sounds/good.mp3"); });
    game.run.after(1500ms, [] { game.spellAloud(); });
  }
}

void touchLetter(Letter& letter) {
  game.run.playWithPriority(spokenLetter(letter.name));
  if (letter.isTaken) return;
  isInOrder = isInOrder && letter.name == word[filled];
  std::size_t slot = 0;
  while (word[slot] != letter.name || !slots[slot].visible()) ++slot;
  game.fly(letter, slots[slot]);
  game.row[slot] = letter;
  if (++filled == word.size()) finish();
}

void begin() {
  game.run.playWithPriority(game.word);
  for (auto& letter : word)
    game.addLetter(sketchKit / ("LearnAlphabetBig/options/" + letter + ".png"), letter, touchLetter);
  animateScale(game.wordPicture, 2, pictureScale);
}

}  // namespace

void init(const Effect& effect) {
  if (lacks(effect, "pngName")) return;
  const std::string name = effect["pngName"], spelled = builtInName(name).value_or(name);
  if (!std::ranges::all_of(spelled, [](char c) { return c >= 'a' && c <= 'z'; }))
    return print("spellGamePlay can only spell words with the letters a to z, not " + spelled);
  game.begin(effect);
  word = characters(spelled);
  filled = 0;
  isInOrder = true;

  game.run.add(picture(sketchKit / "LearnWords/plane.png")).at(centreX - 5, 125);
  const std::string folder = effect["path"].empty() ? "" : effect["path"] + "/";
  game.showWord(fileOf(name, folder, "effects/", ".png"), soundOf(effect["spellSndName"]), centreY + 30, 0.1);
  slots.clear();
  for (auto& letter : word) {
    auto slot = game.run.add(picture(sketchKit / ("LearnAlphabetBig/ques/" + letter + ".png")));
    slots.push_back(slot.at(100 + 55. * double(slots.size()), 120).scale(rowScale.x, rowScale.y));
  }
  game.row.resize(word.size());
  game.run.say(loadSound(sketchKit / "sounds/spell.mp3"), begin);
}

void removeItems() { game.end(); }

}  // namespace app::activities::learnWordHandler
