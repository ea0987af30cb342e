// A drop-down: a box that shows the choice, and the list of all in its place as soon as it is touched. A
// touch on a row chooses it; one beside the list only closes it.
#pragma once

#include "app/fields.h"
#include "app/look.h"

namespace app {

inline constexpr Colour listEdge{0.76, 0.65, 0.46};  // around lists to choose from, as around entry fields

struct ChoiceStyle {
  double x = 0, y = 0;  // the middle of the box
  double width = 300, height = 50;
  Colour box = grey(1, 0.9);  // `clear` where the panel's picture has one
  double corner = 10;
  double listWidth = 0;     // 0: as the box
  double listHeight = 150;  // at most
  bool bar = true;
  double gap = 10;       // between rows
  double rowHeight = 0;  // from top to top, with letters that fit in; 0: as high as its words and the gap
  TextStyle letters{.size = 25, .colour = look::ink};
  std::string pictures{};  // a folder that holds one for each row, by its words; they stand in front
};

class Choice : public Group {
 public:
  Choice() = default;
  Choice(const Object& all, Text shown, const TextStyle& letters, double height)
      : Group(all), shown_(std::move(shown)), letters_(letters), height_(height) {}
  const std::string& text() const { return shown_.text(); }  // of the row chosen, or what stood there first
  void text(const std::string& words) const {                // in letters that fit into the box
    shown_.text(words).textSize(fitting(words, letters_, height_).size);
  }

 private:
  Text shown_;
  TextStyle letters_;
  double height_ = 0;
};

// `first` stands in the box until a row is chosen; `chosen` gets the row's number.
Choice choice(const ChoiceStyle& style, const std::string& first, const std::vector<std::string>& rows,
              std::function<void(int row)> chosen = {});

}  // namespace app
