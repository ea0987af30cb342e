// A drop-down: a box with the current choice. A touch on the box opens the list in its place; a touch on a
// row chooses it, and a touch outside only closes the list.
#pragma once

#include "app/globals.h"
#include "app/look.h"

namespace app {

inline constexpr Colour listEdge{0.76, 0.65, 0.46};  // border of lists; entry fields have the same

struct DropDownStyle {
  double x = 0, y = 0;  // centre of the box
  double width = 300, height = 50;
  Colour box = grey(1, 0.9);  // `clear` if the picture behind it already shows a box
  double corner = 10;
  double listWidth = 0;     // 0: width of the box
  double listHeight = 150;  // maximum
  bool bar = true;          // whether the list has a scroll bar
  double gap = 10;          // between rows
  double rowHeight = 0;     // fixed height, to which the text is fitted; 0: height of the text plus `gap`
  TextStyle letters{.size = 25, .colour = look::ink};
  std::string pictures{};  // folder of icons for the rows, named after their texts
};

class DropDown : public Group {
 public:
  DropDown() = default;
  DropDown(const Object& all, Text shown, const TextStyle& letters, double height)
      : Group(all), shown_(std::move(shown)), letters_(letters), height_(height) {}
  const std::string& text() const { return shown_.text(); }  // text of the chosen row, or the initial text
  void text(const std::string& words) const {                // scaled down to fit the box
    shown_.text(words).textSize(shrinkToFit(words, letters_, height_).size);
  }

 private:
  Text shown_;
  TextStyle letters_;
  double height_ = 0;
};

// `first` is shown in the box until a row is chosen; `chosen` gets the row's index.
DropDown dropDown(const DropDownStyle& style, const std::string& first, const std::vector<std::string>& rows,
                  std::function<void(int row)> chosen = {});

}  // namespace app
