// The story machine suggests a plot for a book: a random place, hero, problem and object. The last selection
// is the plot of the open project (`previousPlotData`).
#pragma once

#include "app/globals.h"

namespace app::PlotGenerator {

inline std::string newPlot;  // the plot for the next new book, or ""

// Opens the machine on top of the current screen. `from`: "Creator" for a workspace, which is visible again
// when the machine is closed. Otherwise it was opened by a course item, and continues with the creator.
// `mode`: "generate", or "show" for only the plot. If there is nothing to select from, tells the user and
// returns false.
bool init(const std::string& from, const std::string& mode = "generate");
void close();  // has to be called when the workspace below is left

}  // namespace app::PlotGenerator
