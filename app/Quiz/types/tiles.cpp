// Questions that show a picture with tiles on it. One of the tiles is the right answer.
#include "app/Quiz/types/types.h"

namespace app::Quiz {
namespace {

int chosenTile(const Question& question) {
  return question.answer.attempted ? question.answer.numbers[0] : 0;
}

void colourTiles(const Sheet& sheet, const Group& tiles) {
  const int chosen = chosenTile(*sheet.question), right = sheet.isReview ? rightTile(*sheet.question) : 0;
  for (int number = 1; auto& tile : tiles.children()) {
    const char* box = number == chosen ? "blue_box" : number == right ? "box_green" : "blank_box";
    tile.picture(quizAssetFile(box));
    ++number;
  }
}

}  // namespace

int rightTile(const Question& question) {
  int right = 0;
  for (int number = 1; auto& tile : question.options()) {
    if (tile["correct"] == "yes") right = number;
    ++number;
  }
  return right;
}

Score scoreHotspot(const Question& question) {
  return {.right = chosenTile(question) == rightTile(question)};
}

void drawHotspot(const Sheet& sheet) {
  const Question& question = *sheet.question;
  auto& answers = question.answers();
  sheet.drawAnswersPicture(centreX, 760);
  Group tiles = group();
  tiles.into(sheet.root);
  for (int number = 1; auto& option : question.options()) {
    Object tile = quizAsset("blank_box").into(tiles);
    tile.at(numberIn(option, "tileX"), numberIn(option, "tileY"));
    tile.scale(numberIn(answers, "tileScaleX", 1), numberIn(answers, "tileScaleY", 1));
    const bool isChosen = number == chosenTile(question), isRight = number == rightTile(question);
    if (sheet.isReview && (isChosen || isRight)) sheet.sign(isRight, tile.x(), tile.bounds().bottom + 15);

    // In a review, the tiles usually ignore touches. But if the question has no button to submit the answer,
    // the child can still try the tiles that have no sign.
    const bool reacts = !sheet.isReview || (question.submitsOnTouch() && !isChosen && !isRight);
    auto touched = [=] {
      sheet.answer() = {.attempted = true, .numbers = {number}};
      colourTiles(sheet, tiles);
      if (sheet.question->submitsOnTouch()) sheet.host->answered();
    };
    if (reacts)
      tile.onRelease(touched, anywhere);
    else
      tile.swallowTouches();
    ++number;
  }
  colourTiles(sheet, tiles);
}

}  // namespace app::Quiz
