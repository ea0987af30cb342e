// Two types of questions. In a sequence, the child drags pictures into the right order. In pairs, the child
// drags each picture below its partner.
#include <algorithm>
#include <numeric>

#include "app/Quiz/types/types.h"

namespace app::Quiz {
namespace {

// What differs between a question on a book's page and one in the classroom's quiz.
struct Look {
  // A missing picture is replaced by an empty card. These are its widths in a sequence and in pairs.
  double cardWidth, partnerWidth;
  // Two pictures swap when their inner parts overlap. The inner part excludes a margin of this width on the
  // left and on the right.
  double margin;
  double panelX;  // of the panel with the child's pairs
};
constexpr Look onPage{120, 120, 20, 110}, inClass{175, 158, 70, 60};
const Look& lookOf(const Sheet& sheet) { return sheet.question->isOnPage ? onPage : inClass; }

using Slots = std::vector<int>;  // the slot of each picture, counted from the left

struct Row {
  Anchor anchor;
  double x, step, y;  // the first slot's position, and the distance between slots
  double slot(int number) const { return x + step * (number - 1); }
};
constexpr Row sequence{centre, 256, 180, 342}, upper{left, 134, 200, 262}, lower{left, 134, 200, 442};

// The layout for 2, 3 or 4 pictures.
struct Layout {
  double arrowX, arrowScale;
  double panelWidth, panelX;  // of the panel with the correct pairs; the child's panel has the same width
};
constexpr std::array layouts{Layout{352, 0.7, 220, 535}, Layout{442, 0.9, 330, 530},
                             Layout{512, 1, 435, 534}};
int columns(std::size_t pictures) { return pictures == 3 || pictures == 4 ? int(pictures) : 2; }
const Layout& layoutOf(std::size_t pictures) { return layouts[columns(pictures) - 2]; }

// The pictures that the child drags to their partners.
const std::vector<xmlNode>& movable(const Question& question) { return childOf(question.answers(), 1).child; }

Slots rightSlots(const std::vector<xmlNode>& pictures) {
  Slots slots;
  for (auto& picture : pictures) slots.push_back(ordinal(picture["correct"]));
  return slots;
}
Slots inOrder(std::size_t count) {
  Slots slots(count);
  std::iota(slots.begin(), slots.end(), 1);
  return slots;
}

Score countRight(const Slots& child, const Slots& right) {
  Score score{.maximum = int(right.size())};
  for (std::size_t i = 0; i < std::min(child.size(), right.size()); ++i) score.right += child[i] == right[i];
  return score;
}

std::vector<Object> drawRow(const Sheet& sheet, const std::vector<xmlNode>& pictures, const Slots& slots,
                            const Row& row, double scale = 1) {
  std::vector<Object> drawn;
  const bool isSequence = row.anchor == centre;
  const double width = isSequence ? lookOf(sheet).cardWidth : lookOf(sheet).partnerWidth;
  for (std::size_t i = 0; i < pictures.size(); ++i) {
    drawn.push_back(fitWithin(sheet.picture(pictures[i]["image"], width, 110), isSequence ? 175 : 158, 130));
    drawn.back().anchor(row.anchor).at(row.slot(slots[i]), row.y).scale(scale);
  }
  return drawn;
}

// A picture that is dragged over another one swaps slots with it.
void makeDraggable(const Sheet& sheet, const std::vector<xmlNode>& pictures, const Row& row) {
  Answer& answer = sheet.answer();
  if (!answer.attempted) answer.numbers = inOrder(pictures.size());
  const auto items = drawRow(sheet, pictures, answer.numbers, row);
  // Pictures can't overlap by more than their width. Small ones get a smaller margin, so that they can swap.
  double margin = lookOf(sheet).margin;
  for (auto& item : items) margin = std::min(margin, (item.width() - 40) / 2);
  for (std::size_t dragged = 0; dragged < items.size(); ++dragged) {
    items[dragged].onTouch([=](const Touch& touch) {
      Answer& answer = sheet.answer();
      auto& slots = answer.numbers;
      const Object& item = items[dragged];
      if (touch.began()) {
        touch.capture();
        item.toFront();
      }
      if (!touch.isCaptured()) return;
      if (touch.ended()) item.x(row.slot(slots[dragged]));
      if (!touch.moved()) return;
      item.x(std::clamp(touch.x, row.slot(1), row.slot(4)));
      for (std::size_t other = 0; other < items.size(); ++other) {
        if (other == dragged || !itemsOverlap(item, items[other], margin, 0)) continue;
        std::swap(slots[dragged], slots[other]);
        items[other].x(row.slot(slots[other]));
        answer.attempted = true;
        return;
      }
    });
  }
}

void drawArrows(const Sheet& sheet, std::size_t count, const Row& row, double scale) {
  for (int column = 1; column <= int(count); ++column)
    sheet.asset("twoarrow").at(row.slot(column), row.y).scale(scale, 0.4).rotation(90).swallowTouches();
}

// Draws small pairs on a panel.
void drawPanel(const Sheet& sheet, Colour colour, double x, double firstX, const Slots& slots) {
  auto& partners = childOf(sheet.question->answers(), 0).child;
  auto row = [=](double x, double y) { return Row{left, x, 105, y}; };
  sheet.band(colour, layoutOf(slots.size()).panelWidth, 260).anchor(topLeft).at(x, 210);
  drawRow(sheet, partners, inOrder(partners.size()), row(firstX, 267), 0.65);
  drawRow(sheet, movable(*sheet.question), slots, row(firstX, 417), 0.65);
  drawArrows(sheet, slots.size(), row(firstX + 50, 342), 0.35);
}

}  // namespace

Score scoreSequence(const Question& question) {
  return countRight(question.answer.numbers, rightSlots(question.options()));
}
Score scorePairs(const Question& question) {
  return countRight(question.answer.numbers, rightSlots(movable(question)));
}

void drawSequence(const Sheet& sheet) {
  auto& pictures = sheet.question->options();
  const Layout& layout = layoutOf(pictures.size());
  Object arrow = sheet.asset("arrow").at(layout.arrowX, 462).scale(layout.arrowScale, 0.8).swallowTouches();
  if (!sheet.isReview) return makeDraggable(sheet, pictures, sequence);

  const Answer& answer = sheet.answer();
  const Slots right = rightSlots(pictures);
  const double width = 180 * columns(pictures.size()) + 30;
  if (!answer.attempted || sheet.question->score().isPerfect()) {
    sheet.band(answer.attempted ? childsBlue : rightGreen, width, 170).anchor(topLeft).at(150, 257);
    drawRow(sheet, pictures, right, sequence);
    if (answer.attempted) sheet.sign(true, 110, 330);
    return;
  }
  sheet.band(childsBlue, width, 145).anchor(topLeft).at(150, 208);
  drawRow(sheet, pictures, answer.numbers, {centre, 256, 180, 280}, 0.9);
  sheet.band(rightGreen, width, 145).anchor(topLeft).at(150, 379);
  drawRow(sheet, pictures, right, {centre, 256, 180, 451}, 0.9);
  for (std::size_t i = 0; i < right.size(); ++i)
    sheet.sign(answer.numbers[i] == right[i], sequence.slot(answer.numbers[i]), 366);
  arrow.y(542);
}

void drawPairs(const Sheet& sheet) {
  const Answer& answer = sheet.answer();
  auto& pictures = movable(*sheet.question);
  auto& partners = childOf(sheet.question->answers(), 0).child;
  const Slots right = rightSlots(pictures);
  if (sheet.isReview && answer.attempted && !sheet.question->score().isPerfect()) {
    const Layout& layout = layoutOf(pictures.size());
    constexpr double gap = 6;
    const double x = std::min(lookOf(sheet).panelX, layout.panelX - gap - layout.panelWidth);
    drawPanel(sheet, childsBlue, x, x + 9, answer.numbers);
    drawPanel(sheet, rightGreen, layout.panelX, 544, right);
    for (std::size_t i = 0; i < right.size(); ++i)
      sheet.sign(answer.numbers[i] == right[i], x + 59 + 105 * (answer.numbers[i] - 1), 490);
    return;
  }
  if (sheet.isReview)
    sheet.band(answer.attempted ? childsBlue : rightGreen, 200 * columns(pictures.size()) - 10, 160)
        .anchor(topLeft)
        .at(120, 360);
  drawRow(sheet, partners, inOrder(partners.size()), upper);
  drawArrows(sheet, pictures.size(), {centre, 204, 200, 353}, 0.2);
  if (!sheet.isReview) return makeDraggable(sheet, pictures, lower);
  drawRow(sheet, pictures, right, lower);
  if (answer.attempted) sheet.sign(true, 90, 430);
}

}  // namespace app::Quiz
