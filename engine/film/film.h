// Films in a window over the app, with the controls of a player. MP4 files play everywhere.
#pragma once

#include "engine/files/files.h"

namespace engine {

void playFilm(const Path& file, std::function<void()> closed = {});

// ---- For tests: who shows it ----
using FilmPlayer = std::function<void(const std::string& file, std::function<void()> closed)>;
void setFilmPlayer(FilmPlayer player);

}  // namespace engine
