#include "engine/net/http.h"

#include <arpa/inet.h>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>

#include <thread>

#include "engine/data/settings.h"
#include "tests/engine/engine_test.h"

using namespace engine;

namespace {

// Sends each connection exactly what `response` returns for the request, and closes it. If the response
// is empty, waits until the client has disconnected.
class SmallServer {
 public:
  using Answer = std::function<std::string(const std::string& request)>;

  explicit SmallServer(Answer response, SSL_CTX* tls = nullptr, int family = AF_INET)
      : answer_(std::move(response)), tls_(tls), listener_(socket(family, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in6 address{};
    address.sin6_family = sa_family_t(family);
    address.sin6_addr = in6addr_loopback;
    if (family == AF_INET) reinterpret_cast<sockaddr_in&>(address).sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    listen(listener_, 10);
    port = ntohs(address.sin6_port);
    thread_ = std::thread([this] {
      for (int client; (client = accept(listener_, nullptr, nullptr)) >= 0; close(client)) {
        client_ = client;
        serve(client);
        client_ = -1;
      }
    });
  }
  ~SmallServer() {
    for (int open : {listener_, client_.load()}) shutdown(open, SHUT_RDWR);
    thread_.join();
    close(listener_);
  }

  std::string url(const std::string& path) const {
    return (tls_ ? "https" : "http") + "://localhost:"s + std::to_string(port) + path;
  }

  void readSlowly() {  // like a slow connection
    const int bytes = 32'000;
    setsockopt(listener_, SOL_SOCKET, SO_RCVBUF, &bytes, sizeof bytes);
    pause_ = 30ms;
  }

  int port = 0;
  bool staysOpen = false;  // keeps the connection open after its answer, but sends no more
  std::vector<std::string> requests;

 private:
  void serve(int client) {
    SSL* secure = tls_ ? SSL_new(tls_) : nullptr;
    if (secure) SSL_set_fd(secure, client);
    if (!secure || SSL_accept(secure) == 1) {
      std::string request;
      char piece[1 << 16];
      auto read = [&] {
        std::this_thread::sleep_for(pause_);
        auto got = secure ? SSL_read(secure, piece, sizeof piece) : recv(client, piece, sizeof piece, 0);
        if (got > 0) request.append(piece, got);
        return got > 0;
      };
      while (request.find("\r\n\r\n") == request.npos && read()) {
      }
      auto length = request.find("Content-Length: ");
      auto whole = request.find("\r\n\r\n") + 4 +
                   (length == request.npos ? 0 : std::stoul(request.substr(length + 16)));
      while (request.size() < whole && read()) {
      }
      requests.push_back(request);
      std::string response = answer_(request);
      while (response.empty() && read()) {
      }
      if (secure)
        SSL_write(secure, response.data(), int(response.size()));
      else
        ::send(client, response.data(), response.size(), MSG_NOSIGNAL);
      while (staysOpen && read()) {
      }
    }
    SSL_free(secure);
  }

  Answer answer_;
  Ms pause_{};
  SSL_CTX* tls_;
  int listener_;
  std::atomic<int> client_ = -1;
  std::thread thread_;
};

std::string ok(const std::string& body) {
  return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\nETag: \"x\"\r\n\r\n" +
         body;
}

}  // namespace

class Http : public EngineTest {
 protected:
  // Sends a request, and returns its events as one text: "began 200, ended 200 body".
  std::string events(HttpRequest request, std::function<void(HttpCall&)> whenBegun = {}) {
    std::string seen;
    HttpCall call;
    auto add = [&](const std::string& event) { seen += (seen.empty() ? "" : ", ") + event; };
    call = http(
        std::move(request),
        {.began =
             [&](const HttpResponse& head) {
               add("began " + std::to_string(head.status));
               if (whenBegun) whenBegun(call);
             },
         .ended =
             [&](const HttpResponse& response) {
               EXPECT_FALSE(call.running());
               add("ended " + (response.error.empty() ? std::to_string(response.status) + " " + response.body
                                                      : response.error));
             }});
    EXPECT_EQ(seen, "");
    EXPECT_TRUE(call.running());
    finishWork();
    return seen;
  }
};

TEST_F(Http, SendsExactlyTheGivenRequest) {
  SmallServer server([](auto&) { return ok("hello"); });
  auto response = httpBlocking(
      {.url = server.url("/my book/../\xc3\xa4?a=b%20c"), .headers = {{"X-Empty", ""}, {"Date", "today"}}});
  EXPECT_EQ(response.body, "hello");
  EXPECT_EQ(response.headers["etag"], "\"x\"");
  ASSERT_TRUE(writeFile(documents / "page", "from a file"));
  httpBlocking({.url = server.url("/"),
                .method = "PUT",
                .headers = {{"content-type", "text/plain"}},
                .bodyFile = documents / "page"});
  httpBlocking({.url = server.url("/"), .method = "POST", .body = "a\0b"s});
  httpBlocking({.url = server.url("/"), .method = "PUT"});
  httpBlocking({.url = server.url("/"), .method = "DELETE"});
  httpBlocking({.url = server.url("/"), .method = "HEAD"});
  std::string host = " HTTP/1.1\r\nHost: localhost:" + std::to_string(server.port) + "\r\n";
  EXPECT_EQ(
      server.requests,
      (std::vector<std::string>{
          "GET /my%20book/../%C3%A4?a=b%20c" + host + "X-Empty:\r\nDate: today\r\n\r\n",
          "PUT /" + host + "content-type: text/plain\r\nContent-Length: 11\r\n\r\nfrom a file",
          "POST /" + host + "Content-Length: 3\r\n\r\na\0b"s, "PUT /" + host + "Content-Length: 0\r\n\r\n",
          "DELETE /" + host + "\r\n", "HEAD /" + host + "\r\n"}));
  EXPECT_FALSE(httpBlocking({.url = server.url("/"), .headers = {{"A", "b\r\nC: d"}}}).ok());
  EXPECT_FALSE(httpBlocking({.url = "file:///etc/passwd"}).ok());
  EXPECT_EQ(server.requests.size(), 6u);
}

TEST_F(Http, ReturnsEveryStatusAndReportsFailuresAsErrors) {
  SmallServer server([](const std::string& request) {
    auto is = [&](const char* path) { return request.find(path) != request.npos; };
    if (is("/missing")) return "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\ngone"s;
    if (is("/moved")) return "HTTP/1.1 302 Found\r\nLocation: /new\r\nContent-Length: 4\r\n\r\nhere"s;
    if (is("/endless"))
      return "HTTP/1.1 302 Found\r\nLocation: /endless\r\nConnection: close\r\nContent-Length: 0\r\n\r\n"s;
    if (is("/cut")) return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this"s;
    if (is("/silent")) return ""s;
    return ok("new");
  });
  EXPECT_EQ(events({.url = server.url("/missing")}), "began 404, ended 404 gone");
  EXPECT_EQ(events({.url = server.url("/moved")}), "began 200, ended 200 new");
  EXPECT_EQ(events({.url = server.url("/endless")}), "ended Number of redirects hit maximum amount");
  EXPECT_EQ(events({.url = server.url("/cut")}), "began 200, ended Transferred a partial file");
  EXPECT_EQ(events({.url = server.url("/silent"), .timeout = 100ms}), "ended The request timed out.");
  EXPECT_EQ(httpBlocking({.url = server.url("/silent"), .timeout = 100ms}).error, "The request timed out.");
  // The error begins with "Couldn't connect". Later versions of libcurl say "Could not connect".
  EXPECT_TRUE(events({.url = "http://localhost:1/secret"}).starts_with("ended Could"));
  EXPECT_TRUE(log.back().starts_with("No answer from http://localhost:1: Could"));
  EXPECT_EQ(events({.url = "http:///localhost:1/"}), "ended The address contains no server name.");
  EXPECT_EQ(events({.url = server.url("/"), .bodyFile = documents / "missing"}),
            "ended The file to send can't be read.");
}

TEST_F(Http, DoesNotReuseADeadConnection) {
  SmallServer server([](auto&) { return ok("new"); });
  server.staysOpen = true;
  EXPECT_EQ(httpBlocking({.url = server.url("/")}).body, "new");
  std::this_thread::sleep_for(2s);
  EXPECT_EQ(httpBlocking({.url = server.url("/"), .timeout = 2s}).body, "new");
}

TEST_F(Http, FallsBackToIPv6) {
  SmallServer server([](auto&) { return ok("new"); }, nullptr, AF_INET6);
  if (server.port == 0) GTEST_SKIP() << "not on this machine";
  EXPECT_EQ(httpBlocking({.url = "http://[::1]:" + std::to_string(server.port) + "/"}).body, "new");
}

TEST_F(Http, StoresOnlyCompleteSuccessfulResponsesInTheFile) {
  std::string response;
  SmallServer server([&](auto&) { return response; });
  auto file = caches / "books/lion.zip";
  for (auto& [given, left] : {std::pair(ok("new"), std::optional("new"s)),
                              {ok(""), ""},
                              {"HTTP/1.1 500 Oops\r\nContent-Length: 4\r\n\r\noops", std::nullopt},
                              {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\ncut", std::nullopt}}) {
    response = given;
    ASSERT_TRUE(writeFile(file, "old"));
    bool ended = false;
    http({.url = server.url("/"), .into = file}, [&](auto& response) {
      ended = true;
      EXPECT_EQ(response.ok(), left.has_value());
    });
    EXPECT_FALSE(fileExists(file) && readFile(file) == "old");
    finishWork();
    EXPECT_TRUE(ended);
    EXPECT_EQ(readFileIfExists(file), left);
    EXPECT_EQ(unfinished(), 0);
  }
}

TEST_F(Http, DownloadsAtomically) {
  SmallServer server([&](auto&) { return ok(std::string(50000, 'x')); });
  auto file = caches / "lion.zip";
  withEveryDiskFault([&] { ASSERT_TRUE(writeFile(file, "old")); },
                     [&] {
                       bool ok = false;
                       http({.url = server.url("/"), .into = file},
                            [&](auto& response) { ok = response.ok(); });
                       finishWork();
                       return ok;
                     },
                     [&](std::optional<bool> done) {
                       auto info = fileInfo(file);
                       EXPECT_TRUE(!info || info->size == 50000 || info->size == 3);
                       if (done) {
                         EXPECT_EQ(info && info->size == 50000, *done);
                       }
                     });
}

TEST_F(Http, ReportsProgress) {
  SmallServer server([&](auto&) { return ok(std::string(3000000, 'x')); });
  double last = 0, expected = 0;
  http({.url = server.url("/")}, {.progress =
                                      [&](double bytes, double all) {
                                        EXPECT_GE(bytes, last);
                                        last = bytes;
                                        expected = all;
                                      },
                                  .ended = [&](auto&) { EXPECT_EQ(last, 3000000); }});
  finishWork();
  EXPECT_EQ(last, 3000000);
  EXPECT_EQ(expected, 3000000);
}

TEST_F(Http, AllowsASlowUpload) {
  SmallServer server([](auto& request) { return ok(std::to_string(request.size() > 2'000'000)); });
  server.readSlowly();
  EXPECT_EQ(
      events({.url = server.url("/"), .method = "PUT", .body = Bytes(2'000'000, 'x'), .timeout = 1500ms}),
      "began 200, ended 200 1");
}

TEST_F(Http, CallsNoEventsAfterACancel) {
  SmallServer server([&](auto&) { return ok("late"); });
  EXPECT_EQ(events({.url = server.url("/"), .into = caches / "late"}, [](HttpCall& call) { call.cancel(); }),
            "began 200");
  auto call = http({.url = server.url("/")}, [](auto&) { FAIL(); });
  call.cancel();
  call.cancel();
  HttpCall().cancel();
  EXPECT_FALSE(call.running());
  finishWork();
}

TEST_F(Http, RequiresATrustedCertificate) {
  EVP_PKEY* key = EVP_RSA_gen(2048);
  X509* certificate = X509_new();
  X509_set_version(certificate, 2);
  ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
  X509_gmtime_adj(X509_getm_notBefore(certificate), -60);
  X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
  X509_set_pubkey(certificate, key);
  auto name = reinterpret_cast<const unsigned char*>("localhost");
  X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_ASC, name, -1, -1, 0);
  X509_set_issuer_name(certificate, X509_get_subject_name(certificate));
  X509_EXTENSION* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
  X509_add_ext(certificate, names, -1);
  X509_sign(certificate, key, EVP_sha256());
  SSL_CTX* tls = SSL_CTX_new(TLS_server_method());
  SSL_CTX_use_certificate(tls, certificate);
  SSL_CTX_use_PrivateKey(tls, key);
  BIO* text = BIO_new(BIO_s_mem());
  PEM_write_bio_X509(text, certificate);
  char* pem = nullptr;
  auto size = BIO_get_mem_data(text, &pem);
  {
    SmallServer server([](auto&) { return ok("secret"); }, tls);
    ASSERT_TRUE(openSettings(root / "settings.json"));
    EXPECT_EQ(httpBlocking({.url = server.url("/")}).error,
              "SSL peer certificate or SSH remote key was not OK");
    ASSERT_TRUE(changeSettings({{"trustedCertificate", std::string(pem, size)}}));
    EXPECT_EQ(httpBlocking({.url = server.url("/")}).body, "secret");
  }
  BIO_free(text);
  SSL_CTX_free(tls);
  X509_EXTENSION_free(names);
  X509_free(certificate);
  EVP_PKEY_free(key);
}

TEST(Addresses, AreEncodedAndRecognized) {
  EXPECT_EQ(percentEncoded("a/b c\xc3\xa4~"), "a%2Fb%20c%C3%A4~");
  EXPECT_EQ(percentEncoded("a/b", "/"), "a/b");
  for (auto good : {"http://a", "HTTPS://example.org/a?b"}) EXPECT_TRUE(isWebAddress(good)) << good;
  for (auto bad :
       {"", "https://", "http:///a", "file:///a", "ftp://a", "javascript:a", "https://a b", "-https://a"})
    EXPECT_FALSE(isWebAddress(bad)) << bad;
}
