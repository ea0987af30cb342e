// Lines of text, and drop-down lists between them. Only one list is open at a time.
#include <algorithm>

#include "app/Quiz/types/types.h"
#include "app/look.h"

namespace app::Quiz {
namespace {

struct Look {
  double width, height;  // of a box, and of each entry of its list
  double step;           // from row to row
  double fontSize = 30;

  Look scaled(double scale) const {  // scaling down keeps the width and the font size
    const double wider = std::max(1.0, scale);
    return {width * wider, height * scale, step * scale, fontSize * wider};
  }
};
constexpr Look textLook{240, 50, 50}, pictureLook{200, 75, 60};
// If there are only a few rows, the distance between them is up to 1.4 times the usual one.
constexpr double maxScale = 1.4;
constexpr double boxX = 114;
constexpr Colour rim{0.49, 0.35, 0.18};

// Returns whether the entries of the lists are pictures. The last entry decides for the whole question.
bool hasPictures(const Question& question) {
  bool pictures = false;
  for (auto& row : question.options())
    for (auto& entry : row.child)
      if (entry.has("text") || entry.has("image")) pictures = !entry.has("text");
  return pictures;
}

const Look& usualLook(const Question& question) { return hasPictures(question) ? pictureLook : textLook; }

// Returns the number of the chosen entry of a list, from 1 on, or 0 for none.
int choice(const Question& question, std::size_t list) {
  const auto& chosen = question.answer.numbers;
  return list < chosen.size() ? chosen[list] : 0;
}

bool isRight(const Question& question, const xmlNode& box, std::size_t list) {
  const int chosen = choice(question, list);
  const char* attribute = hasPictures(question) ? "image" : "text";
  return chosen > 0 && childOf(box, chosen - 1)[attribute] == box["correct"];
}

// A drop-down list: a box with the chosen entry, which opens the list.
struct List {
  Sheet sheet;
  const xmlNode* box;
  std::size_t number;
  Look look;
  Group boxGroup;    // its origin is the middle of the box's left edge
  Group boxContent;  // the chosen entry
  Group open;        // the open list, shared by all boxes

  Object background(const Group& into, double y = 0) const {
    return roundedRectangle(look.width, look.height, 14).anchor(left).at(0, y).into(into);
  }

  Object picture(const std::string& name) const {
    const Object shown = sheet.picture(name, 90, 60);
    constexpr double margin = 8;
    return shown.scale(std::min({1.0, look.width / shown.width(), (look.height - margin) / shown.height()}));
  }

  Object draw(const xmlNode& entry, const Group& into) const {
    const bool isPicture = hasPictures(*sheet.question) && entry.has("image");
    const TextStyle style{
        .size = look.fontSize, .width = look.width - 10, .colour = look::blue, .align = Align::centre};
    Object drawn = isPicture ? picture(entry["image"])
                             : Object(text(entry["text"], shrinkToFit(entry["text"], style, look.height)));
    return drawn.x(look.width / 2).into(into);
  }

  void showChoice() const {
    removeAll(boxContent);
    const int chosen = choice(*sheet.question, number);
    if (chosen == 0) return void(draw({.properties = {{"text", "Tap & Select"}}}, boxContent));
    Object drawn = draw(childOf(*box, chosen - 1), boxContent);
    if (hasPictures(*sheet.question)) drawn.anchor(left).x(0);
  }

  void choose(int entry) const {
    removeAll(open);
    sheet.answer().numbers[number] = entry;
    sheet.answer().attempted = true;
    showChoice();
  }

  // Opens the list below the box. If the list would then cover the buttons at the bottom of the screen, opens
  // it beside the box.
  void openList() const {
    constexpr double gap = 10;
    const double entries = double(box->child.size()), end = answersBottom(*sheet.question);
    const double boxTop = boxGroup.y() - look.height / 2, boxEnd = boxGroup.y() + look.height / 2;
    const Look& usual = usualLook(*sheet.question);
    const bool isBelow = boxEnd + usual.height * entries <= end;
    const double room = end - (isBelow ? boxEnd : answersTop);
    List entryBox = *this;  // the entries are drawn like the box, but may be smaller
    entryBox.look = usual.scaled(std::min(look.height, room / entries) / usual.height);
    const auto [width, height, step, fontSize] = entryBox.look;

    open.at(boxGroup.x(), boxGroup.y()).toFront();
    // A touch on the box closes the list, but the second tap of a double tap must not.
    ignoreAccidentalTaps(button(open, 0, [open = open] { removeAll(open); }));
    const Group list = group().into(open);
    list.x(isBelow ? 0 : look.width + gap);
    list.y((isBelow ? boxEnd : std::min(boxTop, end - height * entries)) - boxGroup.y());
    roundedRectangle(width, height * entries, 14).anchor(topLeft).stroke(rim, 3).into(list);
    for (int number = 1; number <= entries; ++number) {
      const double y = height * (number - 0.5);
      entryBox.draw(box->child[number - 1], list).y(y);
      entryBox.button(list, y, [self = *this, number] { self.choose(number); });
    }
  }

  // An invisible button with the size of the box.
  Object button(const Group& into, double y, std::function<void()> act) const {
    return background(into, y).alpha(0).touchableWhenClear().onRelease(std::move(act), anywhere);
  }

  void review() const {
    const bool isCorrect = isRight(*sheet.question, *box, number);
    const double x = boxGroup.x() + look.width, y = boxGroup.y();
    sheet.sign(isCorrect, x + 30, y);
    if (isCorrect) return;
    if (hasPictures(*sheet.question)) return void(picture((*box)["correct"]).anchor(left).at(x + 80, y));
    const std::string correct = (*box)["correct"];
    const double room = std::min(550.0, 980 - x - 80);
    TextStyle style = shrinkToFit(correct, {.size = look.fontSize, .width = room}, look.height);
    // Dark green text, with a light green and a yellow shadow.
    for (auto [colour, down] :
         {std::pair(Colour{0, 1, 0, 0.3}, 1), {{1, 1, 0, 0.784}, -1}, {{0.298, 0.6, 0}, 0}}) {
      style.colour = colour;
      text(correct, style).anchor(left).at(x + 80, y + down).into(sheet.root);
    }
  }
};

}  // namespace

Score scoreLists(const Question& question) {
  Score score{.maximum = 0};
  for (auto& row : question.options())
    if (row.name == "optionbox") score.right += isRight(question, row, score.maximum++);
  return score;
}

void drawLists(const Sheet& sheet) {
  const Look& usual = usualLook(*sheet.question);
  auto [y, step] = placeRows(*sheet.question, usual.step * maxScale, usual.height / usual.step);
  const Look look = usual.scaled(step / usual.step);
  Group open = group();
  std::size_t count = 0;
  // The companion is an animal beside the lists. In a review, the right answers take its place.
  if (!sheet.isReview) sheet.drawCompanion(112, look.fontSize);
  for (auto& row : sheet.question->options()) {
    if (row.name == "ques")
      sheet.words(row["text"], {.size = look.fontSize, .width = 800}, step).at(centreX, y);
    if (row.name == "optionbox") {
      const List list{sheet, &row, count++, look, group().at(boxX, y), group(), open};
      sheet.answer().numbers.resize(std::max(sheet.answer().numbers.size(), count));
      list.boxGroup.into(sheet.root);
      list.background(list.boxGroup).stroke(rim, 3);
      list.boxContent.into(list.boxGroup);
      list.showChoice();
      list.button(list.boxGroup, 0, [=] {
        if (!sheet.isReview && open.children().empty()) list.openList();  // one at a time
      });
      if (sheet.isReview) list.review();
    }
    y += step;
  }
  open.into(sheet.root);
}

}  // namespace app::Quiz
