// The length of a text.
#pragma once

#include <algorithm>
#include <string_view>

namespace engine {

inline std::size_t characterCount(std::string_view text) {  // in code points, not bytes
  return std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; });
}

}  // namespace engine
