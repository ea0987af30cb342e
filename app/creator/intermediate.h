// The creator's first screen. It shows a loading picture, and opens the project page or the review form.
#pragma once

namespace app::creator::intermediate {

void load();
void create();
void exit();

}  // namespace app::creator::intermediate
