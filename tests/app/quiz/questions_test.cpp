#include "app/Quiz/question.h"

#include <gtest/gtest.h>

using namespace app;
using Quiz::Question;

namespace {

struct ScoreCase {
  const char* type;
  std::string answers;  // the XML of the answers: attributes and contents of the question's element <b>
  std::vector<int> numbers;
  int right, maximum;
  bool isOnPage = false;
  std::vector<std::string> texts{};
};

std::string describe(const ScoreCase& row) {
  return row.type + " "s + row.answers + " " + Json(row.numbers).dump() + Json(row.texts).dump();
}

}  // namespace

TEST(QuizQuestion, CalculatesTheScore) {
  const char* three = R"(><o correct=""/><o/><o correct="false"/>)";
  const char* yesNo = R"( correct="No"><o text="Yes"/><o text="No"/>)";
  const char* row = R"(><i correct="3"/><i correct="1"/><i correct="2"/>)";
  const char* blanks = R"(><ques/><blankbox correct="Cat’s"/><blankbox correct="Äpfel"/>)";
  const char* lists = R"(><ques text="?"/><optionbox correct="b"><o text="B"/><o text="b"/></optionbox>
                         <optionbox correct="c"><o text="c"/></optionbox>)";
  const char* places = R"(><l><t tileX="400.5" tileY="300"/><t tileX="600" tileY="300"/><t/></l>
                          <l><i correctX="400.50" correctY="300"/><i correctX="600" correctY="300"/></l>)";
  const ScoreCase table[] = {
      {"MultipleChoiceSingleAnswer", R"( correct="2"><o/><o/>)", {2}, 1, 1},
      {"MultipleChoiceSingleAnswer", R"( correct="2"><o/><o/>)", {1}, 0, 1},
      {"MultipleChoiceSingleAnswer", R"( correct="the cow"><o/><o/>)", {1}, 0, 1},

      {"MultipleChoiceMultipleAnswer", three, {1, 3}, 2, 2},
      {"MultipleChoiceMultipleAnswer", three, {1}, 1, 2},
      {"MultipleChoiceMultipleAnswer", three, {1, 2}, 0, 2},
      {"MultipleChoiceMultipleAnswer", three, {1, 2, 3}, 1, 2},
      {"MultipleChoiceMultipleAnswer", three, {2}, 0, 2},
      {"MultipleChoiceMultipleAnswer", three, {}, 0, 2},
      {"MultipleChoiceMultipleAnswer", "><o/><o/>", {}, 0, 0},

      {"TrueFalse", yesNo, {2}, 1, 1},
      {"TrueFalse", yesNo, {1}, 0, 1},
      {"TrueFalse", R"( correct="Ja"><o text="Ja"/><o text="Nein"/>)", {1}, 1, 1},
      {"TrueFalse", R"( correct="Ja"><o text="Ja"/><o text="Nein"/>)", {2}, 0, 1},
      {"TrueFalse", R"( correct="True"><o text="true"/><o text="false"/>)", {1}, 1, 1},
      {"TrueFalse", R"( correct="True"><o text="true"/><o text="false"/>)", {1}, 0, 1, true},
      {"TrueFalse", R"( correct="true"><o text="True"/><o text="False"/>)", {1}, 1, 1},
      {"TrueFalse", R"( correct="yes"><o text="True"/><o text="False"/>)", {1}, 1, 1},
      {"TrueFalse", R"( correct="no"><o text="true"/><o text="false"/>)", {2}, 1, 1},

      {"SequenceArrange", row, {3, 1, 2}, 3, 3},
      {"SequenceArrange", row, {1, 3, 2}, 1, 3},
      {"SequenceArrange", R"(><i/><i correct="9e99"/>)", {1, 2}, 0, 2},
      {"MatchingPairs", "><l><i/><i/><i/></l><l"s + row + "</l>", {3, 2, 1}, 1, 3},

      {"FillInBlank", blanks, {}, 2, 2, false, {" ", "CAT'S", "A\u0308pfel"}},
      {"FillInBlank", blanks, {}, 1, 2, false, {" ", "cat’s", "äpfel"}},
      {"FillInBlank", blanks, {}, 2, 2, true, {" ", "cat's", "äpfel"}},
      {"FillInBlank", blanks, {}, 0, 2, true, {" ", "cat's ", " "}},

      {"MultipleChoiceDropdown", lists, {2, 1}, 2, 2},
      {"MultipleChoiceDropdown", lists, {1, 1}, 1, 2},
      {"MultipleChoiceDropdown", lists, {0, 1}, 1, 2},
      {"MultipleChoiceDropdown",
       R"(><optionbox correct="a.png"><o text="a.png"/><o image="a.png"/></optionbox>)",
       {2},
       1,
       1},

      {"Hotspot", R"(><t correct="yes"/><t correct="yes"/><t correct="no"/>)", {2}, 1, 1},
      {"Hotspot", R"(><t correct="yes"/><t correct="yes"/><t correct="no"/>)", {1}, 0, 1},
      {"Hotspot", "><t/><t/>", {1}, 0, 1},

      {"DragAndDrop", places, {3, 4, 1, 2}, 2, 2},
      {"DragAndDrop", places, {4, 2, 3, 1}, 0, 2},
      {"DragAndDrop", places, {3, 2, 1, 4}, 1, 2},
  };
  for (auto& row : table) {
    const std::string text = "<q type='"s + row.type + "'><a/><b" + row.answers + "</b></q>";
    Question question{.element = *parseXml(text), .isOnPage = row.isOnPage};
    EXPECT_FALSE(question.score().isPerfect()) << describe(row);
    question.answer = {true, row.numbers, row.texts};
    const auto score = question.score();
    EXPECT_EQ(score.right, row.right) << describe(row);
    EXPECT_EQ(score.maximum, row.maximum) << describe(row);
    EXPECT_EQ(score.isPerfect(), row.right == row.maximum && row.maximum > 0) << describe(row);
  }
}

TEST(QuizQuestion, RoundsMarksOnlyForDisplay) {
  for (auto [marks, worth] : {std::pair("2.5", 2.5), {"0", 0.0}, {"many", 5.0}}) {
    Question question{.element = {.properties = {{"marksAlloted", marks}}}};
    EXPECT_EQ(question.marksAlloted(), worth) << marks;
  }
  EXPECT_EQ(Question().marksAlloted(), 5);
  EXPECT_EQ(Quiz::shownMarks(5.0 / 3 * 2 + 5.0 / 5 * 1 + 5.0 / 6 * 2, 15), 6);
  EXPECT_EQ(Quiz::shownMarks(2.01, 5), 3);
  EXPECT_EQ(Quiz::shownMarks(0, 5), 0);
}
