// How many letters names and titles have. The services refuse longer ones, since these stand in lists beside
// others'; fields take no more.
#pragma once

#include <cstddef>

namespace app {

inline constexpr std::size_t longestFullName = 64;  // of people and classrooms
inline constexpr std::size_t longestClassCode = 16;
inline constexpr std::size_t longestTitle = 100;  // of a book
// Of a book that a child begins, and of its pen name: bubbles, questions and lists have room for so much.
inline constexpr std::size_t longestChildsTitle = 60;

}  // namespace app
