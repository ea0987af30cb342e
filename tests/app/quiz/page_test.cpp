// A question on a book's page, with its rewards.
#include "tests/app/quiz/page.h"

using namespace engine;

namespace {

// Each outcome has its own effect and sound.
const std::string rewards =
    R"(<right effectName="blink" pngName="r" x="1" y="1" rate="9" loop="1" soundEffectName="right.wav"/>
       <wrong effectName="bam" pngName="w" x="1" y="1" transitTime="9000" soundEffectName="wrong.wav"/>
       <middle effectName="star" soundEffectName="middle.wav"/>)";

std::string question(const std::string& type, const std::string& answers, const std::string& asked = "") {
  return "<q type='" + type + "'><a text='What?' " + asked + "/><b " + answers + "</b>" + rewards + "</q>";
}

// The files of the rewards and questions.
const Package questionFiles{{"effects/r.png", dot()},   {"effects/w.png", dot()},
                            {"ask.wav", wav(60'000)},   {"right.wav", wav(60'000)},
                            {"wrong.wav", wav(60'000)}, {"middle.wav", wav(60'000)}};

}  // namespace

TEST(PageQuiz, ReviewsATouchedAnswerAtOnceAndRewardsIt) {
  Page ben(question("MultipleChoiceSingleAnswer",
                    "correct='2' feedback='Well ...'><o image='cow.png' text='Cow'/><o image='hen.png'/>",
                    "snd='ask.wav'"),
           questionFiles);
  EXPECT_EQ(ben.sounds(), Texts{"ask.wav"});
  EXPECT_FALSE(ben.showsAsset("submit_button"));
  ben.doubleTap(181, 309);  // on the cow: answers the question, and doesn't close the frame
  EXPECT_EQ(ben.page(), "Page:1");
  EXPECT_TRUE(ben.showsAsset("wrong"));
  EXPECT_EQ(ben.sounds(), Texts{"wrong.wav"});
  ben.touch(401, 474);
  EXPECT_FALSE(ben.showsAsset("wrong"));
  EXPECT_TRUE(ben.showsAsset("right"));
  EXPECT_EQ(ben.sounds(), Texts{"right.wav"});
  EXPECT_GT(ben.find(quizAsset("info1")).order, ben.find("Tales/effects/r.png").order);
  EXPECT_FALSE(ben.find("Reader/assets/home.png").covered);

  ben.turn(-1);
  EXPECT_EQ(ben.sounds(), Texts());
  EXPECT_TRUE(ben.findAll(quizAsset("right")).empty());
}

TEST(PageQuiz, ReviewsTypedAnswersAfterSubmit) {
  Page ben(question("FillInBlank",
                    "><ques text='One'/><blankbox correct='Two'/><ques/><blankbox correct='Three'/>"));
  EXPECT_TRUE(ben.shows("Q. What?"));
  ben.touch(200, 269);
  ben.type("two");
  for (int impatient = 0; impatient < 4; ++impatient) ben.touch(462, 594);
  EXPECT_TRUE(ben.showsAsset("right"));
  EXPECT_TRUE(ben.shows("Three"));
  EXPECT_FALSE(ben.showsAsset("submit_button"));
  EXPECT_EQ(ben.page(), "Page:1");
  ben.turn(-1);
  ben.openFrame();
  EXPECT_TRUE(ben.showsAsset("submit_button"));
  EXPECT_FALSE(ben.shows("Three"));
}

TEST(PageQuiz, StaysOpenOnADoubleTap) {
  Page ben(question("SequenceArrange", "><i correct='1'/><i correct='2'/><i correct='3'/><i correct='4'/>"));
  ben.doubleTap(512, 462);  // on the arrow below the pictures
  ben.doubleTap(700, 560);  // on none of the question's objects
  EXPECT_TRUE(ben.showsAsset("submit_button"));
}

TEST(PageQuiz, IgnoresFurtherTapsAfterTheOneThatOpenedIt) {
  Page ben(question("TrueFalse", "correct='a'><o text='a'/>"));
  ben.turn(-1);
  ben.openFrame(462, 594);
  for (int i = 0; i < 3; ++i) {
    ben.touch(462, 594);
    ben.advance(300ms);
  }
  EXPECT_TRUE(ben.showsAsset("submit_button"));
}

TEST(PageQuiz, CentresCaptionsBelowThePictures) {
  Page ben("<q type='MultipleChoiceSingleAnswer'><a/><b><o image='cow' text='Cow'/></b></q>");
  EXPECT_EQ(ben.find(" Cow").x, ben.find(quizAsset("circle_blank")).x);
}

TEST(PageQuiz, KeepsALongQuestionAboveItsAnswers) {
  std::string goose;
  for (int i = 0; i < 12; ++i) goose += "The goose has seen the river again. ";
  Page ben("<q type='TrueFalse'><a text='" + goose + "'/><b><o text='True'/></b></q>");
  const Box box = ben.find(goose).bounds;
  EXPECT_GT(box.top, 40);
  EXPECT_LT(box.bottom, 240);
}

TEST(PageQuiz, RewardsDependingOnTheOutcome) {
  const std::string tiles =
      "image='x' tileScaleX='1' tileScaleY='1'>"
      "<t tileX='200' tileY='300'/><t tileX='400' tileY='300' correct='yes'/><t tileX='600' tileY='300'/>";
  const std::string places =
      "image='x'><l><t tileX='500' tileY='300'/></l><l><i correctX='500' correctY='300'/></l>";
  const std::string toddler =
      "><o image='cow.png' x='200' y='300'/><o image='hen.png' x='400' y='300'/><o image='pig.png' x='600' "
      "y='300'/>";
  struct {
    std::string question;
    std::vector<std::pair<double, double>> way;  // the path of the finger
    bool submits;
    Texts sounds;
  } rows[] = {
      {question("Hotspot", tiles), {{200, 300}}, false, {"wrong.wav"}},
      {question("Hotspot", tiles), {{400, 300}}, false, {"right.wav"}},
      {question("Hotspot", tiles), {{600, 300}}, false, {"middle.wav"}},
      {question("DragAndDrop", places), {{154, 239}, {500, 300}}, true, {"right.wav"}},
      {question("DragAndDrop", places), {{154, 239}, {154, 400}}, true, {}},
      {question("TrueFalse", "correct='a'><o text='a'/>"), {{174, 264}}, true, {}},
      {question("ToddlerQuiz", toddler, "image='owl.png' x='800' y='300'"),
       {{200, 300}},
       false,
       {"right.wav"}},
      {question("ToddlerQuiz", toddler, "image='owl.png' x='800' y='300'"),
       {{400, 300}},
       false,
       {"wrong.wav"}},
      {question("ToddlerQuiz", toddler, "image='owl.png' x='800' y='300'"),
       {{800, 300}},
       false,
       {"middle.wav"}},
      {question("ToddlerQuiz", toddler), {{600, 300}}, false, {}},
      {question("Riddle", ">"), {{200, 300}}, true, {}},
  };
  for (auto& row : rows) {
    Page ben(row.question, questionFiles);
    ben.drag(row.way);
    if (row.submits) ben.touch(462, 594);
    EXPECT_EQ(ben.sounds(), row.sounds) << row.question;
  }
}

TEST(PageQuiz, KeepsTheHomeButtonAboveARewardingGame) {
  Page ben(
      "<q type='MultipleChoiceSingleAnswer'><a/><b correct='1'><o/></b>"
      "<r effectName='Paint' pngName='r.png'/></q>");
  ben.touch(84, 254);
  EXPECT_GT(ben.find("Reader/assets/home.png").order, ben.find("Reader/sketch_kit/bg_paint.jpg").order);
}

TEST(PageQuiz, WithstandsInvalidQuestions) {
  for (auto question :
       {"", "<q/>", "<q type='Hotspot'/>", "<q type='DragAndDrop'><a/><b><l/><l><i/><i/></l></b></q>",
        "<q type='MatchingPairs'><a/><b><l><i/></l><l/></b></q>", "<q type='TrueFalse'",
        "<q type='Hotspot'><a/><b><t tileX='300' tileY='300' correct='yes'/></b><r effectName='quiz' "
        "xmlName='ask.xml' "
        "quesNum='1'/></q>"}) {
    Page ben(question);
    ben.touch(300, 300);
    ben.drag({{154, 239}, {154, 359}});
    ben.touch(462, 594);
    EXPECT_TRUE(ben.running()) << question;
  }
}
