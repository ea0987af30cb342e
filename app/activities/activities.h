// The learning activities that the pages of books start by name. Each begins afresh above the page, and its
// `removeItems` takes it away again, whatever is going on. Each has a file of its name, but for the two with
// bubbles (bubbles.cpp).
#pragma once

#include "app/Reader/effect.h"

namespace app::activities {

using Reader::Effect;

// "Trace": write a letter or a number, or follow a shape, with a finger.
namespace sketchKitHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace sketchKitHandler

// "TraceFullPage": draw over a picture.
namespace drawFullPageHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace drawFullPageHandler

// "TraceTest": write a letter from star to star.
namespace traceTestHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace traceTestHandler

// "ConnectTheDots": join numbered dots, and a picture appears.
namespace connect_dots_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace connect_dots_lib

// "Identify": touch the colour, or the thing, that is asked for.
namespace LearnColorsHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace LearnColorsHandler

// "Counting": count balloons.
namespace LearnCountingHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace LearnCountingHandler

// Pop the bubbles that solve a sum. No page starts this one or the next by name.
namespace bubble_math_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace bubble_math_lib

// Pop the bubbles with more, or with less.
namespace more_less_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace more_less_lib

// "spellGamePlay": touch the letters that bounce about, and learn how a word is spelled.
namespace learnWordHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace learnWordHandler

// "SpellTest": spell a word from the letters that bounce about.
namespace testSpellHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace testSpellHandler

// "MemoryGame": find the pairs under covered tiles.
namespace MemoryGameHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace MemoryGameHandler

// "Scrabble": make words of a few letters.
namespace scrabble_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace scrabble_lib

// "CrossWord": find words among 16 letters.
namespace cross_word_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace cross_word_lib

// "SpotTheDifference": find what differs between two scenes.
namespace SpotTheDifferenceHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace SpotTheDifferenceHandler

// "Paint": colour a picture.
namespace paint_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace paint_lib

// "MagicPaint": rub, and a picture appears.
namespace magicPaint_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace magicPaint_lib

// "Puzzle": put a picture together.
namespace puzzle_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace puzzle_lib

// "CoordinatesGenerator", for authors: note the way of a letter.
namespace writeLetterCoordinatesGenerator {
void init(const Effect& effect);
void removeItems();
}  // namespace writeLetterCoordinatesGenerator

// "SpotTheDifferenceCoordinate", for authors: note what differs.
namespace SpotTheDifferenceCoordinates {
void init(const Effect& effect);
void removeItems();
}  // namespace SpotTheDifferenceCoordinates

}  // namespace app::activities
