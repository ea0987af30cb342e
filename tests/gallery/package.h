// Finds the packages of books and quizzes that the build has made for the web server.
#pragma once

#include <filesystem>

#include "tests/support/folder.h"

// Returns the path of a package. `given` is either this path itself, or only the package's name. A name is
// looked up in `folder`, which is "books" or "quizzes".
inline std::filesystem::path builtPackage(std::filesystem::path given, const char* folder) {
  if (given.has_extension()) return given;
  const auto build = builtFolder();
  return build / "world/web/VYP" / folder / (given.string() + ".zip");
}
