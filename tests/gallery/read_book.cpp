// Opens a book as a child does: read_book BOOK FOLDER [SECONDS [MOMENTS]]. Saves pictures of the book's
// cover, first page and frames in FOLDER, and all sounds as heard.wav. BOOK is the name of one of our books,
// or the path of a book's package, a .zip file. Each frame is open for SECONDS (3 by default), and its
// picture is taken at the end of this time. With MOMENTS (up to 4, or a multiple of 4), the frame's file
// shows that many pictures, which are taken at equal intervals during this time.
#include <filesystem>
#include <fstream>
#include <iostream>

#include "app/start.h"
#include "tests/gallery/package.h"
#include "tests/gallery/strip.h"
#include "tests/gallery/wav_recorder.h"
#include "tests/support/inside.h"

using namespace engine;
namespace files = std::filesystem;

namespace {

files::path folder;

void save(const std::string& name, const Bytes& picture = strip(1, 1, {}, 1)) {
  std::ofstream(folder / (name + ".png")) << picture;
}

std::string pageNumber() {
  for (auto& seen : inside::allObjects())
    if (seen.name == "pageNum" && seen.onScreen) return seen.content;
  return "";
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) return std::cerr << "read_book BOOK FOLDER [SECONDS [MOMENTS]]\n", 1;
  const files::path package = builtPackage(argv[1], "books");
  if (!files::exists(package)) return std::cerr << "There is no book " << package << "\n", 1;
  folder = argv[2];
  const int moments = argc > 4 ? std::stoi(argv[4]) : 1, across = std::min(moments, 4);
  const Ms time = 1000ms * (argc > 3 ? std::stod(argv[3]) : 3) / moments;
  files::create_directories(folder);
  auto home = files::temp_directory_path() / ("storymint-book-" + std::to_string(getpid()));
  files::create_directories(home / "caches");
  files::copy_file(package, home / "caches/book.zip");

  inside::begin({.folder = home, .script = app::startApp});
  bool failed = false;
  unzip(caches / "book.zip", caches / "", [&](bool isError) { failed = isError; });
  inside::settle();
  if (failed) return std::cerr << "It is no package\n", 1;
  app::folderName = package.stem();
  const bool hasPhotos = fileExists(caches / app::folderName / "image_data.xml");
  app::bookType = hasPhotos ? "MyFaceBooks" : "TextEffect";
  goTo("Reader.simple_reader");

  setSoundOutput(std::make_unique<WavRecorder>(folder / "heard.wav"));
  const Ms begin = now();
  inside::settle(500ms);
  save("cover");
  inside::touch(1000, 500);
  inside::settle(500ms);
  save("page1");
  inside::touch(340, 170);
  inside::touch(340, 170);
  for (std::string before; pageNumber() != before;) {
    before = pageNumber();
    const Ms opened = now() - begin;
    inside::settle(time);
    save("frame" + before.substr(5),
         strip(
             across, moments / across, [=] { inside::settle(time); }, moments > 1 ? 0.5 : 1));
    std::cout << before << ", heard from " << opened.count() / 1000 << " s on\n";
    inside::touch(1000, 117);  // the arrow, since it also turns the page while a game takes all other touches
    inside::settle(20ms);
  }
  setSoundOutput(std::make_unique<Silence>());
  for (auto& error : inside::takeErrors()) std::cerr << error << "\n";
  files::remove_all(home);
}
