// The fullest questions of each type, in the classroom's quiz and on a book's page.
#include "engine/paint/surface.h"
#include "tests/app/quiz/page.h"
#include "tests/app/quiz/pupil.h"

using namespace engine;

namespace {

std::string times(int count, const std::string& text) {
  std::string all;
  for (int i = 0; i < count; ++i) all += text;
  return all;
}

const std::string longText =
    "Here is a long story of a family that lives beside a river. What do the children have for breakfast, "
    "when their mother has gone to look for grass, and what do they have when she comes home late?";
const std::string words = "text='a hippopotamus who is still asleep'", hippo = "text='hippopotamus'";
const std::string line = "<ques " + words + "/>", list = "<optionbox correct='?'>",
                  last = "<o text='last'/></optionbox>";
const std::string slots = "<i correct='2'/><i correct='1'/><i correct='4'/><i correct='3'/>";

struct FullQuestion {
  const char* type;
  std::string answers;
  std::string image = "";
};
const FullQuestion questions[] = {
    {"MultipleChoiceSingleAnswer", times(10, "<o " + words + "/>")},
    {"MultipleChoiceSingleAnswer", times(10, "<o " + words + "/>"), "image='x'"},
    {"MultipleChoiceSingleAnswer", times(4, "<o image='x' " + hippo + "/>")},
    {"MultipleChoiceMultipleAnswer", times(10, "<o correct='' " + words + "/>")},
    {"MultipleChoiceMultipleAnswer", times(10, "<o correct='' " + words + "/>"), "image='x'"},
    {"MultipleChoiceMultipleAnswer", times(10, "<o correct='' image='x' " + hippo + "/>")},
    {"TrueFalse", times(2, "<o " + words + "/>"), "image='x'"},
    {"SequenceArrange", slots},
    {"MatchingPairs", "<l>" + slots + "</l><l>" + slots + "</l>"},
    {"FillInBlank", times(4, line + "<blankbox correct='calf'/>")},
    {"FillInBlank", times(8, "<blankbox correct='calf'/>")},
    {"MultipleChoiceDropdown", times(5, line + list + times(9, "<o " + hippo + "/>") + last)},
    {"MultipleChoiceDropdown", times(3, line + list + times(10, "<o image='x'/>") + "</optionbox>")},
    {"MultipleChoiceDropdown", list + times(3, "<o " + hippo + "/>") + last},
    {"Hotspot", "<t tileX='262' tileY='452'/><t tileX='512' tileY='452' correct='yes'/>"},
    {"DragAndDrop", "<l>" + times(4, "<t tileX='500' tileY='400'/>") + "</l><l>" +
                        times(4, "<i correctX='500' correctY='400'/>") + "</l>"},
};
std::string elementOf(const FullQuestion& question) {
  return "<q type='"s + question.type + "'><a text='" + longText + "' " + question.image +
         "/><b feedback='!'>" + question.answers + "</b></q>";
}

// Returns whether the object is part of an answer: a text, or something to touch, type into or move. Large
// pictures behind the answers don't count. If a new type has other answers, add them here.
bool isAnswer(const ObjectSnapshot& object) {
  for (auto name : {"circle_blank", "square_blank", "blank_box", "right", "wrong"})
    if (object.content == quizAsset(name)) return true;
  for (auto word : {"hippopotamus", "Tap & Select", "last"})
    if (object.content.find(word) != std::string::npos) return true;
  return object.content.empty() || (object.content == "rounded rectangle" && object.width < 400);
}

bool overlap(const Box& a, const Box& b) {
  constexpr double rim = 2;
  return a.left + rim < b.right && b.left + rim < a.right && a.top + rim < b.bottom && b.top + rim < a.bottom;
}

// All answers are on the screen, and cover neither a button nor the question's text.
void expectNoOverlaps(App& app) {
  std::vector<ObjectSnapshot> buttons;
  for (auto name : {quizAsset("submit_button"), quizAsset("next_button1"), quizAsset("prev_button1"),
                    quizAsset("info1"), "assets/back.png"s, "Reader/assets/home.png"s})
    if (auto button = app.find(name); button.onScreen) buttons.push_back(button);
  EXPECT_FALSE(buttons.empty());
  const auto all = app.findAll();
  const auto question =
      std::ranges::find_if(all, [](auto& object) { return object.content.ends_with(longText); });
  ASSERT_NE(question, all.end());
  int answers = 0;
  for (auto& object : all) {
    if (!object.visible || object.floating || !isAnswer(object)) continue;
    answers += object.bounds.top > question->bounds.top;  // not the page counter of a book
    const Box& box = object.bounds;
    EXPECT_TRUE(box.left >= 0 && box.top >= 0 && box.right <= canvasWidth && box.bottom <= canvasHeight)
        << object.content;
    for (auto& button : buttons)
      EXPECT_FALSE(overlap(box, button.bounds)) << object.content << " on " << button.content;
    EXPECT_FALSE(overlap(box, question->bounds)) << object.content << " on the question";
  }
  EXPECT_GT(answers, 0) << "isAnswer doesn't recognize the answers";
}

// Each list opens without covering its box, so that a touch on the box can close it. If the entries of a list
// are texts, the last one can be chosen.
void expectListsInReach(App& app) {
  auto boxes = app.findAll("Tap & Select");
  for (std::size_t chosen = 1; auto& box : boxes) {
    const std::size_t closed = app.findAll().size();
    app.touch(box);
    const bool hasWords = app.shows("last");
    expectNoOverlaps(app);
    app.advance(1s);
    app.touch(box);
    EXPECT_EQ(app.findAll().size(), closed);
    if (!hasWords) continue;
    app.touch(box);
    app.touch("last");
    EXPECT_EQ(app.findAll("Tap & Select").size(), boxes.size() - chosen++);
  }
}

}  // namespace

TEST(QuizRoom, IsEnoughForTheFullestQuestions) {
  for (auto& question : questions) {
    SCOPED_TRACE(elementOf(question));
    Pupil anna("<q/>" + elementOf(question) + "<q/>");
    anna.start();
    anna.next();
    Page ben(elementOf(question));
    for (App* app : {static_cast<App*>(&anna), static_cast<App*>(&ben)}) {
      expectNoOverlaps(*app);
      expectListsInReach(*app);
    }
    for (App* app : {static_cast<App*>(&anna), static_cast<App*>(&ben)})
      for (double row : {342, 442})
        app->drag({{200, row}, {400, row}});  // moves items, if any, to wrong places
    anna.submit();
    anna.review();
    anna.next();
    // Without a submit button, a touch on the first answer submits it.
    for (auto button : {"submit_button", "circle_blank", "blank_box"})
      if (auto found = ben.findAll(quizAsset(button)); !found.empty() && found[0].onScreen) {
        ben.touch(found[0]);
        break;
      }
    EXPECT_TRUE(ben.showsAsset("info1"));
    for (App* app : {static_cast<App*>(&anna), static_cast<App*>(&ben)}) expectNoOverlaps(*app);
  }
}

TEST(QuizRoom, IsEnoughForPhotos) {
  const std::string both = "<b><o image='a.png'/><o image='b.png'/></b></q>",
                    prompt = "<a text='Who is it?'/>";
  Pupil anna("<q type='MultipleChoiceSingleAnswer'>" + prompt + both + "<q type='SequenceArrange'>" + prompt +
             both + "<q type='Hotspot'>" + prompt + "<b image='a.png'><t/></b></q><q type='Hotspot'>" +
             prompt + "<b image='slide.png'><t/></b></q><q/>");
  for (auto [name, width] : {std::pair("a.png", 2400), {"b.png", 2400}, {"slide.png", 1280}})
    anna.write("documents/frogs/"s + name, pngOf({width, 960, std::vector<std::uint32_t>(width * 960)}));
  anna.start();
  for (auto question : {"1", "2", "3"}) {
    const Box a = anna.find("frogs/a.png").bounds;
    EXPECT_FALSE(overlap(a, anna.find(question + ". Who is it?"s).bounds)) << question;
    EXPECT_FALSE(question != "3"s && overlap(a, anna.find("frogs/b.png").bounds)) << question;
    anna.next();
  }
  const Box slide = anna.find("frogs/slide.png").bounds;
  EXPECT_NEAR(slide.right - slide.left, 1280, 0.1) << "the positions of the answers refer to its full size";
}
