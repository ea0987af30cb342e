// Grading: a teacher gives stars and a comment in a pupil's open work, and the pupil reads them.
#pragma once

#include "app/globals.h"

namespace app::grades_handler {

// Opens the form in which a teacher grades the open project. The form's template is `gradesXmlName`.
void showEditor();

// Shows the stars that a project has in each category, with their descriptions from the template.
void showGrade(const std::optional<std::string>& gradesText, const std::string& templateName);

void close();  // closes all grading pages

}  // namespace app::grades_handler
