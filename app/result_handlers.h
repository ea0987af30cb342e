// Maps the result codes of the cloud client to the screens that handle them. start.cpp passes `handleResult`
// to results.h.
#pragma once

#include "app/results.h"

namespace app {

bool handleResult(const std::string& code, const ProgressResult& result);  // see `ResultHandler`

}  // namespace app
