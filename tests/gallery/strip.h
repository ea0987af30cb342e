// Several screenshots side by side in one picture.
#pragma once

#include <algorithm>

#include "engine/paint/surface.h"

// Returns a PNG file. `advance` runs the app from one screenshot to the next.
inline engine::Bytes strip(int across, int down, const std::function<void()>& advance, double size = 0.6) {
  engine::Pixels all;
  for (int i = 0; i < across * down; ++i) {
    if (i) advance();
    engine::Pixels moment = engine::screenPixels(size);
    for (auto& pixel : moment.rgba) pixel |= 0xff000000;
    if (all.rgba.empty()) {
      all.width = across * (moment.width + 4), all.height = down * (moment.height + 4);
      all.rgba.assign(std::size_t(all.width) * all.height, ~0u);
    }
    for (int y = 0; y < moment.height; ++y)
      std::copy_n(&moment.rgba[std::size_t(y) * moment.width], moment.width,
                  &all.rgba[std::size_t(i / across * (moment.height + 4) + y) * all.width +
                            std::size_t(i % across) * (moment.width + 4)]);
  }
  return engine::pngOf(all);
}
