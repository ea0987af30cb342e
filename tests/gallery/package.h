// Finds the packages that the build has made for the web server.
#pragma once

#include <filesystem>

#include "tests/support/folder.h"

// Returns the path of a package. `given`: this path, or the name of a package in `folder` on the web server.
inline std::filesystem::path builtPackage(std::filesystem::path given, const char* folder) {
  if (given.has_extension()) return given;
  const auto build = builtFolder();
  return build / "world/web/VYP" / folder / (given.string() + ".zip");
}
