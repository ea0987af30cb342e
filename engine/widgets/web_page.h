// A simple web page, shown in the app. It is painted as rich text: plain HTML with tables and a little style,
// no scripts. Pictures and links only work if they are on the same server.
#pragma once

#include "engine/widgets/scroll.h"

namespace engine {

// The view is empty until the page has loaded. `failed` is called the first time that this page, or one that
// the child opens by a link, can't be loaded.
Scroll webPage(const std::string& address, double width, double height, std::function<void()> failed);

}  // namespace engine
