// Shared by the word games "Scrabble" and "CrossWord": letter tiles, and the question above the board.
#pragma once

#include "app/activities/parts.h"

namespace app::activities {

struct Tile {
  Group view;
  Object wood;
  Text letter;
  bool isSelected = false;  // part of the current word
};

inline Tile addTile(Run& run, const std::string& letter, double x, double y) {
  Tile tile{run.add(group()), picture(sketchKit / "letter_tile.png"),
            text(letter, {.size = 60, .colour = black, .bold = true})};
  tile.view.at(x, y);
  tile.wood.into(tile.view);
  tile.letter.y(-4).into(tile.view);
  return tile;
}

// Shows the book's question, if there is one. `width` is the free space on the game's background.
inline void showQuestion(Run& run, const Effect& effect, double width) {
  if (!effect.has("quesText")) return;
  run.add(textWithin(effect["quesText"], {.size = 26, .colour = black}, width, 50)).at(centreX, 100);
}

}  // namespace app::activities
