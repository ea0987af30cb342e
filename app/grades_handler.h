// Stars and a sentence: a teacher gives them over a pupil's open work, and the pupil reads them.
#pragma once

#include "app/fields.h"

namespace app::grades_handler {

void showEditor();  // over the open project, by the template `gradesXmlName`

// What stands in a project's grades text, with the template's words for each number of stars.
void showGrade(const std::optional<std::string>& gradesText, const std::string& templateName);

void close();  // whatever of it is open

}  // namespace app::grades_handler
