// One right option, several of them, or true and false. Options with a picture stand in a row with their box
// below, the others in a column with their box to the left. All of an option takes the touch for its box.
#include <algorithm>

#include "app/Quiz/types/types.h"
#include "app/look.h"

namespace app::Quiz {
namespace {

constexpr double large = 42;  // letters

struct Look {
  std::string box;
  double boxScale = 1;
  double x = 174, y = 254, step = 80;  // of the boxes beside texts
  double textX = 212;                  // where those texts begin
  double textWidth = 780, textWidthBesideImage = 420;
  double lonePictureY = 329;  // of a picture without a caption
  double imageY = 372;        // of the question's own picture
};

bool isSingleRight(const Question& question, int option) {
  return option == ordinal(question.answers()["correct"]);
}
// Whatever the value says.
bool isOneOfTheRight(const Question& question, int option) {
  return childOf(question.answers(), option - 1).has("correct");
}
// Pages take the words as they stand. In the classroom capitals don't matter, and where no option says what
// is right, the first one is the affirmative.
bool isTrue(const Question& question, int option) {
  auto words = [&](const std::string& text) { return question.isOnPage ? text : lowerCase(text); };
  const std::string correct = words(question.answers()["correct"]);
  auto says = [&](const xmlNode& option) { return words(option["text"]) == correct; };
  if (question.isOnPage || std::ranges::any_of(question.options(), says))
    return says(childOf(question.answers(), option - 1));
  return option == (correct == "true" || correct == "yes" ? 1 : 2);
}

// One of the three types, in the classroom and on a page.
struct Kind {
  bool (*isRight)(const Question&, int option);
  bool takesSeveral = false, hasPictures = true;
  Look inClass, onPage;
};
const Kind single{
    .isRight = isSingleRight,
    .inClass = {.box = "circle"},
    .onPage = {
        .box = "circle", .x = 84, .step = 100, .textX = 124, .textWidth = 750, .textWidthBesideImage = 400}};
const Kind several{
    .isRight = isOneOfTheRight,
    .takesSeveral = true,
    .inClass = {.box = "square", .boxScale = 1.2},
    .onPage = {
        .box = "square", .boxScale = 1.2, .textWidthBesideImage = 780, .lonePictureY = 309, .imageY = 92}};
const Kind trueFalse{.isRight = isTrue,
                     .hasPictures = false,
                     .inClass = {.box = "circle", .y = 264, .step = 90},
                     .onPage = {.box = "circle", .y = 264, .step = 90, .imageY = 362}};

bool isChosen(const Question& question, int option) {
  return std::ranges::count(question.answer.numbers, option) > 0;
}

void choose(Answer& answer, int option, bool takesSeveral) {
  auto& chosen = answer.numbers;
  if (!takesSeveral) {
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

// Few short answers are written larger, beside the question's picture or somebody who thinks along.
bool areShort(const Question& question, const Look& look) {
  const double end = question.asked()["image"].empty() ? 690 : 630;
  const auto& options = question.options();
  return options.size() <= 4 &&
         std::ranges::none_of(options, [](auto& option) { return option.has("image"); }) &&
         endOfLines(question, look.textX, large) < end;
}

constexpr double boxHeight = 50;

double stepBetweenTexts(const Question& question, const Look& look) {
  return stepWithin(answersEnd(question) - boxHeight / 2 - look.y, look.step, question.options().size());
}

// Nothing to see, yet it is touched along with the picture above a box.
Object columnBelow(const Object& picture, double end) {
  return rectangle(picture.width(), end - picture.y())
      .fill(clear)
      .anchor(top)
      .at(picture.x(), picture.y())
      .into(picture.parent());
}

// What a picture stands on looks like the button that it is.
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

// Pictures and texts.
std::vector<Option> drawWords(const Sheet& sheet, const Look& look, bool hasPictures) {
  const std::string image = sheet.question->asked()["image"];
  const auto& told = sheet.question->options();
  constexpr double first = 181, usual = 220;  // of the pictures
  const double across = stepWithin(canvasWidth - 130 - first, usual, told.size()), size = across / usual,
               down = stepBetweenTexts(*sheet.question, look);
  std::vector<Option> options;
  const bool isLarge = areShort(*sheet.question, look);
  if (isLarge && image.empty()) sheet.friendBeside(look.textX, large);
  const double letters = isLarge ? large : 30;
  double offset = 0;
  for (auto& option : told) {
    if (hasPictures && option.has("image")) {
      const double x = first + offset, y = 474;
      const Object shown = within(sheet.picture(option["image"]), 200, option.has("text") ? 180 : 200)
                               .at(x, option.has("text") ? 309 : look.lonePictureY);
      shown.size(shown.width() * size, shown.height() * size);
      frame(shown, sheet.backdrop);
      options.push_back({x, y, true, {shown, columnBelow(shown, y)}});
      if (option.has("text"))
        options.back().parts.push_back(
            sheet.words(" " + option["text"], {.size = 25, .width = across - 8, .align = Align::centre}, 40)
                .at(x, 429));
      offset += across;
    } else {
      const double y = look.y + offset;
      const TextStyle style{.size = letters,
                            .width = image.empty() ? look.textWidth : look.textWidthBesideImage};
      const Text words = sheet.words(option["text"], style, down);
      if (sheet.question->isAnsweredAtOnce())
        words.anchor(topLeft).at(look.textX, y - letters * 0.65);
      else
        words.anchor(left).at(look.textX, y);
      options.push_back({look.x, y, false, {words}});
      offset += down;
    }
  }
  const bool hasTexts = std::ranges::count(options, false, &Option::isBelowPicture) > 0;
  if (!image.empty() && (hasTexts || !hasPictures)) {  // within the screen, and behind the question's words
    constexpr double x = 757, gap = 10;
    double end = look.textX + look.textWidthBesideImage;
    if (end < x) end = std::min(end, endOfLines(*sheet.question, look.textX, letters));
    within(sheet.picture(image), std::clamp(2 * (x - gap - end), 230., 440.), std::min(380., 2 * look.imageY))
        .at(x, look.imageY)
        .into(sheet.backdrop);
  }
  return options;
}

void showChosen(const Question& question, const Group& marks) {
  for (int number = 1; auto& mark : marks.children()) mark.visible(isChosen(question, number++));
}

void drawOptions(const Sheet& sheet, const Kind& kind) {
  const Look& look = sheet.question->isOnPage ? kind.onPage : kind.inClass;
  const bool isAnsweredAtOnce = sheet.question->isAnsweredAtOnce();
  std::vector<Option> options = drawWords(sheet, look, kind.hasPictures);
  const double size = std::min(1., stepBetweenTexts(*sheet.question, look) / boxHeight);
  Group marks = group();
  for (int number = 1; auto& [x, y, _, parts] : options) {
    parts.push_back(sheet.asset(look.box + "_blank").at(x, y).scale(look.boxScale * size));
    sheet.asset(look.box + "_marked").at(x, y).scale(look.boxScale * size).into(marks);
    auto touched = [=, &kind] {
      choose(sheet.answer(), number, kind.takesSeveral);
      showChosen(*sheet.question, marks);
      if (isAnsweredAtOnce) sheet.host->answered();
    };
    for (auto& part : parts)
      if (sheet.isReview && !isAnsweredAtOnce)
        part.swallowTouches();
      else
        part.onRelease(touched, anywhere);
    ++number;
  }
  marks.into(sheet.ground);
  showChosen(*sheet.question, marks);

  if (!sheet.isReview) return;
  constexpr double beside = 51;  // so that one still sees what was chosen
  for (int number = 1; auto& [x, y, isBelowPicture, _] : options) {
    const bool isRight = kind.isRight(*sheet.question, number);
    if (isRight || isChosen(*sheet.question, number)) {
      if (isBelowPicture)
        sheet.sign(isRight, x, y + beside).scale(size);
      else
        sheet.sign(isRight, x - beside, y).scale(size);
    }
    ++number;
  }
}

Score oneRight(bool isRight) { return {.right = isRight, .of = 1}; }
int chosenOption(const Question& question) {
  return question.answer.numbers.empty() ? 0 : question.answer.numbers[0];
}

}  // namespace

void drawSingleAnswer(const Sheet& sheet) { drawOptions(sheet, single); }
Score scoreSingleAnswer(const Question& question) {
  return oneRight(isSingleRight(question, chosenOption(question)));
}

void drawMultipleAnswer(const Sheet& sheet) { drawOptions(sheet, several); }
// A wrong choice takes a right one back.
Score scoreMultipleAnswer(const Question& question) {
  Score score{.of = 0};
  for (int option = 1; option <= int(question.options().size()); ++option) {
    const bool isRight = isOneOfTheRight(question, option);
    score.of += isRight;
    if (isChosen(question, option)) score.right += isRight ? 1 : -1;
  }
  score.right = std::max(score.right, 0);
  return score;
}

void drawTrueFalse(const Sheet& sheet) { drawOptions(sheet, trueFalse); }
Score scoreTrueFalse(const Question& question) { return oneRight(isTrue(question, chosenOption(question))); }

}  // namespace app::Quiz
