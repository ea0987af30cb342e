// The story machine suggests a plot for a book: a random place, hero, problem and object. It stores each plot
// in `previousPlotData`, which is the plot of the open project.
#pragma once

#include "app/globals.h"

namespace app::PlotGenerator {

inline std::string newPlot;  // the plot for the book that the creator opens next, or ""

// Opens the machine on top of the current screen. It needs downloaded packs of pictures. If they are missing,
// tells the user and returns false.
// `from`: "Creator" if the editor opens the machine. Any other value means that a course opens it. Then the
// machine has a button that leads to the creator, where the child makes a book with the new plot.
// `mode`: "generate" lets the user replace the plot by a new random one, "show" only shows the present one.
// At present, no caller passes "show".
bool init(const std::string& from, const std::string& mode = "generate");
void close();  // removes the machine; call when the screen below is left

}  // namespace app::PlotGenerator
