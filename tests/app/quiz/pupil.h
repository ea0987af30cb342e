// Opens a classroom quiz with these questions:
//   Pupil anna(R"(<q type="TrueFalse"> ... </q>)");
//   anna.start();
#pragma once

#include "app/start.h"
#include "tests/app/quiz/asset.h"
#include "tests/app/stub_screens.h"
#include "tests/support/app.h"

struct Pupil : App {
  explicit Pupil(const std::string& questions, const std::string& time = "")
      : App({.script = [=] {
          app::startApp();
          stubScreens({"topic_contents_layout"});
          EXPECT_TRUE(engine::writeFile(engine::documents / "frogs/quiz.xml",
                                        "<quiz " + time + ">" + questions + "</quiz>"));
          app::folderName = "frogs/quiz.xml";
          engine::goTo("Quiz.quiz_main");
        }}) {}

  // Touches the start button, and waits until the first question is shown.
  void start() {
    advance(engine::Ms(1200));
    touch(430, 606);
    advance(engine::Ms(4100));
  }
  void next() { turn("next_button1"); }
  void previous() { turn("prev_button1"); }
  void submit() { touch(quizAsset("submit_button")); }
  void review() {
    advance(engine::Ms(2000));
    touch(430, 606);
    advance(engine::Ms(4100));
  }
  bool showsAsset(const std::string& name) { return shows(quizAsset(name)); }
  int count(const std::string& name) {  // the visible pictures with this name
    auto found = findAll(quizAsset(name));
    return int(std::ranges::count(found, true, &ObjectSnapshot::onScreen));
  }

 private:
  void turn(const std::string& button) {
    touch(quizAsset(button));
    advance(engine::Ms(1100));
  }
};
