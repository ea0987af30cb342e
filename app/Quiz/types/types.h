// The types of questions: each draws itself, for answering and for review, and counts what is right.
#pragma once

#include "app/Quiz/sheet.h"

namespace app::Quiz {

using DrawsType = void(const Sheet&);
using ScoresType = Score(const Question&);

DrawsType drawSingleAnswer, drawMultipleAnswer, drawTrueFalse;  // choices.cpp
ScoresType scoreSingleAnswer, scoreMultipleAnswer, scoreTrueFalse;
DrawsType drawSequence, drawPairs;  // rows.cpp
ScoresType scoreSequence, scorePairs;
DrawsType drawBlanks;  // blanks.cpp
ScoresType scoreBlanks;
DrawsType drawLists;  // lists.cpp
ScoresType scoreLists;
DrawsType drawHotspot;  // tiles.cpp
ScoresType scoreHotspot;
int rightTile(const Question& question);  // 0: there is none
DrawsType drawPlaces;                     // places.cpp
ScoresType scorePlaces;

}  // namespace app::Quiz
