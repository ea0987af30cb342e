// The story machine suggests a plot for a book: a random place, hero, problem and object. The last selection
// is the plot of the open project (`previousPlotData`).
#pragma once

#include "app/globals.h"

namespace app::PlotGenerator {

inline std::string newPlot;  // the plot for the book that the creator opens next, or ""

// Opens the machine on top of the current screen. `from`: "Creator" for the editor, which is visible again
// when the machine is closed. Any other value stands for a course item; the machine then continues to the
// creator. `mode`: "generate", or "show" for only the plot. If there is nothing to select from, tells the
// user and returns false.
bool init(const std::string& from, const std::string& mode = "generate");
void close();  // removes the machine; call when the screen below is left

}  // namespace app::PlotGenerator
