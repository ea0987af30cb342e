// A text as its reader counts it: a letter and the signs on it are one.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::vector<std::string> characters(std::string_view text);

// The same text, however its signs were typed: with their letters, or after them.
std::string composed(std::string_view text);

}  // namespace engine
