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
// OpenSSL must not clean up at exit, since other threads may still be in the middle of a transfer.
const bool ready = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr) && !curl_global_init(CURL_GLOBAL_ALL);
}  // namespace

Curl newTransfer(const char* protocols) {
  // A broken connection has to be an error result, not a signal that ends the process.
  [[maybe_unused]] static const auto previousHandler = std::signal(SIGPIPE, SIG_IGN);

  Curl curl(ready ? curl_easy_init() : nullptr, curl_easy_cleanup);
  if (!curl) throw std::bad_alloc();
  curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(curl.get(), CURLOPT_PROTOCOLS_STR, protocols);
  curl_easy_setopt(curl.get(), CURLOPT_REDIR_PROTOCOLS_STR, protocols);
  curl_easy_setopt(curl.get(), CURLOPT_PROXY, "");
  // The first attempt uses only IPv4, because some name servers never answer IPv6 queries, and waiting for
  // them takes 15 s. If the attempt fails, `prepareIPv6Retry` may allow IPv6.
  curl_easy_setopt(curl.get(), CURLOPT_IPRESOLVE, CURL_IPRESOLVE_V4);
  // Other name servers never answer at all. After the timeout, don't wait for them: this would block all
  // other transfers.
  curl_easy_setopt(curl.get(), CURLOPT_QUICK_EXIT, 1L);
  // On a slow connection, data that waits in a large buffer looks like a stalled transfer.
  curl_easy_setopt(curl.get(), CURLOPT_UPLOAD_BUFFERSIZE, 16'384L);
  auto open = [](void* synRetries, curl_socket_t socket, curlsocktype) {
    const int bytes = 32'000;
    setsockopt(socket, IPPROTO_TCP, TCP_NOTSENT_LOWAT, &bytes, sizeof bytes);
    if (synRetries) setsockopt(socket, IPPROTO_TCP, TCP_SYNCNT, synRetries, sizeof(int));
    return CURL_SOCKOPT_OK;
  };
  curl_easy_setopt(curl.get(), CURLOPT_SOCKOPTFUNCTION, +open);
  if (auto trusted = setting("trustedCertificate"); !trusted.empty()) {
    // libcurl reads this certificate instead of the file that contains the system's certificates. Those stay
    // trusted, because libcurl also finds them in a folder.
    curl_blob blob{trusted.data(), trusted.size(), CURL_BLOB_COPY};
    curl_easy_setopt(curl.get(), CURLOPT_CAINFO_BLOB, &blob);
  }
  return curl;
}

bool prepareIPv6Retry(const Curl& curl, CURLcode result) {
  if (result != CURLE_COULDNT_CONNECT && result != CURLE_COULDNT_RESOLVE_HOST) return false;
  long error = 0;
  curl_off_t time = 0;  // in µs
  curl_easy_getinfo(curl.get(), CURLINFO_OS_ERRNO, &error);
  curl_easy_getinfo(curl.get(), CURLINFO_TOTAL_TIME_T, &time);
  // An attempt without a system error has failed because no IPv4 address was found. If it failed quickly, the
  // server has none, and a retry with IPv6 may succeed. If it failed slowly, the name server hasn't answered,
  // and a retry would only wait for it again.
  const bool hasNoAddress = error == 0 && time < 2'000'000;
  if (!hasNoAddress && error != ENETUNREACH) return false;
  curl_easy_setopt(curl.get(), CURLOPT_IPRESOLVE, CURL_IPRESOLVE_WHATEVER);
  curl_easy_setopt(curl.get(), CURLOPT_DNS_CACHE_TIMEOUT, 0L);
  return true;
}

std::string errorText(CURLcode code) {
  return code == CURLE_OPERATION_TIMEDOUT ? "The request timed out." : curl_easy_strerror(code);
}

int openForUpload(const Path& file) {
  auto absolutePath = fullPath(file);
  if (!absolutePath) return -1;
  int handle = open(absolutePath->c_str(), O_RDONLY | O_CLOEXEC);
  if (handle < 0) disk::logFailure("send " + disk::nameOf(file));
  return handle;
}

}  // namespace engine
