// The child spells a word: the letters that are touched fill the row from the left. The row is checked when
// it is full.
#include <algorithm>
#include <numeric>

#include "app/activities/activities.h"
#include "app/activities/spelling.h"

namespace app::activities::testSpellHandler {
namespace {

Spelling game;
std::vector<std::string> word;  // its letters
bool isBuiltInWord;             // the pictures belong to the app, not to the book
std::vector<Object> slots;      // a filled one is hidden
std::size_t filled = 0;
bool isRight = true;
Object tick, cross;

// Decides which letters are given at the start. Slots count from 1 to n; `rank` is the slot's position in a
// random order.
struct Level {
  const char* name;
  int minLength;  // of the word; in a shorter one no letters are given
  bool (*isGiven)(int slot, int n, int rank);
};
const Level levels[] = {
    {"random1", 2, [](int, int, int rank) { return rank > 1; }},
    {"random2", 3, [](int, int, int rank) { return rank > 2; }},
    {"first", 2, [](int slot, int, int) { return slot > 1; }},
    {"first2", 3, [](int slot, int, int) { return slot > 2; }},
    {"last", 2, [](int slot, int n, int) { return slot < n; }},
    {"last2", 3, [](int slot, int n, int) { return slot < n - 1; }},
    {"firstnlastinvisible", 3, [](int slot, int n, int) { return slot > 1 && slot < n; }},
    {"firstnlastvisible", 3, [](int slot, int n, int) { return slot == 1 || slot == n; }},
    {"center1", 3, [](int slot, int n, int) { return slot != (n + 1) / 2; }},
    {"center2", 4, [](int slot, int n, int) { return slot != (n + 1) / 2 && slot != (n + 1) / 2 + 1; }},
    {"alternate", 2, [](int slot, int, int) { return slot % 2 == 1; }},
    {"alternate2", 2, [](int slot, int, int) { return slot % 3 == 0; }},
};

Path letterPicture(const std::string& folder, const std::string& letter) {
  return isBuiltInWord ? sketchKit / ("LearnAlphabetBig/" + folder + letter + ".png")
                       : effectFile(letter + ".png");
}

Object addToRow(const Path& file, std::size_t index, double y) {
  return game.run.add(picture(file)).at(200 + 55. * double(index), y).scale(rowScale.x, rowScale.y);
}

void showRightRow() {
  for (auto& letter : game.letters)
    if (!letter.isTaken) {
      removeBody(letter.picture);
      letter.picture.hide();
    }
  for (std::size_t i = 0; i < word.size(); ++i)
    game.row.push_back({addToRow(letterPicture("ques/", word[i]), i, 300), word[i]});
  game.spellAloud();
  tick.at(190, 340).toFront();
}

void checkRow() {
  if (isRight) {
    cheer(game.run);
    game.run.after(700ms, [] { tick.at(190, 220).toFront(); });
  } else {
    game.run.after(700ms, [] {
      cross.at(190, 220).toFront();
      game.run.playWithPriority(sketchKit / "sounds/this_is_wrong.mp3", showRightRow);
    });
  }
}

void touchLetter(Letter& letter) {
  if (letter.isTaken || filled == word.size()) return;
  const auto slot =
      std::size_t(std::ranges::find_if(slots, [](auto& slot) { return slot.visible(); }) - slots.begin());
  isRight = isRight && letter.name == word[slot];
  game.fly(letter, slots[slot]);
  if (++filled == word.size()) checkRow();
}

void giveLetters(const std::string& name) {
  const int n = int(word.size());
  const auto level = std::ranges::find(levels, name, &Level::name);
  if (level == std::end(levels) || n < level->minLength) return;
  std::vector<int> ranks(word.size());
  std::iota(ranks.begin(), ranks.end(), 1);
  shuffle(ranks);
  for (int i = 0; i < n; ++i) {
    if (!level->isGiven(i + 1, n, ranks[i])) continue;
    game.fly(game.letters[i], slots[i]);
    game.letters[i].picture.at(slots[i].x(), slots[i].y()).scale(rowScale.x, rowScale.y);
    ++filled;
  }
}

}  // namespace

void init(const Effect& effect) {
  if (lacks(effect, "pngName")) return;
  const std::string name = effect["pngName"];
  isBuiltInWord = builtInName(name).has_value();
  word = splitList(builtInName(name).value_or(name));
  filled = 0;
  isRight = true;

  game.begin(effect);
  tick = game.run.add(picture(sketchKit / "right.png")).at(-100, -100);
  cross = game.run.add(picture(sketchKit / "wrong.png")).at(-100, -100);
  const std::string fileName = std::accumulate(word.begin(), word.end(), std::string()) + ".png";
  game.showWord(isBuiltInWord ? sketchKit / ("LearnWords/" + fileName) : effectFile(fileName),
                soundOf(effect["spellSndName"]), centreY + 100, 1.5);
  slots.clear();
  for (std::size_t i = 0; i < word.size(); ++i)
    slots.push_back(addToRow(sketchKit / "LearnAlphabetBig/ques/fill.png", i, 180));
  std::vector<std::string> all = word;
  for (auto& wrong : splitList(effect["wrongPng"])) all.push_back(wrong);
  for (auto& letter : all) game.addLetter(letterPicture("options/", letter), letter, touchLetter);
  giveLetters(effect["level"]);
}

void removeItems() { game.end(); }

}  // namespace app::activities::testSpellHandler
