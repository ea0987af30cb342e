// What the build has packed for the services, as the programs beside this take it up.
#pragma once

#include <filesystem>

#include "tests/support/folder.h"

// A package by its file, or by its name among those in this folder of the web server.
inline std::filesystem::path builtPackage(std::filesystem::path given, const char* folder) {
  if (given.has_extension()) return given;
  const auto build = builtFolder();
  return build / "world/web/VYP" / folder / (given.string() + ".zip");
}
