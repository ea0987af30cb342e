// For this folder alone: what every transfer has in common.
#pragma once

#include <curl/curl.h>

#include <memory>

#include "engine/base/base.h"

namespace engine {

using Curl = std::unique_ptr<CURL, decltype(&curl_easy_cleanup)>;

// Checks certificates, and knows no proxy and no other protocols than those given ("http,https").
Curl newTransfer(const char* protocols);

std::string errorText(CURLcode code);

}  // namespace engine
