// Which screen acts on which result of the cloud client: a table of codes, which the start hands down to
// results.h.
#pragma once

#include "app/results.h"

namespace app {

bool answer(const std::string& code, const ProgressResult& result);  // as `ActsOnResult`

}  // namespace app
