// The classroom's quiz, on a train: a course enters it with the quiz's file in `folderName`, and with
// `quizPath`, where its package is to be had.
#pragma once

namespace app::Quiz::quiz_main {

void create();
void exit();

}  // namespace app::Quiz::quiz_main
