// Renders the stage offscreen. This uses the window's painter or, if there is no window, a painter that needs
// no display.
#pragma once

#include "engine/paint/gl_painter.h"
#include "engine/paint/save.h"

namespace engine {

// Returns what `draw` paints in this part of the canvas.
Pixels paintPixels(const Box& part, int width, int height, const std::function<void(Painter&)>& draw,
                   Colour background = clear);

// Returns the current content of the screen.
Pixels screenPixels(double pixelsPerUnit = 1);

// Returns a picture of an object as it looks now, even if it is off the screen. If this fails, it returns
// nothing, and the log says why.
std::optional<Pixels> pixelsOf(const Object& object, const SaveOptions& options, Colour background);

// Encode pixels as a file. A JPEG needs an opaque background.
Bytes pngOf(const Pixels& pixels);
Bytes jpegOf(const Pixels& pixels);

// The app's only painter. Screen and offscreen rendering share it, so that each picture is cached once.
GlPainter& painter();
// The window sets its own painter when it opens, and null when it closes.
void setPainter(std::unique_ptr<GlPainter> painter);

}  // namespace engine
