// A question before what can't be taken back.
#pragma once

#include "app/controls/overlay.h"

namespace app {

// What would be gone: it stands above the answers, and the "yes" is red.
struct Lost {
  std::string name{};  // as "Class 3b"; "": nothing goes
  Path picture{};
};

// On a page with yes, no and close, each of which takes it away. `words`: the picture that asks; none where
// the page itself does.
void ask(Overlay& question, const Path& page, const Path& words, std::function<void()> yes,
         const Lost& lost = {});

}  // namespace app
