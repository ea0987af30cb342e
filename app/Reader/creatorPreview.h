// A page effect that shows a panel in front of the open frame. A panel is a frame with pictures and texts
// that a child has made in the creator.
#pragma once

#include "app/Reader/effect.h"

namespace app::Reader::creatorPreview {

// Shows the panel that `entries` describes, in place of the current one. If there are no texts or pictures in
// `entries`, the current panel stays. `scale` is the scale of the page.
void initialize(const std::vector<Attributes>& entries, double scale);
void stop();

}  // namespace app::Reader::creatorPreview
