// The data of a page effect from a book's XML: named values, which can be absent, and lists.
#pragma once

#include "app/globals.h"

namespace app::Reader {

// The attributes of an XML element. A numeric attribute whose value isn't a number is treated as absent.
class Attributes {
 public:
  bool has(std::string_view name) const { return values_.find(name) != values_.end(); }
  std::string operator[](std::string_view name) const;  // "" when absent
  std::optional<double> number(std::string_view name) const;
  double number(std::string_view name, double fallback) const { return number(name).value_or(fallback); }
  Ms time(std::string_view name, Ms fallback = 0ms) const { return Ms(number(name, fallback.count())); }
  void set(std::string name, std::string value) { values_[std::move(name)] = std::move(value); }

 private:
  std::map<std::string, std::string, std::less<>> values_;
};

struct Effect : Attributes {
  // Returns a list such as "wordsArr", "AnimArr" or "createArr"; empty if the book doesn't contain it. `has`
  // only checks values, not lists.
  const std::vector<Attributes>& list(std::string_view name) const;
  bool hasValueOrList(std::string_view name) const;  // whether there is a non-empty value or list
  std::map<std::string, std::vector<Attributes>, std::less<>> lists;
  // For child elements that aren't entries of a list. If the first of them has the attribute "sndName",
  // `snds` contains this attribute of each child element, or "" for an element without it. Otherwise `pngs`
  // contains the attribute "pngName" in the same way.
  std::vector<std::string> snds, pngs;
};

// In a frame, each effect element is an effect of its own. The effect elements of a word are merged into one
// effect, where later elements override earlier ones.
Effect frameEffect(const xmlNode& element);
void addWordEffect(Effect& effect, const xmlNode& element);

}  // namespace app::Reader
