// Internal to this folder: what HTTP and FTP transfers share.
#pragma once

#include <curl/curl.h>

#include <memory>

#include "engine/files/files.h"

namespace engine {

using Curl = std::unique_ptr<CURL, decltype(&curl_easy_cleanup)>;

// Creates a transfer that checks certificates, uses no proxy, and allows only `protocols`, such as
// "http,https".
Curl newTransfer(const char* protocols);

// Checks a transfer that has ended. If IPv4 isn't available (the server has no such address, or the network
// is IPv6-only), allows IPv6 and returns true: the transfer can be tried again. Many IPv6-only networks reach
// IPv4 servers, too (NAT64).
bool prepareIPv6Retry(const Curl&, CURLcode result);

std::string errorText(CURLcode code);

// Opens a file for upload. Returns a negative number if it can't be read; the log has the reason.
int openForUpload(const Path& file);

// The error texts for a transfer whose file is at fault.
inline const std::string nameRefused = "The file's name was refused.",
                         fileNotRead = "The file to send can't be read.";

}  // namespace engine
