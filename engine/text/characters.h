// Splits text into user-perceived characters (grapheme clusters): a letter and its combining marks are one.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::vector<std::string> characters(std::string_view text);

// Returns the text in Unicode normalization form C, so that equal texts are equal strings.
std::string composed(std::string_view text);

}  // namespace engine
