#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

// Creates a new folder for a test, in memory if there is room: on a disk, the many syncs of the app and the
// services would take long.
inline std::string freshFolder(const std::string& name) {
  const char* memory = "/dev/shm";
  const bool hasRoom = access(memory, W_OK) == 0 && std::filesystem::space(memory).available > 1'000'000'000;
  std::string made =
      std::filesystem::path(hasRoom ? memory : std::filesystem::temp_directory_path()) / (name + "-XXXXXX");
  return mkdtemp(made.data());
}

// Returns the folder with the built programs and the files that they use.
inline std::filesystem::path builtFolder() {
  return std::filesystem::canonical("/proc/self/exe").parent_path().parent_path();
}
