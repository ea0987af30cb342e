// storymint-export: exports children's books for the store and for a printer.
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <iostream>

#include "exporter/package.h"
#include "exporter/print.h"

using namespace exporter;

namespace {

constexpr auto usage =
    "Usage: storymint-export FOLDER|ARCHIVE.zip...\n\n"
    "  FOLDER       a child's project, or a book under review: creates FOLDER-bk.zip, the book for the\n"
    "               store, and FOLDER-ic.jpg, its cover, in the folder\n"
    "  ARCHIVE.zip  a book of a print order: creates ARCHIVE.pdf for the printer, next to the archive\n";

// Returns the content of all files that the app saves together, to notice changes. File times would not tell
// about a save during the reading.
std::string savedIn(const files::path& folder) {
  std::string all;
  for (auto& name : {"arr.xml"s, "frame.xml"s, folder.filename().string() + ".xml"}) {
    std::ifstream file(folder / name, std::ios::binary);
    all.append(std::istreambuf_iterator<char>(file), {});
  }
  return all;
}

// Returns false, and exports nothing, if somebody has saved the book in the meantime.
bool makeForStore(const files::path& folder) {
  const std::string drawn = savedIn(folder);
  const TemporaryFolders folders;
  openBook(folder);
  const auto made = exportForStore(folder);
  if (savedIn(folder) != drawn) {
    for (auto& file : made) files::remove(file);
    return false;
  }
  for (auto& file : made) std::cout << file.string() << "\n";
  return true;
}

void exportBook(const files::path& given) {
  if (files::is_directory(given)) {
    for (int tries = 1; !makeForStore(given); ++tries)
      if (tries == 3) throw Refused("The book is being changed. Close it in the app, and try again");
    return;
  }
  const TemporaryFolders folders;
  openBook(given);
  const auto pdf = files::path(given).replace_extension(".pdf");
  exportForPrint(pdf);
  std::cout << pdf.string() << "\n";
}

}  // namespace

int main(int count, char** words) {
  // The log mentions every file. The user of the program should see only errors.
  std::FILE* errors = fdopen(dup(STDERR_FILENO), "w");
  if (!errors || !std::freopen("/dev/null", "w", stderr)) return 1;
  if (count < 2) {
    std::fputs(usage, errors);
    return 2;
  }
  bool isDone = true;
  for (int i = 1; i < count; ++i) try {
      if (!files::exists(words[i])) throw std::runtime_error("There is no such file or folder");
      exportBook(files::canonical(words[i]));
    } catch (const std::exception& error) {
      std::fprintf(errors, "%s: %s\n", words[i], error.what());
      isDone = false;
    }
  return isDone ? 0 : 1;
}
