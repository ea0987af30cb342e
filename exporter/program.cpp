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

// Returns the content of all files that the app writes when it saves a book. If this content changes during
// the export, the app has saved the book.
std::string savedContent(const files::path& folder) {
  std::string all;
  for (auto& name : {"arr.xml"s, "frame.xml"s, folder.filename().string() + ".xml"}) {
    std::ifstream file(folder / name, std::ios::binary);
    all.append(std::istreambuf_iterator<char>(file), {});
  }
  return all;
}

// Returns false, and leaves no exported files, if the app has saved the book during the export.
bool tryExportForStore(const files::path& folder) {
  const std::string before = savedContent(folder);
  const TemporaryFolders folders;
  openBook(folder);
  const auto exported = exportForStore(folder);
  if (savedContent(folder) != before) {
    for (auto& file : exported) files::remove(file);
    return false;
  }
  for (auto& file : exported) std::cout << file.string() << "\n";
  return true;
}

void exportBook(const files::path& source) {
  if (files::is_directory(source)) {
    for (int tries = 1; !tryExportForStore(source); ++tries)
      if (tries == 3) throw ExportError("The book is being changed. Close it in the app, and try again");
    return;
  }
  const TemporaryFolders folders;
  openBook(source);
  const auto pdf = files::path(source).replace_extension(".pdf");
  exportForPrint(pdf);
  std::cout << pdf.string() << "\n";
}

}  // namespace

int main(int count, char** arguments) {
  // The app's code writes its log to `stderr`. The user of this program should see only errors. So `stderr`
  // is redirected to /dev/null, and the errors are written to a copy of the original.
  std::FILE* errors = fdopen(dup(STDERR_FILENO), "w");
  if (!errors || !std::freopen("/dev/null", "w", stderr)) return 1;
  if (count < 2) {
    std::fputs(usage, errors);
    return 2;
  }
  bool succeeded = true;
  for (int i = 1; i < count; ++i) try {
      if (!files::exists(arguments[i])) throw std::runtime_error("There is no such file or folder");
      exportBook(files::canonical(arguments[i]));
    } catch (const std::exception& error) {
      std::fprintf(errors, "%s: %s\n", arguments[i], error.what());
      succeeded = false;
    }
  return succeeded ? 0 : 1;
}
