#include "cloud/https.h"

#include <fcntl.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <map>
#include <thread>

#include "cloud/answers.h"
#include "cloud/faults.h"
#include "engine/data/json.h"

namespace cloud {

using namespace engine;

namespace {

std::atomic<int> requests = 0;

// A slow or silent app holds up nobody else.
struct Threads : httplib::TaskQueue {
  void enqueue(std::function<void()> work) override {
    ++requests;
    auto all = [work = std::move(work)] {
      work();
      --requests;
    };
    try {
      std::thread(all).detach();
    } catch (const std::system_error&) {
      all();  // the system gives no more threads: then one after the other
    }
  }
  void shutdown() override {}
};

template <class Object, class Read>
Object* fromPem(const std::string& text, Read read) {
  auto* memory = BIO_new_mem_buf(text.data(), int(text.size()));
  auto* object = read(memory, nullptr, nullptr, nullptr);
  BIO_free(memory);
  return object;
}

}  // namespace

void Body::read(const std::function<bool(std::string_view)>& take) {
  bool taken = true;
  auto* reader = std::exchange(reader_, nullptr);
  if (reader && !(*reader)([&](const char* bytes, std::size_t size) {
        taken = taken && take({bytes, size});
        return true;
      }))
    throw HttpError{400};
  if (!taken) throw HttpError{500};
}

std::string Body::text(std::size_t most) {
  std::string text;
  bool fits = true;
  read([&](std::string_view piece) {
    fits = fits && text.size() + piece.size() <= most;
    if (fits) text += piece;
    return true;
  });
  if (!fits) throw HttpError{413};
  return text;
}

void Body::drop() {
  read([](std::string_view) { return true; });
}

bool useCertificate(SSL_CTX& tls, const Place& place) {
  auto* certificate = fromPem<X509>(place["trustedCertificate"], PEM_read_bio_X509);
  auto* key = fromPem<EVP_PKEY>(place.privateKey, PEM_read_bio_PrivateKey);
  bool used = SSL_CTX_use_certificate(&tls, certificate) == 1 && SSL_CTX_use_PrivateKey(&tls, key) == 1;
  X509_free(certificate);
  EVP_PKEY_free(key);
  return used;
}

// The library lets only five apps knock at the same moment; a sixth would try again a second later.
struct HttpsServer::Server : httplib::SSLServer {
  using SSLServer::SSLServer;
  void letAllKnock() { ::listen(svr_sock_, 1024); }
};

HttpsServer::~HttpsServer() = default;

HttpsServer::HttpsServer(std::string name, const Place& place, Answer answer)
    : name_(std::move(name)),
      answer_(std::move(answer)),
      server_(std::make_unique<Server>([&](SSL_CTX& tls) { return useCertificate(tls, place); })) {
  server_->new_task_queue = [] { return new Threads; };
  server_->set_keep_alive_max_count(1);
  server_->set_tcp_nodelay(true);
  server_->set_read_timeout(30);
  server_->set_write_timeout(30);
  server_->set_payload_max_length(std::size_t(2) << 30);
  // Two services never share a port, which the library's own setting would allow.
  server_->set_socket_options([](int socket) {
    int on = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  });

  const char* everything = "[\\s\\S]*";
  server_->Get(everything,
               [this](auto& request, auto& response) { respond(request, response, Body(nullptr)); });
  auto withBody = [this](auto& request, auto& response, auto& reader) {
    bool has = request.has_header("Transfer-Encoding") ||
               request.template get_header_value<std::uint64_t>("Content-Length");
    respond(request, response, Body(has ? &reader : nullptr));
  };
  server_->Post(everything, withBody);
  server_->Put(everything, withBody);
  server_->Delete(everything, withBody);
  server_->set_post_routing_handler([](auto&, auto& response) { faults::spoilAnswer(response); });
}

void HttpsServer::respond(const httplib::Request& request, httplib::Response& response, Body body) {
  try {
    if (!faults::takesOver(name_, request, response)) answer_(request, response, body);
  } catch (const Refused& refused) {
    response.set_content(Json{{"error", refused.text}}.dump(), "application/json");
  } catch (const HttpError& error) {
    response.status = error.status;
  } catch (const std::exception& error) {
    print(name_ + " failed: " + error.what());
    response.status = 500;
  }
  try {
    body.drop();
  } catch (const HttpError&) {  // the app has gone
  }
}

bool HttpsServer::listen(const std::string& address, int port) {
  if (!server_->is_valid() || !server_->bind_to_port(address, port)) return false;
  server_->letAllKnock();
  std::thread([this] { server_->listen_after_bind(); }).detach();
  return true;
}

void HttpsServer::stop() { server_->stop(); }

int HttpsServer::running() { return requests; }

void sendFile(httplib::Response& response, const std::string& place, const std::string& type) {
  int file = open(place.c_str(), O_RDONLY | O_CLOEXEC);
  struct stat info;
  if (file < 0 || fstat(file, &info) != 0 || !S_ISREG(info.st_mode)) {
    if (file >= 0) close(file);
    throw HttpError{404};
  }
  if (info.st_size == 0) {
    close(file);
    return response.set_content("", type);
  }
  auto provide = [file](std::size_t offset, std::size_t length, httplib::DataSink& sink) {
    char piece[1 << 16];
    auto size = pread(file, piece, std::min(length, sizeof piece), off_t(offset));
    return size > 0 && sink.write(piece, std::size_t(size));
  };
  response.set_content_provider(std::size_t(info.st_size), type, provide, [file](bool) { close(file); });
}

std::string contentType(std::string_view name) {
  static const std::map<std::string_view, const char*> types = {
      {"jpg", "image/jpeg"}, {"png", "image/png"},  {"zip", "application/zip"}, {"xml", "application/xml"},
      {"mp4", "video/mp4"},  {"html", "text/html"}, {"txt", "text/plain"},      {"mp3", "audio/mpeg"}};
  auto found = types.find(name.substr(name.find_last_of('.') + 1));
  return found == types.end() ? "application/octet-stream" : found->second;
}

}  // namespace cloud
