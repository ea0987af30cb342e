// The screens of the previews, which play the open project as a book.
#pragma once

#include "app/preview/forms.h"

namespace app::preview {

void open(const Form& opened);
void close();

}  // namespace app::preview
