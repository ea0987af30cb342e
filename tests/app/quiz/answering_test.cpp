// Answering questions of several types. Most of their pictures are missing, but children can still answer.
#include <QCoreApplication>
#include <QInputMethodQueryEvent>

#include "app/Quiz/quiz_main/parts.h"
#include "engine/text/typing.h"
#include "tests/app/quiz/pupil.h"
#include "tests/app/reader/book.h"

using namespace engine;

namespace {

// Shows a question of this type in the classroom's quiz.
struct Answering : Pupil {
  Answering(const std::string& type, const std::string& answers, const std::string& time = "")
      : Pupil("<q type='" + type + "'><a text='?'/><b>" + answers + "</b></q><q/>", time) {
    start();
  }
  std::vector<int> numbers() {  // of the answer; empty if there is none yet
    return run([]() -> std::vector<int> {
      auto& answer = app::Quiz::quiz_main::session.questions[0].answer;
      return answer.attempted ? answer.numbers : std::vector<int>();
    });
  }
  Texts texts() {
    return run([]() -> Texts { return app::Quiz::quiz_main::session.questions[0].answer.texts; });
  }
  void leaveAndComeBack() {
    next();
    previous();
  }
};
using Numbers = std::vector<int>;
// The classroom's quiz shows each question on a carriage of a train. The buttons are below the carriage's
// floor, which is at this height.
constexpr double endOfCarriage = 600;

const std::string three = R"(<i image="a" correct="1"/><i image="b" correct="2"/><i image="c" correct="3"/>)";

}  // namespace

TEST(QuizAnswer, PicturesSwapSlots) {
  struct {
    const char* type;
    std::string answers;
    double x, step, y;
  } rows[] = {{"SequenceArrange", three, 256, 180, 342},
              {"MatchingPairs", "<l>" + three + "</l><l>" + three + "</l>", 134, 200, 442}};
  for (auto& row : rows) {
    Answering anna(row.type, row.answers);
    auto pointInSlot = [&](int slot) { return std::pair(row.x + row.step * (slot - 1) + 5, row.y); };
    anna.drag({pointInSlot(1), {pointInSlot(1).first + 20, 100}});
    EXPECT_EQ(anna.numbers(), Numbers()) << row.type;
    anna.drag({pointInSlot(1), pointInSlot(2), pointInSlot(3), {1000, 600}});
    EXPECT_EQ(anna.numbers(), (Numbers{3, 1, 2})) << row.type;
    anna.leaveAndComeBack();
    anna.drag({pointInSlot(3), pointInSlot(2)});
    EXPECT_EQ(anna.numbers(), (Numbers{2, 1, 3})) << row.type;
    anna.submit();
    anna.review();
    EXPECT_EQ(anna.count("wrong"), 2) << row.type;
  }
}

TEST(QuizAnswer, SmallPicturesSwapSlots) {
  Answering anna("SequenceArrange", three);
  for (auto name : {"a", "b", "c"}) anna.write("documents/frogs/"s + name, dot());
  anna.leaveAndComeBack();
  anna.drag({{256, 342}, {436, 342}});
  EXPECT_EQ(anna.numbers(), (Numbers{2, 1, 3}));
}

TEST(QuizAnswer, PicturesAreBesideTheQuizOrInAnotherFolder) {
  Answering anna("SequenceArrange", R"(<i image="frog" correct="1"/><i image="ponds/pond" correct="2"/>)");
  anna.write("documents/frogs/frog", dot());
  anna.write("documents/ponds/pond", dot());
  anna.leaveAndComeBack();
  EXPECT_TRUE(anna.shows("frogs/frog"));
  EXPECT_TRUE(anna.shows("ponds/pond"));
}

TEST(QuizAnswer, ItemsSwapPlacesWithBoxes) {
  Answering anna("DragAndDrop", R"(<l><t tileX="400" tileY="300"/><t tileX="600" tileY="300"/></l>
                               <l><i correctX="400" correctY="300"/><i correctX="600" correctY="300"/></l>)");
  anna.drag({{154, 239}, {500, 500}});
  EXPECT_EQ(anna.numbers(), Numbers());
  anna.drag({{154, 239}, {620, 310}});
  EXPECT_EQ(anna.numbers(), (Numbers{4, 2, 3, 1}));
  anna.leaveAndComeBack();
  anna.drag({{600, 300}, {400, 300}});
  EXPECT_EQ(anna.numbers(), (Numbers{3, 2, 4, 1}));

  // An alert cancels the touch, so the dragged picture isn't dropped.
  anna.finger(1, Phase::began, 154, 359);
  anna.finger(1, Phase::moved, 600, 300);
  anna.key("back");
  anna.pressAlert("NO");
  EXPECT_EQ(anna.numbers(), (Numbers{3, 2, 4, 1}));

  anna.drag({{400, 300}, {620, 310}});
  anna.submit();
  anna.review();
  for (auto& band : anna.findAll("rounded rectangle"))
    EXPECT_FALSE(band.width == 150 && band.alpha > 0.5) << "an opaque band would hide the picture";
}

TEST(QuizAnswer, ListsOpenOneAtATime) {
  Answering anna("MultipleChoiceDropdown",
                 R"(<optionbox><o text="a"/><o text="b"/></optionbox><ques/><ques/><ques/>
                                          <optionbox><o text="c"/><o text="d"/></optionbox>)");
  const double first = 204, second = 484;
  anna.touch(200, first);
  anna.touch(200, second);
  EXPECT_TRUE(anna.shows("b"));
  EXPECT_FALSE(anna.shows("d"));
  anna.touch(200, first);
  EXPECT_TRUE(anna.shows("b")) << "a double tap opens the list";
  anna.advance(1s);
  anna.touch(200, first);
  EXPECT_FALSE(anna.shows("b"));
  anna.touch(200, second);
  anna.touch("d");
  EXPECT_EQ(anna.numbers(), (Numbers{0, 2}));
  anna.touch(200, first);
  anna.leaveAndComeBack();
  EXPECT_FALSE(anna.shows("b"));
  EXPECT_TRUE(anna.shows("d"));
}

TEST(QuizAnswer, TenOptionsFitOnTheScreen) {
  for (std::string option : {"<o image='a'/>", "<o text='a'/>"}) {
    std::string ten;
    for (int i = 0; i < 10; ++i) ten += option;
    Answering anna("MultipleChoiceMultipleAnswer", ten);
    const auto boxes = anna.findAll(quizAsset("square_blank"));
    EXPECT_EQ(boxes.size(), 10u);
    for (auto& box : boxes)
      EXPECT_TRUE(box.bounds.right < canvasWidth && box.bounds.bottom < endOfCarriage) << option;
  }
}

TEST(QuizAnswer, ManyRowsFitAboveTheButtons) {
  const std::string above = "<ques/><ques/><ques/><ques/><ques/><ques/><ques/>";
  for (auto [type, last] :
       {std::pair("FillInBlank", "<blankbox correct='frog'/>"),
        {"MultipleChoiceDropdown", "<optionbox correct='a'><o image='a'/></optionbox>"}}) {
    Answering anna(type, above + last);
    anna.submit();
    anna.review();
    EXPECT_LT(anna.find(quizAsset("wrong")).bounds.bottom, endOfCarriage) << type;
  }
}

TEST(QuizAnswer, ListsStayOnTheScreen) {
  Answering anna("MultipleChoiceDropdown",
                 R"(<ques/><ques/><ques/><ques/><ques/>
                <optionbox><o text="a"/><o text="b"/><o text="c"/><o text="d"/><o text="last"/></optionbox>)");
  anna.touch("Tap & Select");
  EXPECT_LE(anna.find("last").bounds.bottom, canvasHeight);
  anna.touch("last");
  EXPECT_EQ(anna.numbers(), Numbers{5});
}

TEST(QuizAnswer, IncludesTextThatIsStillBeingTyped) {
  Answering anna("FillInBlank", R"(<blankbox correct="frog"/><ques/><blankbox correct="toad"/>)",
                 "timeduration='1'");
  anna.touch(200, 204);
  EXPECT_EQ(anna.run([] {
    QInputMethodQueryEvent asked(Qt::ImHints);
    QCoreApplication::sendEvent(typingTarget(), &asked);
    return asked.value(Qt::ImHints).toInt() & (Qt::ImhNoPredictiveText | Qt::ImhNoAutoUppercase);
  }),
            Qt::ImhNoPredictiveText)
      << "word suggestions of the keyboard would add a space";
  anna.type("frog");
  anna.leaveAndComeBack();
  anna.touch(200, 386);  // this field is empty, although its stored text is a space
  anna.key("enter");
  EXPECT_TRUE(anna.run([] { return typingTarget() == nullptr; }))
      << "an on-screen keyboard would cover the buttons";
  anna.touch(200, 386);
  anna.type("toad");
  EXPECT_EQ(anna.texts(), (Texts{"frog", " ", "toad"}));
  anna.advance(60s);
  EXPECT_TRUE(anna.showsAsset("board_review"));
  anna.review();
  EXPECT_TRUE(anna.shows("Status : CORRECT"));
}

TEST(QuizAnswer, IsTheLastTouchedTile) {
  Answering anna("Hotspot", R"(<t tileX="300" tileY="300" correct="yes"/><t tileX="600" tileY="300"/>)");
  // The question's text is in front of the picture, so even a large picture doesn't cover it.
  EXPECT_GT(anna.find("1. ?").order, anna.find("rounded rectangle").order);
  anna.touch(600, 300);
  anna.touch(300, 300);
  EXPECT_EQ(anna.numbers(), Numbers{1});
  EXPECT_EQ(anna.find(quizAsset("blue_box")).x, 300);
  anna.submit();
  anna.review();
  anna.touch(600, 300);
  EXPECT_EQ(anna.numbers(), Numbers{1});
}
