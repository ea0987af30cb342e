// The child makes words from up to six letters. Each word to find has a row of empty squares, in
// which it appears when the child has made it.
#include <algorithm>

#include "app/activities/activities.h"
#include "app/activities/tile.h"
#include "app/look.h"
#include "app/main.h"

namespace app::activities::scrabble_lib {
namespace {

constexpr double boardY = canvasHeight - 120, wordY = canvasHeight - 230;
constexpr Colour brown{0.7, 0.55, 0.35}, sand{0.97, 0.87, 0.68}, leaf{0.65, 0.87, 0.55};
constexpr std::size_t maxLetters = 6, rows = 6, maxWords = 3 * rows;

struct Cell {
  Object square;
  Text letter;
};
struct Word {
  std::string text;
  std::vector<Cell> cells;
  bool isFound = false;
};

struct Board {
  std::vector<Tile> tiles;
  std::vector<Word> words;
  std::string word;  // the letters laid so far
  int laid = 0, score = 0;
  bool isSolved = false;
  Text scoreText;
  Group message;
  Timer messageTimer;
};

Run run;
Board board;

double columnX(double column) { return centreX - double(board.tiles.size()) * 50 + 50 + 100 * column; }

// ---- Messages ----

void dismissMessage() {
  board.messageTimer.cancel();
  board.message.remove();
}

void show(const std::string& message, Ms time) {
  dismissMessage();
  constexpr double widest = 600;  // fits between the labels "Total Words" and "Score"
  TextStyle style{.size = 25, .colour = black, .align = Align::centre};
  if (measure(message, style).width > widest) style.width = widest;
  board.message = run.add(group());
  board.message.at(centreX, wordY);
  Text words = text(message, style);
  roundedRectangle(words.width() + 20, words.height() + 10, 10).stroke(grey(0.4), 3).into(board.message);
  words.into(board.message);
  animateScale(board.message, 0.5, 1, 200ms);
  board.messageTimer = run.after(time + 200ms, dismissMessage);
}

// ---- Laying a word ----

void layLetter(Tile& tile) {
  if (tile.isSelected || board.isSolved) return;
  tile.isSelected = true;
  board.word += tile.letter.text();
  move(tile.view, {.x = columnX(board.laid++), .y = wordY}, 500ms, {.easing = backOut});
}

void clearWord() {
  for (std::size_t i = 0; i < board.tiles.size(); ++i) {
    if (!std::exchange(board.tiles[i].isSelected, false)) continue;
    move(board.tiles[i].view, {.x = columnX(double(i)), .y = boardY}, 150ms * double(i + 1),
         {.easing = quadIn});
  }
  board.word.clear();
  board.laid = 0;
}

void reveal(Word& word) {
  word.isFound = true;
  for (auto& cell : word.cells) {
    for (const Object& part : {cell.square, Object(cell.letter.show())}) pulse(part.toFront(), 1.5, 400ms);
  }
}

void enterWord() {
  const std::string quoted = "\"" + board.word + "\"";
  const auto found = std::ranges::find(board.words, board.word, &Word::text);
  if (found != board.words.end() && !found->isFound) {
    reveal(*found);
    board.scoreText.text("Score: " + std::to_string(++board.score));
    pulse(board.scoreText);
    show("Great Job! " + quoted + " is the correct word.", 3000ms);
  } else if (found != board.words.end()) {
    show("You have already identified this word - " + quoted + ". Please try another word ...", 4000ms);
  } else if (!board.word.empty()) {
    show("Sorry ! The word " + quoted + " is not in the word list. Please try another word ...", 4000ms);
  }
  if (board.score == int(board.words.size())) StarEffect();
  clearWord();
}

void solve() {
  board.isSolved = true;
  for (auto& word : board.words)
    for (auto& cell : word.cells) {
      cell.letter.colour(word.isFound ? Colour{0.1, 0.6, 0.1} : Colour{0.66, 0.08, 0.06}).show();
      if (!word.isFound) cell.square.fill(sand);  // for children who can't tell green from red
    }
}

// ---- The board ----

void button(const char* name, double x, Colour colour, std::function<void()> act) {
  run.add(roundedRectangle(136, 66, 22)).at(x, boardY + 4).fill(look::ink).alpha(0.5);
  auto box = run.add(roundedRectangle(130, 60, 20)).at(x, boardY).fill(colour).stroke(white, 3);
  onTouchUp(box, [=] {
    if (!board.isSolved) act();
  });
  run.add(text(name, {.size = 40, .colour = look::ink})).at(x, boardY);
}

Text label(const std::string& words, double x) {
  return run.add(text(words, {.size = 25, .colour = black})).at(x, wordY);
}

// Returns the scale of the cells: 1, or up to 2 if there are only a few short words.
double cellScale() {
  constexpr double across = 290, down = 264;  // the size of a column
  std::size_t longest = 1;
  for (auto& word : board.words) longest = std::max(longest, characters(word.text).size());
  const auto inColumn = std::min(board.words.size(), rows);
  return std::clamp(std::min(across / (45. * double(longest) - 5), down / (45. * double(inColumn) - 5)), 1.,
                    2.);
}

void addRows() {
  if (board.words.size() > maxWords) return print("Can't take wordList greater than 18.");
  const double scale = cellScale(), side = 40 * scale, step = 45 * scale;
  for (std::size_t i = 0; i < board.words.size(); ++i) {
    double x = 80 + side / 2 + 300. * double(i / rows), y = 130 + side / 2 + step * double(i % rows);
    for (auto& letter : characters(board.words[i].text)) {
      auto square = run.add(roundedRectangle(side, side, 4 * scale)).at(x, y).stroke(brown, 2);
      Text shown = run.add(text(letter, {.size = 30 * scale, .colour = black})).at(x, y).hide();
      board.words[i].cells.push_back({square, shown});
      x += step;
    }
  }
}

void addTiles(const std::vector<std::string>& letters) {
  board.tiles.resize(letters.size());
  for (std::size_t i = 0; i < letters.size(); ++i) {
    Tile& tile = board.tiles[i] = addTile(run, letters[i], columnX(double(i)), boardY);
    tile.view.onTouch([&tile](const Touch& touch) {
      if (touch.began()) {
        touch.capture();
        dismissMessage();
      } else if (touch.ended() && touch.isCaptured()) {
        touch.release();
        if (touch.phase == Phase::ended) layLetter(tile);
      }
    });
  }
}

}  // namespace

void initialize(const Effect& effect) {
  auto letters = splitList(effect["board"], 1, 1), words = splitList(effect["wordlist"], 2);
  if (letters.empty() || words.empty()) return print("OOPS.... Either board/wordList or both got nil value.");
  if (letters.size() > maxLetters) return print("Can't take more than 6 letters.");
  beginGame(run);
  board = {};
  shuffle(letters);
  std::ranges::sort(words);
  for (auto& word : words) board.words.push_back({word});

  showGameBackground(run, {}, "maker");
  if (words.size() <= rows) run.add(picture(sketchKit / "grounds/maker_friends.png")).at(668, 270);
  addTiles(letters);
  button("Clear", 100, sand, clearWord);
  button("Enter", canvasWidth - 100, leaf, enterWord);
  label("Total Words: " + std::to_string(words.size()), 100);
  board.scoreText = label("Score: 0", canvasWidth - 100);
  const Object solveButton = run.add(picture("Reader/assets/solve.png")).at(centreX, canvasHeight - 30);
  onTouchUp(ignoreAccidentalTaps(solveButton), solve);
  showQuestion(run, effect, 840);
  addRows();
}

void removeItems() { run.end(); }

}  // namespace app::activities::scrabble_lib
