#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

// A fresh folder for a test, in memory where there is room: app and services wait for the disk at every step
// that must last.
inline std::string freshFolder(const std::string& name) {
  const char* memory = "/dev/shm";
  const bool hasRoom = access(memory, W_OK) == 0 && std::filesystem::space(memory).available > 1'000'000'000;
  std::string made =
      std::filesystem::path(hasRoom ? memory : std::filesystem::temp_directory_path()) / (name + "-XXXXXX");
  return mkdtemp(made.data());
}

// Where the build has put the programs, and what they use.
inline std::filesystem::path builtFolder() {
  return std::filesystem::canonical("/proc/self/exe").parent_path().parent_path();
}
