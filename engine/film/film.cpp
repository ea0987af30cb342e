#include "engine/film/film.h"

#include <QCoreApplication>
#include <QLibrary>

namespace engine {
namespace {

FilmPlayer devicePlayer() {
  QLibrary library(QCoreApplication::applicationDirPath() + "/storymint_film");
  if (auto play = reinterpret_cast<void (*)(const std::string&, std::function<void()>)>(
          library.resolve("playFilmFile")))
    return play;
  print("Films can't be played: " + library.errorString().toStdString());
  return [](auto&, auto closed) { closed(); };
}

FilmPlayer& player() {
  static FilmPlayer used;
  return used;
}

}  // namespace

void setFilmPlayer(FilmPlayer chosen) { player() = std::move(chosen); }

void playFilm(const Path& file, std::function<void()> closed) {
  if (!player()) player() = devicePlayer();
  player()(
      fullPath(file).value_or(""), closed ? std::move(closed) : [] {});
}

}  // namespace engine
