#include "app/Quiz/question.h"

#include <algorithm>
#include <cmath>

#include "app/Quiz/types/types.h"

namespace app::Quiz {
namespace {

const std::array types{
    Type{.name = "MultipleChoiceSingleAnswer",
         .logLine = "MultipleChoiceSingleAns",
         .draw = drawSingleAnswer,
         .score = scoreSingleAnswer,
         .textY = 154,
         .onPage = {.submitsOnTouch = true, .isRewarded = true, .hasBackgroundPosition = true}},
    Type{.name = "MultipleChoiceMultipleAnswer",
         .logLine = "MultipleChoiceMultipleAns",
         .draw = drawMultipleAnswer,
         .score = scoreMultipleAnswer,
         .textY = 154,
         .onPage = {.textBesideImage = 585}},
    Type{.name = "TrueFalse",
         .logLine = "TrueAndFalse",
         .draw = drawTrueFalse,
         .score = scoreTrueFalse,
         .textY = 154},
    Type{.name = "SequenceArrange",
         .logLine = "SequenceArrange",
         .draw = drawSequence,
         .score = scoreSequence,
         .textY = 154},
    Type{.name = "MatchingPairs", .logLine = "MatchingPairs", .draw = drawPairs, .score = scorePairs},
    Type{.name = "FillInBlank",
         .logLine = "FillInBlanks",
         .draw = drawBlanks,
         .score = scoreBlanks,
         .onPage = {.hasTextAboveRows = true, .answersY = 184}},
    Type{.name = "MultipleChoiceDropdown",
         .logLine = "Fill_MultipleChoiceSingleAnsWithDropdownBox",
         .draw = drawLists,
         .score = scoreLists,
         .onPage = {.hasTextAboveRows = true, .answersY = 184}},
    Type{.name = "Hotspot",
         .logLine = "HotspotBox",
         .draw = drawHotspot,
         .score = scoreHotspot,
         .onPage = {.submitsOnTouch = true, .isRewarded = true, .hasTwoWrongSounds = true, .answersY = 160}},
    Type{.name = "DragAndDrop",
         .logLine = "DragAndDropBox",
         .draw = drawPlaces,
         .score = scorePlaces,
         .onPage = {.isRewarded = true, .answersY = 160}},
};

}  // namespace

const xmlNode& childOf(const xmlNode& element, std::size_t index) {
  static const xmlNode none;
  return index < element.child.size() ? element.child[index] : none;
}

const xmlNode& Question::prompt() const { return childOf(element, 0); }
const xmlNode& Question::answers() const { return childOf(element, 1); }

const Type* Question::type() const {
  auto found = std::ranges::find(types, element["type"], &Type::name);
  return found == types.end() ? nullptr : &*found;
}

PageRules Question::pageRules() const { return type() ? type()->onPage : PageRules(); }

Score Question::score() const { return type() && answer.attempted ? type()->score(*this) : Score(); }

double Question::marksAlloted() const { return numberIn(element, "marksAlloted", 5); }

double Question::marksObtained() const {
  const Score points = score();
  return points.maximum > 0 ? marksAlloted() * points.right / points.maximum : 0;
}

double numberIn(const xmlNode& element, std::string_view name, double otherwise) {
  return parseNumber(element[name]).value_or(otherwise);
}

int ordinal(const std::string& text) {
  const double number = parseNumber(text).value_or(0);
  return number >= 1 && number <= 99 && number == std::floor(number) ? int(number) : 0;
}

double shownMarks(double obtained, double alloted) {
  // As a `double`, 10/3 + 1 + 5/3 is a little more than 6. It must not be rounded up to 7.
  constexpr double roundingError = 1e-6;
  return std::min(std::max(0.0, std::ceil(obtained - roundingError)), alloted);
}

}  // namespace app::Quiz
