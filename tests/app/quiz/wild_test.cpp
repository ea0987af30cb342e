// Random touches, leaving at any moment, and malformed quizzes.
#include "tests/app/wild.h"
#include "engine/screens/alert.h"
#include "tests/app/quiz/pupil.h"
#include "tests/app/reader/book.h"

using namespace engine;

namespace {

// A hundred questions of all types, some with missing or invalid parts.
std::string hundredQuestions() {
  const std::string items =
      R"(<i image="a" text="a" correct="2"/><i text="b" correct="1" tileX="x"/><i correct="-1"/>)";
  const std::string rows =
      R"(<ques text="a"/><blankbox correct="a"/><optionbox correct="a"><o text="a"/><o/></optionbox><odd/>)";
  const std::string answers[] = {items, rows, "<l>" + items + "</l><l>" + items + "</l>", "",
                                 "<l/><l>" + items + "</l>"};
  const char* types[] = {"MultipleChoiceSingleAnswer",
                         "MultipleChoiceMultipleAnswer",
                         "TrueFalse",
                         "SequenceArrange",
                         "MatchingPairs",
                         "FillInBlank",
                         "MultipleChoiceDropdown",
                         "Hotspot",
                         "DragAndDrop",
                         "ToddlerQuiz",
                         "Riddle"};
  std::string all;
  for (int i = 0; i < 100; ++i)
    all += "<q type='"s + types[i % 11] +
           "'><a text='?' image='b' snd='c'/><b correct='1' tileScaleX='1' feedback=''>" + answers[i % 5] +
           "</b></q>";
  return all + "<q/>";
}

}  // namespace

TEST(QuizTrain, WithstandsRandomTouches) {
  Pupil anna(hundredQuestions(), "timeduration='3'");
  const char* minutes = std::getenv("WILD_MINUTES");
  for (int round = 0; round < (minutes ? 60 * std::atoi(minutes) : 3); ++round)
    anna.run(
        [](int round) {
          seedRandom(round);
          goTo("Quiz.quiz_main");
          for (int i = 0; i < 150; ++i) {
            touchSomething();
            if (random(1, 20) > 1) continue;
            inside::press({.name = "escape"});
            pressAlert(0);
          }
        },
        round);
  anna.run([] { goTo("topic_contents_layout"); });
  EXPECT_TRUE(anna.findAll().empty());
}

TEST(PageQuiz, WithstandsRandomTouches) {
  std::string places, pages;
  for (int number = 1; number <= 22; ++number) {
    places += R"(<p><f x="10" y="10" w="1004" h="1004"/></p>)";
    pages += "<p><f><s><sound><e effectName='quiz' effectType='page' xmlName='ask.xml' quesNum='" +
             std::to_string(number) + "'/></sound></s></f></p>";
  }
  Reading ben({{"coordinates.xml", "<b>" + places + "</b>"},
               {"output.xml", "<b>" + pages + "</b>"},
               {"ask.xml", "<quiz>" + hundredQuestions() + "</quiz>"}});
  ben.openFrame();
  ben.run([] {
    for (int i = 0; i < 500; ++i) {
      touchSomething();
      if (currentScreen() != "Reader.simple_reader") goTo("Reader.simple_reader");
    }
    goTo("topic_contents_layout");
  });
  EXPECT_TRUE(ben.findAll().empty());
}

TEST(QuizTrain, CanBeLeftAtAnyMoment) {
  Pupil anna(R"(<q type="TrueFalse"><a/><b correct="a"><o text="a"/></b></q><q/>)", "timeduration='1'");
  struct {
    Ms wait;
    double x, y;
  } touches[] = {{1200ms, 430, 606},   // Start
                 {4100ms, 174, 264},   // the answer
                 {0ms, 962, 640},      // Next
                 {1100ms, 512, 645},   // Finish: stars fly to the result board
                 {1000ms, 430, 606}};  // Look: shows the answers again
  for (std::size_t count = 0; count <= std::size(touches); ++count) {
    SCOPED_TRACE(count);
    anna.run([] { goTo("Quiz.quiz_main"); });
    for (std::size_t i = 0; i < count; ++i) {
      anna.advance(touches[i].wait);
      anna.touch(touches[i].x, touches[i].y);
    }
    anna.advance(300ms);
    anna.run([] { goTo("topic_contents_layout"); });
    EXPECT_TRUE(anna.findAll().empty());
    anna.advance(20ms);
    EXPECT_TRUE(anna.run([]() -> bool { return !timeUntilDue() && allPlaying().empty(); }));
  }
}
