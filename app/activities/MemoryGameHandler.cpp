// Pairs under covered tiles. The child opens two tiles at a time, and only a pair stays open.

#include "app/Log.h"
#include "app/activities/activities.h"
#include "app/activities/parts.h"
#include "app/main.h"

namespace app::activities::MemoryGameHandler {
namespace {

struct Tile {
  Object cover;
  Text word;  // empty if the cover hides a picture
  int pair;
};

struct Game {
  std::vector<Tile> tiles;
  int pairsLeft = 0, trials = 0;
  std::optional<int> first;  // the open tile, until a second one is touched
  bool isTouchable = true;
  Timer coverTimer;
  Text result;
  Object solve;
};

Run run;
Game game;

// ---- The grid of tiles, by the number of pairs ----

struct Grid {
  double side;
  int columns;
  double x, y;  // of the first tile
  double gap;
  double questionTop, questionWidth;
};
constexpr double W = canvasWidth;
constexpr Grid grids[] = {
    {(W - 100) / 4.5, 3, W / 2 - 1.5 * (W - 100) / 4.5 + 60, 110 + (W - 100) / 9, 40, 40, W - 200},
    {W / 5.2, 4, W / 2 - 2 * W / 5.2 + 50, 130 + W / 10.4, 30, 55, W - 200},
    {(W - 100) / 6.5, 5, W / 2 - 2.5 * (W - 100) / 6.5 - 10, 170 + (W - 100) / 13, 40, 55, W - 200},
    {W / 7.2, 4, W / 2 - 1.5 * W / 7.2 - 50, 90 + W / 14.4, 30, 20, W - 250}};
constexpr int minPairs = 3, maxPairs = 6;
constexpr double resultWidth = 386, resultX = W - resultWidth / 2 - 10;  // beside the button "Show me"

// The colours of matched words. Both words of a pair get the same colour.
constexpr Colour colours[] = {{0.71, 0.57, 0}, {0.02, 0, 0.8},  {0, 0.45, 0.11}, {0, 0.21, 0.34},
                              {0.22, 0.21, 0}, {0.67, 0, 0.77}, {0, 0.42, 0.25}, {0.62, 0.16, 0},
                              {0.67, 0, 0},    {0, 0.33, 0.67}, {0, 1, 0},       {0.24, 0, 0.02}};

// ---- The game ----

void uncover(const Tile& tile, std::function<void()> then = {}) {
  move(tile.cover, {.xScale = 0.00001}, 200ms, {.then = [=] {
         tile.cover.hide();
         if (then) then();
       }});
}

void coverAgain(const Tile& tile) { move(tile.cover.show(), {.xScale = 1}, 200ms); }
bool isOpen(const Tile& tile) { return targetValues(tile.cover).xScale < 1; }  // also true while it opens

void disableSolve() {
  game.solve.alpha(0.5).onTouch([] {});
}

void celebrate() {
  StarEffect();
  Log::show("Hurray completed the puzzle.");
  const std::string trials = std::to_string(game.trials);
  const bool isPerfect = game.trials == int(game.tiles.size());
  game.result.text(isPerfect ? "Hurray completed the puzzle in " + trials + " trials - least possible trials"
                             : "You have completed the puzzle in " + trials + " trials");
  // The text can have three lines. At this scale, they fit on the paper behind the text.
  game.result.anchor(centre).x(resultX).scale(0.75);
  disableSolve();
}

void touchTile(int touched) {
  const Tile& tile = game.tiles[touched];
  // Two fingers can press the same tile. The tile opens when the first finger is lifted. Lifting the second
  // finger must not count as another touch.
  if (!game.isTouchable || isOpen(tile)) return;
  game.isTouchable = false;
  game.result.text("Number of trials : " + std::to_string(++game.trials));
  auto allowTouches = [] { game.isTouchable = true; };
  if (!game.first) {
    game.first = touched;
    return uncover(tile, allowTouches);
  }
  const int first = *std::exchange(game.first, {});
  const Tile& other = game.tiles[first];
  if (tile.pair != other.pair) {
    uncover(tile);
    game.coverTimer = run.after(500ms, [=] {
      coverAgain(tile);
      coverAgain(other);
      allowTouches();
    });
    return;
  }
  uncover(tile, allowTouches);
  Log::show("Right Tiles");
  for (auto& found : {tile, other}) found.word.colour(colours[first]);
  if (--game.pairsLeft == 0) celebrate();
}

void solve() {
  game.coverTimer.cancel();
  for (auto& tile : game.tiles) {
    uncover(tile);
    tile.word.colour(colours[tile.pair]);
  }
  disableSolve();
}

void addQuestion(const std::string& words, const Grid& grid) {
  const TextStyle style{.size = 25, .width = grid.questionWidth, .colour = black};
  const double wide = std::min(measure(words, {.size = style.size}).width, style.width);
  const double high = measure(words, style).height;
  addPaper(run, 100 + wide / 2, grid.questionTop + high / 2, wide + 40, high + 10);
  run.add(text(words, style)).anchor(topLeft).at(100, grid.questionTop);
}

void addTile(const std::string& item, int pair, const Path& cover, double side, double x, double y) {
  const int index = int(game.tiles.size());
  run.add(roundedRectangle(side - 10, side - 10, 20)).at(x, y).stroke(Colour{0.79, 0.6, 0.35}, 4);
  Text word;
  if (item.find("png", 1) != item.npos)
    run.add(picture(effectFile(item), side, side)).at(x, y);
  else
    word =
        run.add(textWithin(item, {.size = 30, .colour = black, .bold = true}, side - 16, side - 16)).at(x, y);
  auto lid = run.add(picture(cover, side, side)).at(x, y);
  onTouchUp(lid, [=] { touchTile(index); });
  game.tiles.push_back({lid, word, pair});
}

}  // namespace

void init(const Effect& effect) {
  const auto items1 = splitList(effect["objects1"]), items2 = splitList(effect["objects2"]);
  const int pairs = int(items1.size());
  if (pairs < minPairs || pairs > maxPairs || items2.size() != items1.size())
    return Log::show("MemoryGame needs two lists of 3 to 6 items each");
  beginGame(run);
  game = {.pairsLeft = pairs};
  const Grid& grid = grids[pairs - minPairs];

  showGameBackground(run, effect, "pairs");
  if (effect.has("quesText")) addQuestion(effect["quesText"], grid);
  addPaper(run, resultX, 627, resultWidth, 90);
  game.result = run.add(text("Number of trials : 0",
                             {.size = 30, .width = resultWidth, .colour = black, .align = Align::centre}));
  game.result.at(resultX, 626);
  game.solve = run.add(picture("Reader/assets/solve.png")).anchor(bottom).at(centreX, canvasHeight - 15);
  onTouchUp(ignoreAccidentalTaps(game.solve), solve);

  std::vector<std::string> items = items1;
  items.insert(items.end(), items2.begin(), items2.end());
  for (int i = 0; i < 4 * pairs; ++i)
    std::swap(items[random(1, 2 * pairs) - 1], items[random(1, 2 * pairs) - 1]);

  const Path cover = "Reader/assets/hide_tile_" + std::to_string(random(1, 4)) + ".png";
  const double step = grid.side + grid.gap;
  for (int i = 0; i < 2 * pairs; ++i) {
    int pair = 0;
    while (items[i] != items1[pair] && items[i] != items2[pair]) ++pair;
    addTile(items[i], pair, cover, grid.side, grid.x + i % grid.columns * step,
            grid.y + i / grid.columns * step);
  }
}

void removeItems() {
  run.end();
  game = {};
}

}  // namespace app::activities::MemoryGameHandler
