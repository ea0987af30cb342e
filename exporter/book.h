// Opens a child's book in temporary folders. So the exporter doesn't disturb the app, which may be open at
// the same time.
#pragma once

#include <filesystem>
#include <stdexcept>

#include "app/globals.h"

namespace exporter {

using namespace app;
namespace files = std::filesystem;

struct ExportError : std::runtime_error {  // with a message for the user of the program
  using runtime_error::runtime_error;
};

// Temporary folders for the app's files while a book is exported. They contain links to the app's picture
// packs, but not its databases. They are deleted with this object, even if the program is killed.
class TemporaryFolders {
 public:
  TemporaryFolders();
  ~TemporaryFolders();
  TemporaryFolders(const TemporaryFolders&) = delete;
  TemporaryFolders& operator=(const TemporaryFolders&) = delete;

 private:
  files::path folder_;
  // The cleaner is a second process, which deletes the folders. It waits until the pipe is closed. The
  // destructor closes the pipe. If the program is killed before, the system does it.
  int pipe_ = -1;
  int cleaner_ = -1;
};

// Opens a book as the current project. `source` is the folder of a project or of a copy under review, or an
// archive. Throws ExportError if it isn't a book, or if a part of the book can't be drawn.
void openBook(const files::path& source);

// Copies a file to `target`. An older file there is replaced in one step.
void replaceFile(const Path& source, const files::path& target);

void advanceApp(Ms time);  // runs the app for this time, so that it can finish what it has started

}  // namespace exporter
