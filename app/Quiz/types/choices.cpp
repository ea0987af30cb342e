// Multiple choice with one or several right options, and true or false. Options with a picture form a row,
// with their check boxes below; the others form a column, with their check boxes on the left. The whole
// option can be touched, not only its box.
#include <algorithm>

#include "app/Quiz/types/types.h"
#include "app/look.h"

namespace app::Quiz {
namespace {

constexpr double largeFont = 42;

struct Look {
  std::string box;
  double boxScale = 1;
  double x = 174, y = 254, step = 80;  // of the boxes beside texts
  double textX = 212;                  // left edge of those texts
  double textWidth = 780, textWidthBesideImage = 420;
  double lonePictureY = 329;  // of a picture without a caption
  double imageY = 372;        // of the question's own picture
};

bool isSingleRight(const Question& question, int option) {
  return option == ordinal(question.answers()["correct"]);
}
// An option is right if it has the attribute "correct", whatever its value.
bool isOneOfTheRight(const Question& question, int option) {
  return childOf(question.answers(), option - 1).has("correct");
}
// On a book's page, an option is right if its text equals the right answer. In the classroom's quiz, this
// comparison ignores case. If no option matches there, the first option means true or yes, and the second one
// means false or no.
bool isTrueFalseRight(const Question& question, int option) {
  auto words = [&](const std::string& text) { return question.isOnPage ? text : lowerCase(text); };
  const std::string correct = words(question.answers()["correct"]);
  auto says = [&](const xmlNode& option) { return words(option["text"]) == correct; };
  if (question.isOnPage || std::ranges::any_of(question.options(), says))
    return says(childOf(question.answers(), option - 1));
  return option == (correct == "true" || correct == "yes" ? 1 : 2);
}

// A question type, with its layouts in the classroom's quiz and on a book's page.
struct Kind {
  bool (*isRight)(const Question&, int option);
  bool allowsSeveral = false, hasPictures = true;
  Look inClass, onPage;
};
const Kind single{
    .isRight = isSingleRight,
    .inClass = {.box = "circle"},
    .onPage = {
        .box = "circle", .x = 84, .step = 100, .textX = 124, .textWidth = 750, .textWidthBesideImage = 400}};
const Kind several{
    .isRight = isOneOfTheRight,
    .allowsSeveral = true,
    .inClass = {.box = "square", .boxScale = 1.2},
    .onPage = {
        .box = "square", .boxScale = 1.2, .textWidthBesideImage = 780, .lonePictureY = 309, .imageY = 92}};
const Kind trueFalse{.isRight = isTrueFalseRight,
                     .hasPictures = false,
                     .inClass = {.box = "circle", .y = 264, .step = 90},
                     .onPage = {.box = "circle", .y = 264, .step = 90, .imageY = 362}};

bool isChosen(const Question& question, int option) {
  return std::ranges::count(question.answer.numbers, option) > 0;
}

void choose(Answer& answer, int option, bool allowsSeveral) {
  auto& chosen = answer.numbers;
  if (!allowsSeveral) {
    chosen = {option};
  } else if (std::erase(chosen, option) == 0) {
    chosen.push_back(option);
    std::ranges::sort(chosen);
  }
  answer.attempted = true;
}

struct Option {
  double x, y;  // of its box
  bool isBelowPicture;
  std::vector<Object> parts;
};

// Returns whether the options get a larger font. They get it if there are at most four, and all are short
// texts, which leave space on their right for the question's picture or an animal.
bool areShort(const Question& question, const Look& look) {
  const double end = question.prompt()["image"].empty() ? 690 : 630;
  const auto& options = question.options();
  return options.size() <= 4 &&
         std::ranges::none_of(options, [](auto& option) { return option.has("image"); }) &&
         rightEdgeOfTexts(question, look.textX, largeFont) < end;
}

constexpr double boxHeight = 50;

double stepBetweenTexts(const Question& question, const Look& look) {
  return fittingStep(answersBottom(question) - boxHeight / 2 - look.y, look.step, question.options().size());
}

// An invisible object that extends the touch area of a picture down to its box.
Object columnBelow(const Object& picture, double end) {
  return rectangle(picture.width(), end - picture.y())
      .fill(clear)
      .anchor(top)
      .at(picture.x(), picture.y())
      .into(picture.parent());
}

// Draws a frame behind a picture, which makes it look like a button.
void frame(const Object& picture, const Group& backdrop) {
  const double width = picture.width() + 16, height = picture.height() + 16;
  roundedRectangle(width, height, 20)
      .at(picture.x(), picture.y() + 5)
      .fill(Colour{0.78, 0.66, 0.47})
      .into(backdrop);
  roundedRectangle(width, height, 20)
      .at(picture.x(), picture.y())
      .stroke(Colour{0.78, 0.66, 0.47}, 3)
      .into(backdrop);
}

constexpr double pictureStep = 220;  // the distance between pictures if there is enough space

Option drawPictureOption(const Sheet& sheet, const Look& look, const xmlNode& option, double x, double step) {
  constexpr double boxY = 474;
  const bool hasText = option.has("text");
  const Object shown = fitWithin(sheet.picture(option["image"]), 200, hasText ? 180 : 200)
                           .at(x, hasText ? 309 : look.lonePictureY);
  const double scale = step / pictureStep;
  shown.size(shown.width() * scale, shown.height() * scale);
  frame(shown, sheet.backdrop);
  Option drawn{x, boxY, true, {shown, columnBelow(shown, boxY)}};
  if (hasText) {
    const TextStyle style{.size = 25, .width = step - 8, .align = Align::centre};
    drawn.parts.push_back(sheet.words(" " + option["text"], style, 40).at(x, 429));
  }
  return drawn;
}

Option drawTextOption(const Sheet& sheet, const Look& look, const xmlNode& option, double y, double step,
                      double fontSize) {
  const bool hasImage = !sheet.question->prompt()["image"].empty();
  const TextStyle style{.size = fontSize, .width = hasImage ? look.textWidthBesideImage : look.textWidth};
  const Text words = sheet.words(option["text"], style, step);
  if (sheet.question->submitsOnTouch())
    words.anchor(topLeft).at(look.textX, y - fontSize * 0.65);
  else
    words.anchor(left).at(look.textX, y);
  return {look.x, y, false, {words}};
}

// Draws the question's own picture on the right of the options. The picture never extends beyond the screen.
// If it overlaps the question's text, the text is in front.
void drawQuestionPicture(const Sheet& sheet, const Look& look, double fontSize) {
  constexpr double x = 757, gap = 10;
  double end = look.textX + look.textWidthBesideImage;  // of the texts
  if (end < x) end = std::min(end, rightEdgeOfTexts(*sheet.question, look.textX, fontSize));
  const double width = std::clamp(2 * (x - gap - end), 230., 440.), height = std::min(380., 2 * look.imageY);
  fitWithin(sheet.picture(sheet.question->prompt()["image"]), width, height)
      .at(x, look.imageY)
      .into(sheet.backdrop);
}

// Draws the pictures and texts of a question, without the boxes of its options.
std::vector<Option> drawContent(const Sheet& sheet, const Look& look, bool hasPictures) {
  const Question& question = *sheet.question;
  const auto& elements = question.options();
  const bool hasImage = !question.prompt()["image"].empty(), isLarge = areShort(question, look);
  if (isLarge && !hasImage) sheet.drawCompanion(look.textX, largeFont);
  constexpr double firstX = 181;  // of the pictures
  const double stepX = fittingStep(canvasWidth - 130 - firstX, pictureStep, elements.size()),
               stepY = stepBetweenTexts(question, look), fontSize = isLarge ? largeFont : 30;
  std::vector<Option> options;
  double offset = 0;
  for (auto& element : elements) {
    const bool isPicture = hasPictures && element.has("image");
    options.push_back(isPicture ? drawPictureOption(sheet, look, element, firstX + offset, stepX)
                                : drawTextOption(sheet, look, element, look.y + offset, stepY, fontSize));
    offset += isPicture ? stepX : stepY;
  }
  const bool hasTexts = std::ranges::count(options, false, &Option::isBelowPicture) > 0;
  if (hasImage && (hasTexts || !hasPictures)) drawQuestionPicture(sheet, look, fontSize);
  return options;
}

void showChosen(const Question& question, const Group& marks) {
  for (int number = 1; auto& mark : marks.children()) mark.visible(isChosen(question, number++));
}

void drawOptions(const Sheet& sheet, const Kind& kind) {
  const Look& look = sheet.question->isOnPage ? kind.onPage : kind.inClass;
  const bool submitsOnTouch = sheet.question->submitsOnTouch();
  std::vector<Option> options = drawContent(sheet, look, kind.hasPictures);
  const double size = std::min(1., stepBetweenTexts(*sheet.question, look) / boxHeight);
  Group marks = group();
  for (int number = 1; auto& [x, y, _, parts] : options) {
    parts.push_back(sheet.asset(look.box + "_blank").at(x, y).scale(look.boxScale * size));
    sheet.asset(look.box + "_marked").at(x, y).scale(look.boxScale * size).into(marks);
    auto touched = [=, &kind] {
      choose(sheet.answer(), number, kind.allowsSeveral);
      showChosen(*sheet.question, marks);
      if (submitsOnTouch) sheet.host->answered();
    };
    for (auto& part : parts)
      if (sheet.isReview && !submitsOnTouch)
        part.swallowTouches();
      else
        part.onRelease(touched, anywhere);
    ++number;
  }
  marks.into(sheet.root);
  showChosen(*sheet.question, marks);

  if (!sheet.isReview) return;
  constexpr double signDistance = 51;  // keeps the box visible
  for (int number = 1; auto& [x, y, isBelowPicture, _] : options) {
    const bool isRight = kind.isRight(*sheet.question, number);
    if (isRight || isChosen(*sheet.question, number)) {
      if (isBelowPicture)
        sheet.sign(isRight, x, y + signDistance).scale(size);
      else
        sheet.sign(isRight, x - signDistance, y).scale(size);
    }
    ++number;
  }
}

Score oneRight(bool isRight) { return {.right = isRight, .maximum = 1}; }
int chosenOption(const Question& question) {
  return question.answer.numbers.empty() ? 0 : question.answer.numbers[0];
}

}  // namespace

void drawSingleAnswer(const Sheet& sheet) { drawOptions(sheet, single); }
Score scoreSingleAnswer(const Question& question) {
  return oneRight(isSingleRight(question, chosenOption(question)));
}

void drawMultipleAnswer(const Sheet& sheet) { drawOptions(sheet, several); }
// A wrong choice cancels a right one.
Score scoreMultipleAnswer(const Question& question) {
  Score score{.maximum = 0};
  for (int option = 1; option <= int(question.options().size()); ++option) {
    const bool isRight = isOneOfTheRight(question, option);
    score.maximum += isRight;
    if (isChosen(question, option)) score.right += isRight ? 1 : -1;
  }
  score.right = std::max(score.right, 0);
  return score;
}

void drawTrueFalse(const Sheet& sheet) { drawOptions(sheet, trueFalse); }
Score scoreTrueFalse(const Question& question) {
  return oneRight(isTrueFalseRight(question, chosenOption(question)));
}

}  // namespace app::Quiz
