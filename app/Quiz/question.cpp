#include "app/Quiz/question.h"

#include <algorithm>
#include <cmath>

#include "app/Quiz/types/types.h"

namespace app::Quiz {
namespace {

const std::array types{
    Type{"MultipleChoiceSingleAnswer", "MultipleChoiceSingleAns", drawSingleAnswer, scoreSingleAnswer, 154},
    Type{"MultipleChoiceMultipleAnswer", "MultipleChoiceMultipleAns", drawMultipleAnswer, scoreMultipleAnswer,
         154},
    Type{"TrueFalse", "TrueAndFalse", drawTrueFalse, scoreTrueFalse, 154},
    Type{"SequenceArrange", "SequenceArrange", drawSequence, scoreSequence, 154},
    Type{"MatchingPairs", "MatchingPairs", drawPairs, scorePairs},
    Type{"FillInBlank", "FillInBlanks", drawBlanks, scoreBlanks},
    Type{"MultipleChoiceDropdown", "Fill_MultipleChoiceSingleAnsWithDropdownBox", drawLists, scoreLists},
    Type{"Hotspot", "HotspotBox", drawHotspot, scoreHotspot},
    Type{"DragAndDrop", "DragAndDropBox", drawPlaces, scorePlaces},
};

}  // namespace

const xmlNode& childOf(const xmlNode& element, std::size_t number) {
  static const xmlNode none;
  return number < element.child.size() ? element.child[number] : none;
}

const xmlNode& Question::asked() const { return childOf(element, 0); }
const xmlNode& Question::answers() const { return childOf(element, 1); }

const Type* Question::type() const {
  auto found = std::ranges::find(types, element["type"], &Type::name);
  return found == types.end() ? nullptr : &*found;
}

Score Question::score() const { return type() && answer.attempted ? type()->score(*this) : Score(); }

double Question::marksAlloted() const { return numberIn(element, "marksAlloted", 5); }

double Question::marksObtained() const {
  const Score made = score();
  return made.of > 0 ? marksAlloted() * made.right / made.of : 0;
}

double numberIn(const xmlNode& element, std::string_view name, double otherwise) {
  return textNumber(element[name]).value_or(otherwise);
}

int ordinal(const std::string& text) {
  const double number = textNumber(text).value_or(0);
  return number >= 1 && number <= 99 && number == std::floor(number) ? int(number) : 0;
}

int roundedUp(double marks) {
  constexpr double errorOfSums = 1e-6;  // 10/3 + 1 + 5/3 is a little more than 6
  return int(std::ceil(std::clamp(marks, -1e9, 1e9) - errorOfSums));
}

}  // namespace app::Quiz
