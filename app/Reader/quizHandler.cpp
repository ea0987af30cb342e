#include "app/Reader/quizHandler.h"

#include <algorithm>

#include "app/Reader/convertXml.h"
#include "app/Reader/quizHandler/parts.h"

namespace app::Reader::quizHandler {
namespace {

using Quiz::numberIn;

Quiz::Question queans;
Quiz::Drawn drawn;
Group screen, questionLayer;
Object submitBtn;

bool isForToddlers(const Quiz::Question& question) { return question.element["type"] == "ToddlerQuiz"; }

constexpr double textX = 472, textY = 139, textWidth = 800;  // of the question, by default

// Draws the question's text where the book places it. If the book has no `textY`, or the type of question
// ignores it, the text is above the answers and beside the picture.
void drawQuestionText(const Quiz::Sheet& sheet) {
  const xmlNode& prompt = sheet.question->prompt();
  const Quiz::PageRules rules = sheet.question->pageRules();
  if (!rules.hasTextAboveRows && (prompt.has("textY") || !prompt.has("text"))) return drawText(sheet, centre);
  constexpr double top = 44;
  const double x = rules.hasTextAboveRows ? textX : numberIn(prompt, "textX", textX),
               width = prompt["image"].empty() ? textWidth : rules.textBesideImage;
  const Text words = sheet.words((rules.hasTextAboveRows ? "Q. " : "") + prompt["text"],
                                 {.size = 30, .width = width}, rules.answersY - top);
  words.at(x - (textWidth - width) / 2, std::min(textY, rules.answersY - words.height() / 2));
}

void drawHeading(const Quiz::Sheet& sheet) {
  const xmlNode& question = sheet.question->element;
  if (isForToddlers(*sheet.question)) return drawToddlerQuiz(sheet);
  if (!sheet.question->type()) return;
  if (question.has("bg")) {
    Object background =
        picture(sheet.host->picture(question["bg"])).at(centreX, centreY).into(sheet.backdrop);
    if (sheet.question->pageRules().hasBackgroundPosition) {
      background.at(numberIn(question, "bgX", centreX), numberIn(question, "bgY", centreY));
      background.scale(numberIn(question, "xScale", 1), numberIn(question, "yScale", 1));
    }
  }
  drawQuestionText(sheet);
}

void review();

const Quiz::Host host{.heading = drawHeading,
                      .picture = effectFile,
                      .sound = [](const std::string& name) { return bookFile(name); },
                      .answered = review};

void questionArea(bool isReview) {
  submitBtn.visible(!isReview && !queans.submitsOnTouch() && !isForToddlers(queans));
  drawn = draw(queans, host, isReview, questionLayer);
}

void review() {
  stopRewards();
  drawn.remove();  // also ends typing, so that the typed text counts
  questionArea(true);
  rewardAnswer(queans);
  drawn.feedback.toFront();  // a reward may cover the whole page
}

}  // namespace

void drawText(const Quiz::Sheet& sheet, Anchor anchor) {
  const xmlNode& prompt = sheet.question->prompt();
  const double x = numberIn(prompt, "textX", textX), y = numberIn(prompt, "textY", textY);
  if (prompt.has("text"))
    sheet.words(prompt["text"], {.size = 30, .width = textWidth}, 180).anchor(anchor).at(x, y);
  else if (prompt.has("textImg"))
    sheet.picture(prompt["textImg"]).anchor(topLeft).at(x, y);
}

void init(const Effect& effect) {
  removeItems();
  const Path file = bookFile(effect["xmlName"]);
  const auto text = readFileIfExists(file);
  const auto quizDoc = text ? parseXml(*text) : std::nullopt;
  const double quesNum = effect.number("quesNum", 0);
  if (!quizDoc || quesNum < 1 || quesNum > double(quizDoc->child.size())) return;
  queans = {.element = quizDoc->child[std::size_t(quesNum) - 1], .isOnPage = true};

  // All parts are in one group that is created now, so that the reader's controls stay above everything that
  // is drawn later.
  screen = group();
  questionLayer = group();
  submitBtn = Quiz::quizAsset("submit_button").at(462, 594);
  // Blocks taps that miss an answer: two of them would count as a double tap, which closes the book's open
  // frame. A double tap outside of this area still closes the frame.
  Object tapBlocker = rectangle(canvasWidth - 120, canvasHeight - 120).at(centreX, centreY + 30).alpha(0);
  tapBlocker.touchableWhenClear();
  for (Object part : {tapBlocker.swallowTouches(), Object(questionLayer), submitBtn}) part.into(screen);
  ignoreAccidentalTaps(submitBtn).onRelease(review);  // the frame may have been opened by taps at this place
  questionArea(false);
}

void removeItems() {
  stopRewards();
  drawn.remove();
  screen.remove();
}

}  // namespace app::Reader::quizHandler
