// The story machine: for a child who looks for an idea, it turns up a place, a hero, a problem and a thing.
// What it shows last is the open project's plot (`previousPlotData`).
#pragma once

#include "app/fields.h"

namespace app::PlotGenerator {

inline std::string newPlot;  // that a child has found for the book that it makes next; "": none

// Opens over whatever screen is shown. `from`: "Creator" is a workspace, which shows again when the machine
// is closed; from a course item it leads on to the creator. `mode`: "generate", or "show" for the plot alone.
// False: it has nothing to choose from, which the user knows.
bool init(const std::string& from, const std::string& mode = "generate");
void close();  // when the workspace below goes

}  // namespace app::PlotGenerator
