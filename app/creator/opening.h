// The options for opening the creator.
#pragma once

#include "app/globals.h"

namespace app::creator {

struct CreatorOptions {
  std::string root;  // the parent folder of the book, ending in "/"
  // The folder of the book to open. If it is "", the project page opens, where the user can start a new book
  // or open an existing one.
  std::string folder;
  std::string type;
  bool isEditable = false;                  // false: read-only
  bool toGrade = false;                     // the teacher may grade this work
  bool isShowFrame = false;                 // pages can have borders
  bool isShowPlotGenerator = false;         // the editor offers the plot generator
  std::optional<std::string> assetsToShow;  // the picture folders that the editor offers; nullopt: all
  std::string gradesXml;                    // name of the grading template; "": not graded
};

// Copies the options to global variables (globals.h). `goTo("creator.intermediate")` then opens the creator.
void prepare(const CreatorOptions& options);

}  // namespace app::creator
