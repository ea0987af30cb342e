#pragma once

#include <regex>
#include <string>

// One word for the shell, also where the project's folder has an apostrophe in its name.
inline std::string forShell(const std::string& word) {
  return "'" + std::regex_replace(word, std::regex("'"), R"('\'')") + "'";
}
