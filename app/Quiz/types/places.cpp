// Drag and drop: a picture with boxes on it, and the items that belong in them.
#include <numeric>

#include "app/Quiz/types/types.h"

namespace app::Quiz {
namespace {

// When the child reviews the answers, a quiz on a book's page looks a little different from a quiz in a
// class.
struct Look {
  bool bandFits;      // the coloured band has the size of the item
  double signGap;     // from the lower edge of the band to the centre of its sign
  bool showsUnmoved;  // also draws items that are still in the column on the left
};
constexpr Look onPage{true, 5, true}, inClass{false, 12, false};
const Look& lookOf(const Sheet& sheet) { return sheet.question->isOnPage ? onPage : inClass; }

struct Point {
  double x, y;
  bool operator==(const Point&) const = default;
};

const std::vector<xmlNode>& itemsOf(const Question& question) { return childOf(question.answers(), 1).child; }

// Returns the position of a place. Places are numbered from 1: first the start positions of the items, in a
// column on the left, then the positions of the boxes, one for each item. `Answer::numbers` contains the
// current place of each item, and then that of each box.
Point positionOf(const Question& question, int place) {
  const int items = int(itemsOf(question).size());
  constexpr double first = 239, height = 90;
  const double room = answersBottom(question) - height / 2 - first;
  if (place <= items) return {154, first + fittingStep(room, 120, items) * (place - 1)};
  const xmlNode& box = childOf(childOf(question.answers(), 0), place - items - 1);
  return {numberIn(box, "tileX"), numberIn(box, "tileY")};
}
Point rightPositionOf(const xmlNode& item) {
  return {numberIn(item, "correctX"), numberIn(item, "correctY")};
}

bool isRight(const Question& question, std::size_t item) {
  return positionOf(question, question.answer.numbers[item]) == rightPositionOf(itemsOf(question)[item]);
}

Object pictureOf(const Sheet& sheet, const xmlNode& item) {
  return fitWithin(sheet.picture(item["image"], 110, 90), 150, 100);
}

// An item that is dropped on a box swaps places with it.
void makeDraggable(const Sheet& sheet) {
  const Question& question = *sheet.question;
  auto& items = itemsOf(question);
  auto& places = sheet.answer().numbers;
  if (!question.answer.attempted) {
    places.resize(2 * items.size());
    std::iota(places.begin(), places.end(), 1);
  }
  std::vector<Object> boxes, objects;  // `objects`: the items, and then the boxes
  for (std::size_t i = 0; i < items.size(); ++i) boxes.push_back(sheet.asset("blank_box"));
  for (auto& item : items) objects.push_back(pictureOf(sheet, item));
  objects.insert(objects.end(), boxes.begin(), boxes.end());
  auto putBack = [=](std::size_t index) {
    const Point position = positionOf(*sheet.question, sheet.answer().numbers[index]);
    objects[index].at(position.x, position.y);
  };
  for (std::size_t i = 0; i < objects.size(); ++i) putBack(i);

  for (std::size_t item = 0; item < items.size(); ++item) {
    objects[item].onTouch([=](const Touch& touch) {
      if (touch.began()) {
        touch.capture();
        objects[item].toFront();
      }
      if (!touch.isCaptured()) return;
      if (touch.moved()) objects[item].at(touch.x, touch.y);
      if (!touch.ended()) return;
      auto& places = sheet.answer().numbers;
      for (std::size_t box = boxes.size(); box < objects.size() && touch.phase == Phase::ended; ++box) {
        if (!itemsOverlap(objects[item], objects[box])) continue;
        std::swap(places[item], places[box]);
        sheet.answer().attempted = true;
        putBack(box);
        break;
      }
      putBack(item);
    });
  }
}

// Draws all items at their right places: on a blue band if the child has put them there, else on a green one.
void showSolution(const Sheet& sheet) {
  const bool isChildsAnswer = sheet.answer().attempted;
  const Look& look = lookOf(sheet);
  for (auto& item : itemsOf(*sheet.question)) {
    const auto [x, y] = rightPositionOf(item);
    Object shown = pictureOf(sheet, item).at(x, y);
    const double width = look.bandFits ? shown.width() + 5 : 150;
    const double height = look.bandFits ? shown.height() + 5 : 100;
    sheet.band(isChildsAnswer ? childsBlue : rightGreen, width, height).at(x, y).alpha(0.5);
    shown.toFront();
    if (isChildsAnswer) sheet.sign(true, x, y + height / 2 + look.signGap);
  }
}

// Draws the items where the child has put them, and each wrong one again beside its correct place.
void showMistakes(const Sheet& sheet) {
  const Question& question = *sheet.question;
  const Look& look = lookOf(sheet);
  auto& items = itemsOf(question);
  for (std::size_t i = 0; i < items.size(); ++i) {
    const auto [x, y] = rightPositionOf(items[i]);
    sheet.band(childsBlue, 150, 100).at(x, y).alpha(0.5);
    if (!isRight(question, i)) sheet.band(rightGreen, 150, 100).at(x - 150, y).alpha(0.5);
  }
  for (std::size_t i = 0; i < items.size(); ++i) {
    const auto [x, y] = rightPositionOf(items[i]);
    const int place = question.answer.numbers[i];
    const bool isAtStart = place <= int(items.size());
    if (!isAtStart || look.showsUnmoved) {
      const auto [itemX, itemY] = positionOf(question, place);
      pictureOf(sheet, items[i]).at(itemX, itemY);
    }
    sheet.sign(isRight(question, i), x, y + 62);
    if (isRight(question, i)) continue;
    pictureOf(sheet, items[i]).at(x - 150, y);
    sheet.sign(true, x - 150, y + 62);
  }
}

}  // namespace

Score scorePlaces(const Question& question) {
  Score score{.maximum = int(itemsOf(question).size())};
  for (int item = 0; item < score.maximum; ++item) score.right += isRight(question, item);
  return score;
}

void drawPlaces(const Sheet& sheet) {
  const Question& question = *sheet.question;
  sheet.drawAnswersPicture(592, 680);
  if (!sheet.isReview) return makeDraggable(sheet);
  question.answer.attempted && !question.score().isPerfect() ? showMistakes(sheet) : showSolution(sheet);
}

}  // namespace app::Quiz
