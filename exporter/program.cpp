// storymint-export: makes of children's books what the store and a printer need.
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <iostream>

#include "exporter/package.h"
#include "exporter/print.h"

using namespace exporter;

namespace {

constexpr auto usage =
    "storymint-export FOLDER...     the folder of a project or of a review's copy: puts FOLDER-bk.zip and\n"
    "                               FOLDER-ic.jpg into it, which an approval sends to the store\n"
    "storymint-export ARCHIVE.zip...   an order's archive: puts ARCHIVE.pdf beside it, for a printer\n";

// All that the app saves of a book at once. Times wouldn't tell of a save in the moment in which it is read.
std::string savedIn(const files::path& folder) {
  std::string all;
  for (auto& name : {"arr.xml"s, "frame.xml"s, folder.filename().string() + ".xml"}) {
    std::ifstream file(folder / name, std::ios::binary);
    all.append(std::istreambuf_iterator<char>(file), {});
  }
  return all;
}

// False: somebody has saved the book meanwhile, and nothing was made of it.
bool makeForStore(const files::path& folder) {
  const std::string drawn = savedIn(folder);
  const Workshop workshop;
  openBook(folder);
  const auto made = exportForStore(folder);
  if (savedIn(folder) != drawn) {
    for (auto& file : made) files::remove(file);
    return false;
  }
  for (auto& file : made) std::cout << file.string() << "\n";
  return true;
}

void makeFrom(const files::path& given) {
  if (files::is_directory(given)) {
    for (int tries = 1; !makeForStore(given); ++tries)
      if (tries == 3) throw Refused("The book is being changed. Close it in the app, and try again");
    return;
  }
  const Workshop workshop;
  openBook(given);
  const auto pdf = files::path(given).replace_extension(".pdf");
  exportForPrint(pdf);
  std::cout << pdf.string() << "\n";
}

}  // namespace

int main(int count, char** words) {
  // The log tells of every file. Whoever has called the program hears only what went wrong.
  std::FILE* told = fdopen(dup(STDERR_FILENO), "w");
  if (!told || !std::freopen("/dev/null", "w", stderr)) return 1;
  if (count < 2) {
    std::fputs(usage, told);
    return 2;
  }
  bool isDone = true;
  for (int i = 1; i < count; ++i) try {
      if (!files::exists(words[i])) throw std::runtime_error("There is no such file or folder");
      makeFrom(files::canonical(words[i]));
    } catch (const std::exception& error) {
      std::fprintf(told, "%s: %s\n", words[i], error.what());
      isDone = false;
    }
  return isDone ? 0 : 1;
}
