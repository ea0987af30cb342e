// What the creator opens with. Whoever leads there says all of it, so that nothing stays of the book before.
#pragma once

#include "app/fields.h"

namespace app::creator {

struct Opening {
  std::string root;    // the folder that the book lies in, ending in "/"
  std::string folder;  // "": the user's own books
  std::string type;
  bool toWorkOn = false;             // else it is only looked at
  bool toGrade = false;              // a pupil's work, in its teacher's hands
  bool isShowFrame = false;          // borders around pages
  bool isShowPlotGenerator = false;  // the story machine
  std::optional<std::string> assetsToShow;
  std::string gradesXml;  // the template by which a teacher grades it; "": it isn't graded
};

// Fills the app-wide fields; `goTo("creator.intermediate")` is next.
void prepare(const Opening& opening);

}  // namespace app::creator
