// The options for opening the creator. `prepare` sets all of them, so that nothing is left from the previous
// book.
#pragma once

#include "app/globals.h"

namespace app::creator {

struct CreatorOptions {
  std::string root;    // the parent folder of the book, ending in "/"
  std::string folder;  // of the book to open; "": shows the user's own books
  std::string type;
  bool isEditable = false;                  // false: read-only
  bool toGrade = false;                     // a pupil's work, opened by its teacher
  bool isShowFrame = false;                 // borders around pages
  bool isShowPlotGenerator = false;         // the editor offers the plot generator
  std::optional<std::string> assetsToShow;  // the picture folders that the editor offers; nullopt: all
  std::string gradesXml;                    // the template for grading; "": not graded
};

// Sets the global variables (globals.h). Call `goTo("creator.intermediate")` next.
void prepare(const CreatorOptions& options);

}  // namespace app::creator
