// Application startup: prepares what all screens need and opens the title page.
#pragma once

#include "app/globals.h"

namespace app {

void startApp();

}  // namespace app
