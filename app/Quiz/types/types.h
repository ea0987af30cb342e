// The types of questions. Each has a function that draws it, for answering or review, and one for its score.
#pragma once

#include "app/Quiz/sheet.h"

namespace app::Quiz {

using DrawFunction = void(const Sheet&);
using ScoreFunction = Score(const Question&);

DrawFunction drawSingleAnswer, drawMultipleAnswer, drawTrueFalse;  // choices.cpp
ScoreFunction scoreSingleAnswer, scoreMultipleAnswer, scoreTrueFalse;
DrawFunction drawSequence, drawPairs;  // rows.cpp
ScoreFunction scoreSequence, scorePairs;
DrawFunction drawBlanks;  // blanks.cpp
ScoreFunction scoreBlanks;
DrawFunction drawLists;  // lists.cpp
ScoreFunction scoreLists;
DrawFunction drawHotspot;  // tiles.cpp
ScoreFunction scoreHotspot;
int rightTile(const Question& question);  // the right tile's number, from 1; 0 if no tile is right
DrawFunction drawPlaces;                  // places.cpp
ScoreFunction scorePlaces;

}  // namespace app::Quiz
