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

// A new transfer uses only IPv4. Call this function when the transfer has ended. If it has failed because the
// server has no IPv4 address or the network has only IPv6, the function allows IPv6 and returns true. Then
// the caller can try the transfer again. On many IPv6-only networks this also reaches IPv4 servers (NAT64).
bool prepareIPv6Retry(const Curl&, CURLcode result);

std::string errorText(CURLcode code);

// Opens a file for upload. Returns a negative number if it can't be read; the log has the reason.
int openForUpload(const Path& file);

// The error texts for a transfer whose file is at fault.
inline const std::string nameRefused = "The file's name was refused.",
                         fileNotRead = "The file to send can't be read.";

}  // namespace engine
