// Draws the open book's pages with the preview's own code, and its cover.
#pragma once

#include "app/preview/preview.h"
#include "engine/paint/surface.h"
#include "exporter/book.h"

namespace exporter {

inline constexpr double pageSide = 1024;  // a page is so many units wide and high

// Elements with a recorded effect stand on the page, or are left out where they move by themselves.
enum class Movers { stand, leftOut };

// The child's first picture, with the title and the name; or alone, since the store writes the title over it.
enum class Cover { ofBook, onShelf };

// Each drawing takes the place of the one before.
void drawPage(int page, Movers movers);  // from 1 on
void drawCover(Cover cover);
// An element by itself, as far as its frame shows it. Gives the place on the page that it would take whole.
Box drawAlone(creator::projectObject& element, int row, const editor::FramePlace& frame);

Pixels drawing(int pixels);  // a square of this size
// These two may run beside the next drawing.
void saveDrawing(const Path& file, const Pixels& drawing);
void saveHalf(const Path& large, const Path& small);  // a saved one, half as wide and high
// As `file`.png and its sharper twin, clear where nothing stands.
void savePart(const Box& ofPage, const Path& file);

// From where the model keeps an element of a row to where it stands on the page.
editor::Places onPage(int row);
Box areaOnPage(const editor::FramePlace& frame);

}  // namespace exporter
