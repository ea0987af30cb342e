// Pictures of the stage, painted in memory: by the window's painter where there is one, else without any
// display.
#pragma once

#include "engine/paint/gl_painter.h"

namespace engine {

// What `draw` paints in this part of the canvas.
Pixels paintPixels(const Box& part, int width, int height, const std::function<void(Painter&)>& draw,
                   Colour ground = clear);

// What is on the screen now.
Pixels screenPixels(double pixelsPerUnit = 1);

Bytes pngOf(const Pixels& pixels);  // the bytes of a PNG file

// The app's one painter: all pictures are kept once, for the screen and for memory.
GlPainter& painter();
void setPainter(std::unique_ptr<GlPainter> painter);  // the window's; null when it closes

}  // namespace engine
