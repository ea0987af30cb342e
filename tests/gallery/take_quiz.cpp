// Runs a classroom quiz without answering, and saves pictures of each question in the quiz and in the review:
// take_quiz QUIZ FOLDER. QUIZ is the name of one of our quizzes, the path of a quiz's package (a .zip file),
// or an XML file next to its pictures. The pictures are saved in FOLDER.
#include <filesystem>
#include <fstream>
#include <iostream>

#include "app/start.h"
#include "engine/paint/surface.h"
#include "tests/gallery/package.h"
#include "tests/support/inside.h"

using namespace engine;
namespace files = std::filesystem;

namespace {

files::path folder;

void save(const std::string& name) { std::ofstream(folder / (name + ".png")) << pngOf(screenPixels(1)); }

// Touches a control that shows the picture `asset`. Returns false if no such control is visible.
bool touch(const std::string& asset) {
  for (auto& seen : inside::allObjects()) {
    if (!seen.onScreen || !seen.content.starts_with("Quiz/quiz_asset/" + asset)) continue;
    inside::touch((seen.bounds.left + seen.bounds.right) / 2, (seen.bounds.top + seen.bounds.bottom) / 2);
    return true;
  }
  return false;
}

void saveQuestions(const std::string& name) {
  int number = 1;
  do {
    inside::settle(1100ms);
    save(name + std::to_string(number++));
  } while (touch("next_button1"));
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) return std::cerr << "take_quiz QUIZ FOLDER\n", 1;
  const files::path quiz = builtPackage(argv[1], "quizzes");
  if (!files::exists(quiz)) return std::cerr << "There is no quiz " << quiz << "\n", 1;
  folder = argv[2];
  files::create_directories(folder);
  const auto home = files::temp_directory_path() / ("storymint-quiz-" + std::to_string(getpid()));
  const auto quizFolder = home / "documents/quiz";
  files::create_directories(quizFolder);
  if (quiz.extension() == ".xml")
    files::copy(files::absolute(quiz).parent_path(), quizFolder, files::copy_options::recursive);
  else
    files::copy_file(quiz, quizFolder / "quiz.zip");

  inside::begin({.folder = home, .script = app::startApp});
  unzip(documents / "quiz/quiz.zip", documents / "quiz", [](bool) {});
  inside::settle();
  for (auto& entry : files::recursive_directory_iterator(quizFolder))
    if (entry.path().extension() == ".xml")
      app::folderName = files::relative(entry.path(), home / "documents");
  goTo("Quiz.quiz_main");

  inside::settle(1500ms);
  save("start");
  touch("start_button");
  inside::settle(4s);
  saveQuestions("question");
  touch("submit_button");
  inside::settle(2s);
  save("result");
  touch("review_button");
  inside::settle(4s);
  saveQuestions("review");
  for (auto& error : inside::takeErrors()) std::cerr << error << "\n";
  files::remove_all(home);
}
