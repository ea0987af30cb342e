// One question of a book's quiz, on its page: the page effect "quiz". It keeps no score; what a child gets is
// the verdict, and a page effect as a reward.
#pragma once

#include "app/Reader/effect.h"

namespace app::Reader::quizHandler {

void init(const Effect& effect);  // `xmlName` is the book's quiz file, `quesNum` the question in it
void removeItems();               // and its reward; also when nothing is there

}  // namespace app::Reader::quizHandler
