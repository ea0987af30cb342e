// The start script: prepares what all screens need, and opens the title page.
#pragma once

#include "app/fields.h"

namespace app {

void startApp();

}  // namespace app
