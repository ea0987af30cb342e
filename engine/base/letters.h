// How long a text is for those who read it.
#pragma once

#include <algorithm>
#include <string_view>

namespace engine {

inline std::size_t letters(std::string_view text) {  // in whatever script, not bytes
  return std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; });
}

}  // namespace engine
