// Draws the pages and the cover of the open book, with the code of the app's preview.
#pragma once

#include "app/preview/preview.h"
#include "engine/paint/surface.h"
#include "exporter/book.h"

namespace exporter {

inline constexpr double pageSide = 1024;  // the width and height of a page, in units

// Whether drawPage draws the moving elements: those with a recorded effect, and all elements in front of
// them. They are left out of the pages for the store, because the reader draws them itself, on top of the
// page.
enum class MovingElements { included, leftOut };

// Both covers show the first frame that isn't empty. The book's cover also has the title and the author's
// name. The store's cover has no text, since the store writes the title over it.
enum class Cover { ofBook, forStore };

// Each of these three functions replaces the previous drawing.
void drawPage(int page, MovingElements movingElements);  // the first page is 1
void drawCover(Cover cover);
// Draws one element, clipped by its frame. Returns the box on the page that it would fill without the
// clipping.
Box drawSingleElement(creator::projectObject& element, int row, const editor::FrameKind& frame);

Pixels drawnPixels(int pixels);  // returns the drawing as a square of this size
// `saveDrawing` and `saveHalf` may run in the background during the next drawing.
void saveDrawing(const Path& file, const Pixels& drawing);
void saveHalf(const Path& large, const Path& small);  // at half the width and height
// Saves a part of the drawing as `file`.png and, at twice the resolution, `file`@2x.png. Both are transparent
// where nothing is drawn.
void savePart(const Box& ofPage, const Path& file);

// Returns the mapping from the stored positions of a row's elements to positions on the page.
editor::CanvasMapping pageMapping(int row);
Box areaOnPage(const editor::FrameKind& frame);

}  // namespace exporter
