// The page effect "quiz" asks one question of a book's quiz on a page of the book. It keeps no score: the
// child only learns whether the answer is right. For some types of questions, the answer also starts a page
// effect.
#pragma once

#include "app/Reader/effect.h"

namespace app::Reader::quizHandler {

void init(const Effect& effect);  // `xmlName` is the book's quiz file, `quesNum` the question in it
// Removes the question, if there is one, and stops the effect that the answer has started.
void removeItems();

}  // namespace app::Reader::quizHandler
