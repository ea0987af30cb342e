// The door into the creator: it shows that something comes, and goes on to the books or to a review.
#pragma once

namespace app::creator::intermediate {

void load();
void create();
void exit();

}  // namespace app::creator::intermediate
