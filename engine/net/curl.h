// For this folder alone: what every transfer has in common.
#pragma once

#include <curl/curl.h>

#include <memory>

#include "engine/files/files.h"

namespace engine {

using Curl = std::unique_ptr<CURL, decltype(&curl_easy_cleanup)>;

// Checks certificates, and knows no proxy and no other protocols than those given ("http,https").
Curl newTransfer(const char* protocols);

// For a transfer that has ended. True: there is no way by IPv4, and it can be tried once more. Networks that
// know IPv6 alone lead on to the others, and some servers can be reached by it alone.
bool mayGoByIPv6(const Curl&, CURLcode result);

std::string errorText(CURLcode code);

// Opens a file whose content goes to a server. Below 0: it can't be read, and the log says why.
int openToSend(const Path& file);

// What a transfer ends with when its file is at fault.
inline const std::string nameRefused = "The file's name was refused.",
                         fileNotRead = "The file to send can't be read.";

}  // namespace engine
