// The learning activities, which the page effects of a book start by name. An activity is shown above the
// page, and `removeItems` can end it at any time. Each has a source file of its name, except the two bubble
// games, which share bubbles.cpp.
#pragma once

#include "app/Reader/effect.h"

namespace app::activities {

using Reader::Effect;

// "Trace": trace a letter, a number or a shape with a finger.
namespace sketchKitHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace sketchKitHandler

// "TraceFullPage": draw over a picture.
namespace drawFullPageHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace drawFullPageHandler

// "TraceTest": trace a letter from star to star.
namespace traceTestHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace traceTestHandler

// "ConnectTheDots": connect numbered dots to reveal a picture.
namespace connect_dots_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace connect_dots_lib

// "Identify": touch the colour or the object that is asked for.
namespace LearnColorsHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace LearnColorsHandler

// "Counting": count balloons.
namespace LearnCountingHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace LearnCountingHandler

// Pop the bubbles that solve a sum. No page effect starts this activity or the next one.
namespace bubble_math_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace bubble_math_lib

// Pop the bubbles with a larger, smaller or equal number.
namespace more_less_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace more_less_lib

// "spellGamePlay": learn to spell a word by touching its bouncing letters.
namespace learnWordHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace learnWordHandler

// "SpellTest": spell a word with bouncing letters.
namespace testSpellHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace testSpellHandler

// "MemoryGame": find the pairs under covered tiles.
namespace MemoryGameHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace MemoryGameHandler

// "Scrabble": make words from a few letters.
namespace scrabble_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace scrabble_lib

// "CrossWord": find words among 16 letters.
namespace cross_word_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace cross_word_lib

// "SpotTheDifference": find the differences between two scenes.
namespace SpotTheDifferenceHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace SpotTheDifferenceHandler

// "Paint": colour a picture.
namespace paint_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace paint_lib

// "MagicPaint": rub a cover away to reveal a picture.
namespace magicPaint_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace magicPaint_lib

// "Puzzle": a jigsaw puzzle.
namespace puzzle_lib {
void initialize(const Effect& effect);
void removeItems();
}  // namespace puzzle_lib

// "CoordinatesGenerator", a tool for authors: record the points of a letter's strokes.
namespace writeLetterCoordinatesGenerator {
void init(const Effect& effect);
void removeItems();
}  // namespace writeLetterCoordinatesGenerator

// "SpotTheDifferenceCoordinate", a tool for authors: record the positions of the differences.
namespace SpotTheDifferenceCoordinates {
void init(const Effect& effect);
void removeItems();
}  // namespace SpotTheDifferenceCoordinates

}  // namespace app::activities
