// A picture with empty places on it, and the things that belong there.
#include <numeric>

#include "app/Quiz/types/types.h"

namespace app::Quiz {
namespace {

// What differs in review.
struct Look {
  bool bandFits;      // the colour behind an item
  double signGap;     // below that band
  bool showsUnmoved;  // items that still lie at home
};
constexpr Look onPage{true, 5, true}, inClass{false, 12, false};
const Look& lookOf(const Sheet& sheet) { return sheet.question->isOnPage ? onPage : inClass; }

struct Point {
  double x, y;
  bool operator==(const Point&) const = default;
};

const std::vector<xmlNode>& itemsOf(const Question& question) { return childOf(question.answers(), 1).child; }

// Each item has its home in the column at the left. Then come the boxes' own places, as many as there are
// items.
Point placeOf(const Question& question, int place) {
  const int items = int(itemsOf(question).size());
  constexpr double first = 239, height = 90;
  const double room = answersEnd(question) - height / 2 - first;
  if (place <= items) return {154, first + stepWithin(room, 120, items) * (place - 1)};
  const xmlNode& box = childOf(childOf(question.answers(), 0), place - items - 1);
  return {numberIn(box, "tileX"), numberIn(box, "tileY")};
}
Point rightPlaceOf(const xmlNode& item) { return {numberIn(item, "correctX"), numberIn(item, "correctY")}; }

bool isRight(const Question& question, std::size_t item) {
  return placeOf(question, question.answer.numbers[item]) == rightPlaceOf(itemsOf(question)[item]);
}

Object pictureOf(const Sheet& sheet, const xmlNode& item) {
  return within(sheet.picture(item["image"], 110, 90), 150, 100);
}

// An item that is let go over a box changes places with it.
void letDrag(const Sheet& sheet) {
  const Question& question = *sheet.question;
  auto& items = itemsOf(question);
  auto& places = sheet.answer().numbers;
  if (!question.answer.attempted) {
    places.resize(2 * items.size());
    std::iota(places.begin(), places.end(), 1);
  }
  std::vector<Object> boxes, things;
  for (std::size_t i = 0; i < items.size(); ++i) boxes.push_back(sheet.asset("blank_box"));
  for (auto& item : items) things.push_back(pictureOf(sheet, item));
  things.insert(things.end(), boxes.begin(), boxes.end());
  auto putBack = [=](std::size_t thing) {
    const Point place = placeOf(*sheet.question, sheet.answer().numbers[thing]);
    things[thing].at(place.x, place.y);
  };
  for (std::size_t i = 0; i < things.size(); ++i) putBack(i);

  for (std::size_t item = 0; item < items.size(); ++item) {
    things[item].onTouch([=](const Touch& touch) {
      if (touch.began()) {
        touch.hold();
        things[item].toFront();
      }
      if (!touch.held()) return;
      if (touch.moved()) things[item].at(touch.x, touch.y);
      if (!touch.ended()) return;
      auto& places = sheet.answer().numbers;
      for (std::size_t box = boxes.size(); box < things.size() && touch.phase == Phase::ended; ++box) {
        if (!itemsOverlap(things[item], things[box])) continue;
        std::swap(places[item], places[box]);
        sheet.answer().attempted = true;
        putBack(box);
        break;
      }
      putBack(item);
    });
  }
}

// All on their places, on blue when the child has put them there.
void showSolution(const Sheet& sheet) {
  const bool isChilds = sheet.answer().attempted;
  const Look& look = lookOf(sheet);
  for (auto& item : itemsOf(*sheet.question)) {
    const auto [x, y] = rightPlaceOf(item);
    Object shown = pictureOf(sheet, item).at(x, y);
    const double width = look.bandFits ? shown.width() + 5 : 150;
    const double height = look.bandFits ? shown.height() + 5 : 100;
    sheet.band(isChilds ? childsBlue : rightGreen, width, height).at(x, y).alpha(0.5);
    shown.toFront();
    if (isChilds) sheet.sign(true, x, y + height / 2 + look.signGap);
  }
}

// Where the child has put them; what is wrong stands once more beside its right place.
void showMistakes(const Sheet& sheet) {
  const Question& question = *sheet.question;
  const Look& look = lookOf(sheet);
  auto& items = itemsOf(question);
  for (std::size_t i = 0; i < items.size(); ++i) {
    const auto [x, y] = rightPlaceOf(items[i]);
    sheet.band(childsBlue, 150, 100).at(x, y).alpha(0.5);
    if (!isRight(question, i)) sheet.band(rightGreen, 150, 100).at(x - 150, y).alpha(0.5);
  }
  for (std::size_t i = 0; i < items.size(); ++i) {
    const auto [x, y] = rightPlaceOf(items[i]);
    const int place = question.answer.numbers[i];
    const bool isAtHome = place <= int(items.size());
    if (!isAtHome || look.showsUnmoved) {
      const auto [itsX, itsY] = placeOf(question, place);
      pictureOf(sheet, items[i]).at(itsX, itsY);
    }
    sheet.sign(isRight(question, i), x, y + 62);
    if (isRight(question, i)) continue;
    pictureOf(sheet, items[i]).at(x - 150, y);
    sheet.sign(true, x - 150, y + 62);
  }
}

}  // namespace

Score scorePlaces(const Question& question) {
  Score score{.of = int(itemsOf(question).size())};
  for (int item = 0; item < score.of; ++item) score.right += isRight(question, item);
  return score;
}

void drawPlaces(const Sheet& sheet) {
  const Question& question = *sheet.question;
  sheet.answersPicture(592, 680);
  if (!sheet.isReview) return letDrag(sheet);
  question.answer.attempted && !question.score().isAll() ? showMistakes(sheet) : showSolution(sheet);
}

}  // namespace app::Quiz
