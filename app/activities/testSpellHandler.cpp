// A word to spell: the letters that are touched fill the row from the left, and the whole row is judged at
// the end.
#include <algorithm>
#include <numeric>

#include "app/activities/activities.h"
#include "app/activities/spelling.h"

namespace app::activities::testSpellHandler {
namespace {

Spelling game;
std::vector<std::string> word;  // a letter each
bool isOwnWord;                 // its pictures are the app's
std::vector<Object> places;     // hidden once they are filled
std::size_t filled = 0;
bool isRight = true;
Object tick, cross;

// Which letters stand there from the start. Places count from 1 to n; `rank` is the place's rank in an order
// by chance.
struct Level {
  const char* name;
  int least;  // letters that a word needs for it
  bool (*isGiven)(int place, int n, int rank);
};
const Level levels[] = {
    {"random1", 2, [](int, int, int rank) { return rank > 1; }},
    {"random2", 3, [](int, int, int rank) { return rank > 2; }},
    {"first", 2, [](int place, int, int) { return place > 1; }},
    {"first2", 3, [](int place, int, int) { return place > 2; }},
    {"last", 2, [](int place, int n, int) { return place < n; }},
    {"last2", 3, [](int place, int n, int) { return place < n - 1; }},
    {"firstnlastinvisible", 3, [](int place, int n, int) { return place > 1 && place < n; }},
    {"firstnlastvisible", 3, [](int place, int n, int) { return place == 1 || place == n; }},
    {"center1", 3, [](int place, int n, int) { return place != (n + 1) / 2; }},
    {"center2", 4, [](int place, int n, int) { return place != (n + 1) / 2 && place != (n + 1) / 2 + 1; }},
    {"alternate", 2, [](int place, int, int) { return place % 2 == 1; }},
    {"alternate2", 2, [](int place, int, int) { return place % 3 == 0; }},
};

Path letterPicture(const std::string& folder, const std::string& letter) {
  return isOwnWord ? sketchKit / ("LearnAlphabetBig/" + folder + letter + ".png")
                   : effectFile(letter + ".png");
}

Object inPlace(const Path& file, std::size_t index, double y) {
  return game.run.add(picture(file)).at(200 + 55. * double(index), y).scale(inRow.x, inRow.y);
}

void showRightRow() {
  for (auto& letter : game.letters)
    if (!letter.isTaken) {
      removeBody(letter.picture);
      letter.picture.hide();
    }
  for (std::size_t i = 0; i < word.size(); ++i)
    game.row.push_back({inPlace(letterPicture("ques/", word[i]), i, 300), word[i]});
  game.spellAloud();
  tick.at(190, 340).toFront();
}

void judge() {
  if (isRight) {
    cheer(game.run);
    game.run.after(700ms, [] { tick.at(190, 220).toFront(); });
  } else {
    game.run.after(700ms, [] {
      cross.at(190, 220).toFront();
      game.run.tell(sketchKit / "sounds/this_is_wrong.mp3", showRightRow);
    });
  }
}

void touchLetter(Letter& letter) {
  if (letter.isTaken || filled == word.size()) return;
  const auto place =
      std::size_t(std::ranges::find_if(places, [](auto& one) { return one.visible(); }) - places.begin());
  isRight = isRight && letter.name == word[place];
  game.fly(letter, places[place]);
  if (++filled == word.size()) judge();
}

void giveLetters(const std::string& name) {
  const int n = int(word.size());
  const auto level = std::ranges::find(levels, name, &Level::name);
  if (level == std::end(levels) || n < level->least) return;
  std::vector<int> ranks(word.size());
  std::iota(ranks.begin(), ranks.end(), 1);
  shuffle(ranks);
  for (int i = 0; i < n; ++i) {
    if (!level->isGiven(i + 1, n, ranks[i])) continue;
    game.fly(game.letters[i], places[i]);
    game.letters[i].picture.at(places[i].x(), places[i].y()).scale(inRow.x, inRow.y);
    ++filled;
  }
}

}  // namespace

void init(const Effect& effect) {
  if (lacks(effect, "pngName")) return;
  const std::string given = effect["pngName"];
  isOwnWord = ownName(given).has_value();
  word = pieces(ownName(given).value_or(given));
  filled = 0;
  isRight = true;

  game.begin(effect);
  tick = game.run.add(picture(sketchKit / "right.png")).at(-100, -100);
  cross = game.run.add(picture(sketchKit / "wrong.png")).at(-100, -100);
  const std::string whole = std::accumulate(word.begin(), word.end(), std::string()) + ".png";
  game.showWord(isOwnWord ? sketchKit / ("LearnWords/" + whole) : effectFile(whole),
                soundOf(effect["spellSndName"]), centreY + 100, 1.5);
  places.clear();
  for (std::size_t i = 0; i < word.size(); ++i)
    places.push_back(inPlace(sketchKit / "LearnAlphabetBig/ques/fill.png", i, 180));
  std::vector<std::string> all = word;
  for (auto& wrong : pieces(effect["wrongPng"])) all.push_back(wrong);
  for (auto& letter : all) game.letGo(letterPicture("options/", letter), letter, touchLetter);
  giveLetters(effect["level"]);
}

void removeItems() { game.end(); }

}  // namespace app::activities::testSpellHandler
