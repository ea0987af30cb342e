#include "app/Quiz/question.h"

#include <gtest/gtest.h>

using namespace app;
using Quiz::Question;

namespace {

struct Asked {
  const char *type, *answers;  // the answer block, without its tags
  std::vector<int> numbers;
  int right, of;
  bool isOnPage = false;
  std::vector<std::string> texts{};
};

std::string describe(const Asked& asked) {
  return asked.type + " "s + asked.answers + " " + Json(asked.numbers).dump() + Json(asked.texts).dump();
}

}  // namespace

TEST(QuizQuestion, CountsWhatIsRight) {
  const char* three = R"(><o correct=""/><o/><o correct="false"/>)";
  const char* yesNo = R"( correct="No"><o text="Yes"/><o text="No"/>)";
  const Asked table[] = {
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
      {"TrueFalse", R"( correct="no"><o text="true"/><o text="false"/>)", {2}, 1, 1},
  };
  for (auto& row : table) {
    const std::string text = "<q type='"s + row.type + "'><a/><b" + row.answers + "</b></q>";
    Question question{.element = *parseXml(text), .isOnPage = row.isOnPage};
    EXPECT_FALSE(question.score().isAll()) << describe(row);
    question.answer = {true, row.numbers, row.texts};
    const auto score = question.score();
    EXPECT_EQ(score.right, row.right) << describe(row);
    EXPECT_EQ(score.of, row.of) << describe(row);
    EXPECT_EQ(score.isAll(), row.right == row.of && row.of > 0) << describe(row);
  }
}

TEST(QuizQuestion, MarksKeepTheirFractionUntilTheyAreShown) {
  for (auto [marks, worth] : {std::pair("2.5", 2.5), {"0", 0.0}, {"many", 5.0}}) {
    Question question{.element = {.properties = {{"marksAlloted", marks}}}};
    EXPECT_EQ(question.marksAlloted(), worth) << marks;
  }
  EXPECT_EQ(Question().marksAlloted(), 5);
  EXPECT_EQ(Quiz::roundedUp(5.0 / 3 * 2 + 5.0 / 5 * 1 + 5.0 / 6 * 2), 6);
  EXPECT_EQ(Quiz::roundedUp(2.01), 3);
  EXPECT_EQ(Quiz::roundedUp(0), 0);
}
