// Pictures of the stage, painted in memory: by the window's painter where there is one, else without any
// display.
#pragma once

#include "engine/paint/gl_painter.h"
#include "engine/paint/save.h"

namespace engine {

// What `draw` paints in this part of the canvas.
Pixels paintPixels(const Box& part, int width, int height, const std::function<void(Painter&)>& draw,
                   Colour ground = clear);

// What is on the screen now.
Pixels screenPixels(double pixelsPerUnit = 1);

// An object as it looks now, also when it is off the screen. None: the log says why.
std::optional<Pixels> pixelsOf(const Object& object, const Saving& how, Colour ground);

// The bytes of a file. A JPEG needs a ground.
Bytes pngOf(const Pixels& pixels);
Bytes jpegOf(const Pixels& pixels);

// The app's one painter: all pictures are kept once, for the screen and for memory.
GlPainter& painter();
void setPainter(std::unique_ptr<GlPainter> painter);  // the window's; null when it closes

}  // namespace engine
