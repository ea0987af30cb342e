// Maximum lengths of names and titles, so that they fit into lists. The services also refuse texts that are
// longer than the first three of these constants allow (cloud/forms.cpp).
#pragma once

#include <cstddef>

namespace app {

inline constexpr std::size_t maxFullNameLength = 64;  // of people and classrooms
inline constexpr std::size_t maxClassCodeLength = 16;
inline constexpr std::size_t maxTitleLength = 100;  // of a book
// For the title of a book that a child creates, and for the child's pen name: message bubbles, questions and
// lists have room for this length.
inline constexpr std::size_t maxChildsTitleLength = 60;

}  // namespace app
