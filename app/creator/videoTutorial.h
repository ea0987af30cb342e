// Video tutorials about making books. No screen offers them at present.
#pragma once

#include "app/globals.h"

namespace app::creator::videoTutorial {

void initialize();

}  // namespace app::creator::videoTutorial
