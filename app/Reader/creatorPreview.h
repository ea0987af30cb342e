// Shows a panel that a child has made in the creator over the open frame of a book's page.
#pragma once

#include "app/Reader/effect.h"

namespace app::Reader::creatorPreview {

// Replaces the panel that is shown, unless `entries` contains nothing visible. `scale` is the scale of the
// page.
void initialize(const std::vector<Attributes>& entries, double scale);
void stop();

}  // namespace app::Reader::creatorPreview
