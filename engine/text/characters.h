// A text as its reader counts it: a letter and the signs on it are one.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::vector<std::string> characters(std::string_view text);

}  // namespace engine
