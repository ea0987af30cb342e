// A child's book, opened apart from the app, which may be open too and goes on with its own documents.
#pragma once

#include <filesystem>
#include <stdexcept>

#include "app/fields.h"

namespace exporter {

using namespace app;
namespace files = std::filesystem;

struct Refused : std::runtime_error {  // with what to tell whoever has called the program
  using runtime_error::runtime_error;
};

// Folders for one book. The app's packs are linked into them, its databases are not. Nothing is left of them,
// however the program ends.
class Workshop {
 public:
  Workshop();
  ~Workshop();
  Workshop(const Workshop&) = delete;
  Workshop& operator=(const Workshop&) = delete;

 private:
  files::path place_;
  int open_ = -1, cleaner_ = -1;
};

// Makes it the open project: the folder of a project or of a review's copy, or a packed project. Refuses a
// book that can't be drawn whole.
void openBook(const files::path& given);

// Copies what was made to its place, where an older one stays until then.
void handOver(const Path& made, const files::path& place);

void pass(Ms time);  // of the app: what it has begun goes on

}  // namespace exporter
