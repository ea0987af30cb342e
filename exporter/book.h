// Opens a child's book in folders of its own, so that the app can be open at the same time.
#pragma once

#include <filesystem>
#include <stdexcept>

#include "app/globals.h"

namespace exporter {

using namespace app;
namespace files = std::filesystem;

struct Refused : std::runtime_error {  // with a message for the user of the program
  using runtime_error::runtime_error;
};

// Temporary folders for one book, with links to the app's packs, but without its databases. They are deleted
// however the program ends.
class TemporaryFolders {
 public:
  TemporaryFolders();
  ~TemporaryFolders();
  TemporaryFolders(const TemporaryFolders&) = delete;
  TemporaryFolders& operator=(const TemporaryFolders&) = delete;

 private:
  files::path place_;
  int open_ = -1, cleaner_ = -1;
};

// Opens a book as the current project. `given` is the folder of a project or of a copy under review, or an
// archive. Throws Refused if a part of the book can't be drawn.
void openBook(const files::path& given);

// Copies a finished file to `place`. An older file there is replaced in one step.
void replaceFile(const Path& made, const files::path& place);

void runApp(Ms time);  // runs the app for this time, so that it can finish what it has started

}  // namespace exporter
