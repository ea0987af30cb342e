// What the build has packed for the services, as the programs beside this take it up.
#pragma once

#include <filesystem>

// A package by its file, or by its name among those in this folder of the web server.
inline std::filesystem::path builtPackage(std::filesystem::path given, const char* folder) {
  if (given.has_extension()) return given;
  const auto build = std::filesystem::canonical("/proc/self/exe").parent_path().parent_path();
  return build / "world/web/VYP" / folder / (given.string() + ".zip");
}
