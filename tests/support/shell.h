#pragma once

#include <regex>
#include <string>

// Quotes a word for the shell. The project's path may contain an apostrophe.
inline std::string shellQuoted(const std::string& word) {
  return "'" + std::regex_replace(word, std::regex("'"), R"('\'')") + "'";
}
