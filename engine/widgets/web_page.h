// A page of the maker's own web server, shown inside of the app. Painted as rich text: plain HTML with tables
// and a little style, no scripts. Its pictures and links work as far as they stay on that server; nothing
// else is opened.
#pragma once

#include "engine/widgets/scroll.h"

namespace engine {

// Empty until the page is there. `failed` is told, once, when it can't be had.
Scroll webPage(const std::string& address, double width, double height, std::function<void()> failed);

}  // namespace engine
