// The classroom's quiz, in which each question comes on a carriage of a train. Tests it from the start board
// to the result and the review of all questions.
#include "tests/app/quiz/pupil.h"

using namespace engine;

namespace {

const std::string moo = R"(<q type="MultipleChoiceSingleAnswer" marksAlloted="2"><a text="Who says moo?"/>
  <b correct="1" feedback="Cows do./nAll day long."><o text="Cow"/><o text="Duck"/></b></q>)";
const std::string wings = R"(<q type="MultipleChoiceMultipleAnswer"><a text="Who can fly?"/>
  <b><o text="Bee" correct=""/><o text="Cow"/><o text="Duck" correct=""/></b></q>)";
const std::string whale = R"(<q type="TrueFalse"><a text="A whale is a fish."/>
  <b correct="False"><o text="True"/><o text="False"/></b></q>)";
const std::string nonsense = R"(<q type="Riddle" marksAlloted="1"><a text="?"/><b/></q>)";

// Returns the texts on the result board: the numbers of unattempted, right, wrong and all questions, the
// marks obtained and allotted, and the grade.
Texts result(App& app) {
  Texts found;
  for (auto [x, y] :
       {std::pair(396, 368), {396, 408}, {396, 448}, {396, 488}, {542, 402}, {542, 446}, {430, 246}})
    for (auto& object : app.findAll())
      if (object.x == x && object.y == y && object.visible) found.push_back(object.content);
  return found;
}

}  // namespace

TEST(QuizTrain, AsksAllQuestionsAndReviewsThem) {
  Pupil anna(moo + wings + whale + nonsense);
  anna.advance(1200ms);
  EXPECT_TRUE(anna.shows("Total Questions: 4"));
  anna.start();
  EXPECT_TRUE(anna.shows("1. Who says moo?"));
  EXPECT_TRUE(anna.shows("Marks Alloted : 2"));
  EXPECT_FALSE(anna.showsAsset("prev_button1"));
  anna.touch(174, 254);
  anna.next();
  anna.touch(174, 254);
  anna.touch(174, 334);
  anna.touch(174, 334);  // the second touch on "Cow" removes its mark
  anna.previous();
  EXPECT_TRUE(anna.showsAsset("circle_marked"));
  anna.next();
  EXPECT_EQ(anna.count("square_marked"), 1);
  anna.next();
  anna.next();
  EXPECT_FALSE(anna.showsAsset("next_button1"));

  anna.submit();

  EXPECT_EQ(result(anna), (Texts{"1", "1", "1", "4", "5", "13", "D"}));
  anna.advance(2s);
  EXPECT_EQ(anna.count("star_gold"), 2);

  anna.review();
  EXPECT_TRUE(anna.shows("Status : CORRECT"));
  EXPECT_TRUE(anna.showsAsset("happy"));
  anna.touch(quizAsset("info1"));
  anna.advance(200ms);
  EXPECT_TRUE(anna.shows("Cows do.\r\nAll day long."));
  anna.touch(174, 334);  // too late for another answer
  anna.next();
  EXPECT_FALSE(anna.shows("Cows do.\r\nAll day long."));
  EXPECT_TRUE(anna.shows("Marks Obtained : 3"));
  EXPECT_EQ(anna.count("right"), 2);
  EXPECT_EQ(anna.count("wrong"), 0);
  anna.next();
  EXPECT_TRUE(anna.shows("Status : NOT ATTEMPTED"));
  anna.next();
  anna.touch(quizAsset("result_button"));
  EXPECT_EQ(result(anna), (Texts{"1", "1", "1", "4", "5", "13", "D"}));
  EXPECT_EQ(anna.count("star_gold"), 2);

  anna.touch("assets/back.png");
  EXPECT_EQ(anna.screen(), "topic_contents_layout");
  EXPECT_TRUE(anna.findAll().empty());
}

TEST(QuizTrain, GivesTheBestGradeForFractionalMarks) {
  Pupil anna(R"(<q type="TrueFalse" marksAlloted="2.5"><a/><b correct="a"><o text="a"/></b></q>)");
  anna.start();
  anna.touch(174, 264);
  anna.submit();
  EXPECT_EQ(result(anna), (Texts{"0", "1", "0", "1", "2.5", "2.5", "A+"}));
  anna.advance(2s);
  EXPECT_EQ(anna.count("star_gold"), 5);
}

TEST(QuizTrain, SubmitsWhenTheTimeIsUp) {
  Pupil anna(moo + wings, "timeduration='2'");
  anna.start();
  EXPECT_TRUE(anna.shows("Time Remaining : 2 Min 0 Sec"));
  anna.advance(60s);
  anna.next();
  EXPECT_TRUE(anna.shows("Time Remaining : 0 Min 59 Sec"));
  anna.advance(58s);
  anna.touch(quizAsset("prev_button1"));  // the time is up while the carriages move
  anna.advance(3s);
  EXPECT_TRUE(anna.showsAsset("board_review"));
  EXPECT_FALSE(anna.shows("1. Who says moo?"));
  EXPECT_TRUE(anna.findAll(quizAsset("train")).empty());
}

TEST(QuizTrain, SubmitsOnceIfTheTimeIsUpDuringATouch) {
  Pupil anna(R"(<q type="TrueFalse"><a text="Cows fly"/><b correct="b"><o text="a"/></b></q>)",
             "timeduration='1'");
  anna.advance(1200ms);
  anna.finger(1, Phase::began, 430, 606);  // on "Start", which blinks
  anna.advance(500ms);
  anna.finger(1, Phase::ended, 430, 606);
  anna.advance(4100ms);
  anna.finger(1, Phase::began, 512, 645);  // on "Finish"
  anna.advance(61s);
  anna.finger(1, Phase::ended, 512, 645);
  EXPECT_EQ(anna.findAll(quizAsset("review_button1")).size(), 1);
  anna.review();
  EXPECT_TRUE(anna.findAll(quizAsset("review_button1")).empty());
}

TEST(QuizTrain, KeepsLongTextsOnTheScreen) {
  std::string goose;
  for (int i = 0; i < 4; ++i) goose += "The goose has seen the river again. ";
  const std::string text = "text='" + goose + "'", correct = "correct='" + goose + "'",
                    asked = "<a " + text + "/>";
  Pupil anna("<q type='MultipleChoiceSingleAnswer'>" + asked + "<b><o " + text + "/><o/></b></q>" +
             "<q type='MultipleChoiceMultipleAnswer'>" + asked + "<b><o image='x' " + text + "/></b></q>" +
             "<q type='FillInBlank'>" + asked + "<b><ques " + text + "/><blankbox " + correct + "/></b></q>" +
             "<q type='MultipleChoiceDropdown'>" + asked + "<b><ques " + text + "/><optionbox " + correct +
             "><o " + text + "/></optionbox></b></q>");
  anna.start();
  anna.submit();
  anna.review();
  for (int question = 1; question <= 4; ++question) {
    std::vector<ObjectSnapshot> texts;
    for (auto& object : anna.findAll())
      if (object.content.find("goose") != std::string::npos) texts.push_back(object);
    for (std::size_t i = 0; i < texts.size(); ++i) {
      const Box& box = texts[i].bounds;
      EXPECT_GT(box.top, 90) << question;
      EXPECT_LT(box.right, 1000) << question;
      EXPECT_TRUE(i == 0 || box.top >= texts[0].bounds.bottom) << question;
    }
    if (question < 4) anna.next();
  }
}

TEST(QuizTrain, IgnoresTapsThatWereMeantForTheStartButton) {
  Pupil anna(moo + wings);
  anna.advance(1200ms);
  for (int i = 0; i < 20; ++i) {
    anna.touch(470, 630);  // "Finish" appears here, after the engine has left
    anna.advance(300ms);
  }
  EXPECT_TRUE(anna.shows("1. Who says moo?"));
  anna.advance(1s);
  anna.touch(470, 630);
  EXPECT_TRUE(anna.showsAsset("board_review"));
}
