// What a book says of one page effect: named values, of which an absent one is told from any other, and
// lists.
#pragma once

#include "app/fields.h"

namespace app::Reader {

// The attributes of one element. Those that are numbers are known by name, and one that doesn't read as a
// number is absent.
class Attributes {
 public:
  bool has(std::string_view name) const { return values_.find(name) != values_.end(); }
  std::string operator[](std::string_view name) const;  // "" when absent
  std::optional<double> number(std::string_view name) const;
  double number(std::string_view name, double otherwise) const { return number(name).value_or(otherwise); }
  Ms time(std::string_view name, Ms otherwise = 0ms) const { return Ms(number(name, otherwise.count())); }
  void set(std::string name, std::string value) { values_[std::move(name)] = std::move(value); }

 private:
  std::map<std::string, std::string, std::less<>> values_;
};

struct Effect : Attributes {
  // "wordsArr", "AnimArr", "createArr" and so on; empty when the book gives none. `has` tells of values
  // alone.
  const std::vector<Attributes>& list(std::string_view name) const;
  bool gives(std::string_view name) const;  // a value or a list that isn't empty
  std::map<std::string, std::vector<Attributes>, std::less<>> lists;
  std::vector<std::string> snds, pngs;  // with an empty entry for each child that names none
};

// A frame has an effect for each element that describes one; a word's are laid over each other, the later
// ones on top.
Effect frameEffect(const xmlNode& element);
void addWordEffect(Effect& effect, const xmlNode& element);

}  // namespace app::Reader
