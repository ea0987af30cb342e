// Plays films in a window over the app, with playback controls.
#pragma once

#include "engine/files/files.h"

namespace engine {

void playFilm(const Path& file, std::function<void()> closed = {});

// ---- For tests: replaces the player ----
using FilmPlayer = std::function<void(const std::string& file, std::function<void()> closed)>;
void setFilmPlayer(FilmPlayer player);

}  // namespace engine
