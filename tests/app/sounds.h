// Returns the file names of the sounds that are playing.
#pragma once

#include "engine/sound/sound.h"
#include "tests/support/app.h"

inline Texts soundsIn(App& app) {
  return app
      .run([](const engine::Json&) -> engine::Json {
        Texts names;
        for (auto& voice : engine::allPlaying())
          names.push_back(voice.file().name.substr(voice.file().name.rfind('/') + 1));
        return names;
      })
      .get<Texts>();
}
