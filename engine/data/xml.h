// XML parsing, and conversions between numbers and text.
#pragma once

#include <map>

#include "engine/base/base.h"

namespace engine {

struct xmlNode {
  std::string name;
  std::string value;                                           // the text content
  std::map<std::string, std::string, std::less<>> properties;  // the attributes
  std::vector<xmlNode> child;                                  // the child elements, in order

  bool has(std::string_view property) const { return properties.find(property) != properties.end(); }
  std::string operator[](std::string_view property) const {  // "" when absent
    auto found = properties.find(property);
    return found == properties.end() ? std::string() : found->second;
  }
};

// Parses XML and returns the root element. Accepts both kinds of quotes and a bare "&", decodes character
// references, and loads nothing from outside. Returns nothing if the XML is malformed or too large, and logs
// why.
std::optional<xmlNode> parseXml(std::string_view text);

std::string escapeXml(std::string_view text);  // for attribute values and texts

std::string formatNumber(double number);  // like "%.14g", but the same in every locale
// Returns nothing unless the whole text is a number. Ignores whitespace around it.
std::optional<double> parseNumber(std::string_view text);

}  // namespace engine
