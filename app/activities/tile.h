// What the two word boards share: their tiles, and the question above.
#pragma once

#include "app/activities/parts.h"

namespace app::activities {

struct Tile {
  Group view;
  Object wood;
  Text letter;
  bool isSelected = false;  // it is part of the word that is being made
};

inline Tile layTile(Run& run, const std::string& letter, double x, double y) {
  Tile tile{run.add(group()), picture(sketchKit / "letter_tile.png"),
            text(letter, {.size = 60, .colour = black, .bold = true})};
  tile.view.at(x, y);
  tile.wood.into(tile.view);
  tile.letter.y(-4).into(tile.view);
  return tile;
}

// As wide as the ground of its board has room for it.
inline void showQuestion(Run& run, const Effect& effect, double width) {
  if (!effect.has("quesText")) return;
  run.add(textWithin(effect["quesText"], {.size = 26, .colour = black}, width, 50)).at(centreX, 100);
}

}  // namespace app::activities
