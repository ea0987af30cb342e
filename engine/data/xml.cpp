#include "engine/data/xml.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <pugixml.hpp>

namespace engine {
namespace {

// The app's own files are about ten levels deep. A malicious file could be deep enough to overflow the stack.
constexpr int maxDepth = 500;

// Tiny elements need far more memory as a tree than in the file. Books stay far below these limits.
constexpr auto maxTags = 300'000, maxAttributes = 2'000'000;

bool copy(const pugi::xml_node& from, xmlNode& to, int depth) {
  if (depth > maxDepth) return false;
  to.name = from.name();
  for (auto attribute : from.attributes()) to.properties.emplace(attribute.name(), attribute.value());
  for (auto inside : from.children()) {
    if (inside.type() != pugi::node_element)
      to.value += inside.value();
    else if (!copy(inside, to.child.emplace_back(), depth + 1))
      return false;
  }
  return true;
}

}  // namespace

std::optional<xmlNode> parseXml(std::string_view text) {
  if (std::ranges::count(text, '<') > maxTags || std::ranges::count(text, '=') > maxAttributes) {
    print("Can't read the XML: " + std::to_string(text.size()) +
          " bytes with too many elements or attributes");
    return {};
  }
  // Decodes character references, but keeps line breaks as they are. Skips declarations and comments.
  pugi::xml_document document;
  auto result = document.load_buffer(text.data(), text.size(), pugi::parse_cdata | pugi::parse_escapes);
  auto root = document.document_element();
  if (!result || !root) {
    print("Can't read the XML at byte " + std::to_string(result.offset) + ": " +
          (result ? "no element" : result.description()));
    return {};
  }
  xmlNode tree;
  if (copy(root, tree, 1)) return tree;
  print("Can't read the XML: over " + std::to_string(maxDepth) + " nested elements");
  return {};
}

std::string escapeXml(std::string_view text) {
  std::string escaped;
  for (unsigned char c : text) {
    if (c < ' ' || c == '&' || c == '<' || c == '>' || c == '"' || c == '\'')
      escaped += "&#" + std::to_string(c) + ";";
    else
      escaped += char(c);
  }
  return escaped;
}

std::string formatNumber(double number) {
  char text[40];
  auto end = std::to_chars(text, text + sizeof text, number, std::chars_format::general, 14).ptr;
  return {text, end};
}

std::optional<double> parseNumber(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n\f\v";
  text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
  text = text.substr(0, text.find_last_not_of(blanks) + 1);
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  double number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return {};
  return number;
}

}  // namespace engine
