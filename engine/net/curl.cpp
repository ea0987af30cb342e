#include "engine/net/curl.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/crypto.h>

#include <csignal>

#include "engine/data/settings.h"
#include "engine/files/disk.h"

namespace engine {
namespace {
// At the end of the process threads may still be in the middle of a transfer: nothing is taken away from
// them.
const bool ready = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr) && !curl_global_init(CURL_GLOBAL_ALL);
}  // namespace

Curl newTransfer(const char* protocols) {
  // A connection that breaks is a result, not a signal that ends the process.
  [[maybe_unused]] static const auto before = std::signal(SIGPIPE, SIG_IGN);

  Curl curl(ready ? curl_easy_init() : nullptr, curl_easy_cleanup);
  if (!curl) throw std::bad_alloc();
  curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(curl.get(), CURLOPT_PROTOCOLS_STR, protocols);
  curl_easy_setopt(curl.get(), CURLOPT_REDIR_PROTOCOLS_STR, protocols);
  curl_easy_setopt(curl.get(), CURLOPT_PROXY, "");
  // The services have no other kind of address, and some name servers say nothing when asked for it: 15 s.
  curl_easy_setopt(curl.get(), CURLOPT_IPRESOLVE, CURL_IPRESOLVE_V4);
  // Others say nothing at all. What has given up on them must not hold up the rest.
  curl_easy_setopt(curl.get(), CURLOPT_QUICK_EXIT, 1L);
  // On a slow line, what waits to be sent looks like silence: only a little is taken ahead.
  curl_easy_setopt(curl.get(), CURLOPT_UPLOAD_BUFFERSIZE, 16'384L);
  auto open = [](void* callsAgain, curl_socket_t socket, curlsocktype) {
    const int bytes = 32'000;
    setsockopt(socket, IPPROTO_TCP, TCP_NOTSENT_LOWAT, &bytes, sizeof bytes);
    if (callsAgain) setsockopt(socket, IPPROTO_TCP, TCP_SYNCNT, callsAgain, sizeof(int));
    return CURL_SOCKOPT_OK;
  };
  curl_easy_setopt(curl.get(), CURLOPT_SOCKOPTFUNCTION, +open);
  if (auto trusted = setting("trustedCertificate"); !trusted.empty()) {
    // Beside the system's own: those are found by their folder.
    curl_blob blob{trusted.data(), trusted.size(), CURL_BLOB_COPY};
    curl_easy_setopt(curl.get(), CURLOPT_CAINFO_BLOB, &blob);
  }
  return curl;
}

bool mayGoByIPv6(const Curl& curl, CURLcode result) {
  if (result != CURLE_COULDNT_CONNECT && result != CURLE_COULDNT_RESOLVE_HOST) return false;
  long error = 0;
  curl_off_t time = 0;  // in µs
  curl_easy_getinfo(curl.get(), CURLINFO_OS_ERRNO, &error);
  curl_easy_getinfo(curl.get(), CURLINFO_TOTAL_TIME_T, &time);
  // It has no IPv4 address. But a name server that says nothing isn't waited for twice.
  const bool hasNone = error == 0 && time < 2'000'000;
  if (!hasNone && error != ENETUNREACH) return false;
  curl_easy_setopt(curl.get(), CURLOPT_IPRESOLVE, CURL_IPRESOLVE_WHATEVER);
  curl_easy_setopt(curl.get(), CURLOPT_DNS_CACHE_TIMEOUT, 0L);
  return true;
}

std::string errorText(CURLcode code) {
  return code == CURLE_OPERATION_TIMEDOUT ? "The request timed out." : curl_easy_strerror(code);
}

int openToSend(const Path& file) {
  auto place = onDisk(file);
  if (!place) return -1;
  int handle = open(place->c_str(), O_RDONLY | O_CLOEXEC);
  if (handle < 0) disk::failed("send " + disk::nameOf(file));
  return handle;
}

}  // namespace engine
