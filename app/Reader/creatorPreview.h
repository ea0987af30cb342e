// Shows a panel that a child has made in the creator over the open frame of a book's page.
#pragma once

#include "app/Reader/effect.h"

namespace app::Reader::creatorPreview {

// In place of the one that shows, when there is something to show. `scale` is the page's.
void initialize(const std::vector<Attributes>& entries, double scale);
void stop();

}  // namespace app::Reader::creatorPreview
