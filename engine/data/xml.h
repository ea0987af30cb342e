// XML files as trees, and numbers as texts.
#pragma once

#include <map>

#include "engine/base/base.h"

namespace engine {

struct xmlNode {
  std::string name;
  std::string value;                                           // the text inside
  std::map<std::string, std::string, std::less<>> properties;  // the attributes
  std::vector<xmlNode> child;                                  // the elements inside, in order

  bool has(std::string_view property) const { return properties.find(property) != properties.end(); }
  std::string operator[](std::string_view property) const {  // "" when absent
    auto found = properties.find(property);
    return found == properties.end() ? std::string() : found->second;
  }
};

// The root element. Takes either kind of quote and a bare "&", decodes references, loads nothing from
// outside. Bad nesting gives nothing and a line in the log.
std::optional<xmlNode> parseXml(std::string_view text);

std::string escapeXml(std::string_view text);  // for attribute values and texts

std::string numberText(double number);  // as by "%.14g", whatever the locale
// The whole text has to be a number; blanks around it may be.
std::optional<double> textNumber(std::string_view text);

}  // namespace engine
