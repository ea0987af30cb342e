// A word search among 16 letters: the finger slides from letter to letter.
#include <algorithm>
#include <cmath>

#include "app/activities/activities.h"
#include "app/activities/tile.h"
#include "app/main.h"

namespace app::activities::cross_word_lib {
namespace {

constexpr int side = 4;
constexpr Colour marked{1, 1, 10 / 255.}, paper{1, 0.99, 0.95};

struct Word {
  std::string text;
  bool isFound = false;
};

struct Board {
  std::vector<Tile> tiles;
  std::vector<std::size_t> path;  // the indices of the selected tiles, in their order
  std::vector<Word> words;
  std::vector<std::string> found;  // in the order in which they were found
  Timer clearing;
  std::optional<int> finger;
  Group lines;
  Text word, scoreText;
  Scroll foundList, allWords;
  Object sheet;  // behind `allWords`
};

Run run;
Board board;

// ---- Lists beside the board ----

struct Row {
  std::string text;
  Colour colour = black;
};

Scroll addList(double left, const std::vector<Row>& rows) {
  Scroll list = run.add(scrollView({.width = 210, .height = 330, .background = paper, .room = 30}));
  list.anchor(topLeft).at(left, centreY - 70);
  double y = 7;
  for (auto& row : rows) {
    text(row.text, {.size = 23, .colour = row.colour, .bold = true})
        .anchor(topLeft)
        .at(10, y)
        .into(list.content());
    y += 27;
  }
  return list;
}

void refreshFoundList() {
  const double oldOffset = board.foundList.down();
  board.foundList.remove();
  std::vector<Row> rows;
  for (auto& word : board.found) rows.push_back({word});
  board.foundList = addList(canvasWidth - 280, rows);
  constexpr int visibleRows = 12;
  if (int(rows.size()) <= visibleRows) return;
  board.foundList.scrollTo(0, oldOffset);
  board.foundList.scrollTo(0, 27. * double(int(rows.size()) - visibleRows), 500ms);
}

void solve() {
  if (!board.sheet) board.sheet = run.add(roundedRectangle(226, 346, 16)).fill(paper).at(175, centreY + 95);
  board.allWords.remove();
  std::vector<Row> rows;
  for (auto& word : board.words)
    rows.push_back({word.text, word.isFound ? Colour{0.05, 0.36, 0.1} : Colour{0.66, 0.08, 0.06}});
  board.allWords = addList(70, rows);
}

// ---- The path of the finger ----

void clearPath() {
  board.clearing.cancel();
  for (auto& tile : board.tiles) {
    tile.isSelected = false;
    tile.wood.tint(white).scale(1);
  }
  for (auto& line : board.lines.children()) line.remove();
  board.path.clear();
}

double distance(const Tile& tile, double x, double y) {
  return std::max(std::abs(tile.view.x() - x), std::abs(tile.view.y() - y));
}

void selectTileAt(double x, double y) {
  for (std::size_t i = 0; i < board.tiles.size(); ++i) {
    Tile& tile = board.tiles[i];
    if (distance(tile, x, y) >= 35 || tile.isSelected || !tile.view.visible()) continue;
    const double tileX = tile.view.x(), tileY = tile.view.y();
    if (!board.path.empty()) {
      const Tile& last = board.tiles[board.path.back()];
      if (distance(last, tileX, tileY) > 100) return;
      line(last.view.x(), last.view.y(), tileX, tileY, 8).fill(marked).into(board.lines);
      last.wood.scale(1);
    }
    tile.isSelected = true;
    tile.wood.tint(marked).scale(1.2);
    board.path.push_back(i);
    board.word.text(board.word.text() + tile.letter.text());
  }
}

// Shakes an object from side to side.
void shake(const Object& object, To out, To over, To home) {
  move(object, out, 100ms);
  for (Ms wait : {100ms, 300ms, 500ms}) move(object, over, 200ms, {.delay = wait, .easing = thereAndBack});
  move(object, home, 100ms, {.delay = 700ms});
}

void checkWord() {
  const auto found = std::ranges::find(board.words, board.word.text(), &Word::text);
  if (found == board.words.end()) {
    for (auto i : board.path) shake(board.tiles[i].view, {.rotation = -3}, {.rotation = 6}, {.rotation = 0});
    shake(board.word, {.x = centreX - 6}, {.x = centreX + 12}, {.x = centreX});
    board.clearing = run.after(800ms, clearPath);
    return;
  }
  board.clearing = run.after(found->isFound ? 50ms : 200ms, clearPath);
  if (found->isFound) return;
  found->isFound = true;
  board.found.push_back(found->text);
  board.scoreText.text("Score: " + std::to_string(board.found.size()));
  pulse(board.scoreText);
  for (auto i : board.path) pulse(board.tiles[i].view);
  refreshFoundList();
  if (board.found.size() == board.words.size()) StarEffect();
}

void touchBoard(const Touch& touch) {
  if (touch.began()) {
    touch.capture();
    // While a finger spells a word, other touches are ignored. A finger that has selected at most one letter
    // doesn't count: it may belong to a hand that rests on the board.
    if (board.finger && board.path.size() > 1) return;
    board.finger = touch.id;
    clearPath();  // the last path may still be shown when the next word begins
    board.word.text("");
    board.allWords.remove();
    board.sheet.remove();
  }
  if (board.finger != touch.id) return;
  if (!touch.ended()) return selectTileAt(touch.x, touch.y);
  touch.release();
  board.finger.reset();
  checkWord();
}

Text label(const std::string& words, double x) {
  return run.add(text(words, {.size = 25, .colour = black})).at(x, centreY - 120);
}

}  // namespace

void initialize(const Effect& effect) {
  const auto letters = splitList(effect["board"], 1, 1);
  if (letters.size() != side * side)
    return print("Either board is empty or has less/more than 16 entry(letters).");
  beginGame(run);
  board = {};
  for (auto& word : splitList(effect["wordlist"], 2)) board.words.push_back({word});

  showGameBackground(run, effect, "search");
  auto area = run.add(rectangle(400, 400)).at(centreX, centreY + 70).alpha(0).touchableWhenClear();
  area.onTouch(touchBoard);
  board.lines = run.add(group());
  for (int i = 0; i < side * side; ++i) {
    board.tiles.push_back(
        addTile(run, letters[i], centreX + (i % side - 1.5) * 100, centreY + 75 + (i / side - 1.5) * 100));
    if (letters[i].empty() || letters[i] == " ") board.tiles.back().view.hide();
  }
  const double wordY = effect.has("quesText") ? 180 : 150;
  run.add(roundedRectangle(474, 78, 18)).at(centreX, wordY + 5).fill(black).alpha(0.24);
  run.add(roundedRectangle(474, 78, 18)).at(centreX, wordY).fill(Colour{0.75, 0.54, 0.3});
  run.add(roundedRectangle(450, 70, 10)).at(centreX, wordY);
  board.word = run.add(text("", {.size = 35, .colour = black})).at(centreX, wordY);
  label("Total Words: " + std::to_string(board.words.size()), 100);
  board.scoreText = label("Score: 0", canvasWidth - 100);
  onTouchUp(run.add(picture("Reader/assets/solve.png")).at(centreX, canvasHeight - 30), solve);
  if (effect.has("quesText")) addPaper(run, centreX, 100, 900, 56);
  showQuestion(run, effect, 860);
}

void removeItems() { run.end(); }

}  // namespace app::activities::cross_word_lib
