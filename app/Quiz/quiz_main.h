// The classroom's quiz, presented as a train ride. Before it is opened, two global variables have to be set:
// `folderName` to the quiz file, and `quizPath` to the path of the quiz's package on the web server.
#pragma once

namespace app::Quiz::quiz_main {

void create();
void exit();

}  // namespace app::Quiz::quiz_main
