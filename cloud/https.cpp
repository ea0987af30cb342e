#include "cloud/https.h"

#include <fcntl.h>
#include <openssl/pem.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <ctime>

#include "cloud/errors.h"
#include "cloud/faults.h"
#include "engine/data/json.h"
#include "engine/files/files.h"

namespace cloud {

using namespace engine;

namespace {

constexpr std::size_t maxHeadSize = 32'000;
std::atomic<int> requests = 0;

template <class Object, class Read>
Object* fromPem(const std::string& text, Read read) {
  auto* memory = BIO_new_mem_buf(text.data(), int(text.size()));
  auto* object = read(memory, nullptr, nullptr, nullptr);
  BIO_free(memory);
  return object;
}

std::string decoded(std::string_view text, bool plusIsBlank) {
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    unsigned char byte = 0;
    auto digits = text.substr(i + 1, 2);
    if (text[i] == '%' && digits.size() == 2 &&
        std::from_chars(digits.begin(), digits.end(), byte, 16).ptr == digits.end()) {
      plain += char(byte);
      i += 2;
    } else {
      plain += text[i] == '+' && plusIsBlank ? ' ' : text[i];
    }
  }
  return plain;
}

std::string_view takeUntil(std::string_view& text, std::string_view mark) {
  auto part = text.substr(0, text.find(mark));
  text.remove_prefix(std::min(part.size() + mark.size(), text.size()));
  return part;
}

std::optional<std::uint64_t> number(std::string_view digits, int base = 10) {
  std::uint64_t value = 0;
  auto [end, error] = std::from_chars(digits.begin(), digits.end(), value, base);
  return error == std::errc() && end == digits.end() && !digits.empty() ? std::optional(value) : std::nullopt;
}

// Parses the request line and the headers.
Request parse(std::string_view head) {
  auto first = takeUntil(head, "\r\n");
  Request request;
  request.method = takeUntil(first, " ");
  request.target = takeUntil(first, " ");
  if (!first.starts_with("HTTP/1.") || !request.target.starts_with('/')) throw HttpError{400};
  while (!head.empty()) {
    auto line = takeUntil(head, "\r\n");
    if (line.empty()) break;
    auto name = takeUntil(line, ":");
    if (name.empty() || name.find_first_of(" \t") != std::string::npos) throw HttpError{400};
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    line = line.substr(0, line.find_last_not_of(" \t") + 1);
    auto& value = request.headers[std::string(name)];
    value += (value.empty() ? "" : ", ") + std::string(line);
  }
  std::string_view target = request.target;
  request.path = decoded(takeUntil(target, "?"), false);
  while (!target.empty()) {
    auto value = takeUntil(target, "&");
    auto name = takeUntil(value, "=");
    request.parameters.emplace(decoded(name, true), decoded(value, true));
  }
  return request;
}

const char* reasonPhrase(int status) {
  switch (status) {
    case 200:
      return "OK";
    case 204:
      return "No Content";
    case 206:
      return "Partial Content";
    case 404:
      return "Not Found";
    default:
      return status < 500 ? "Refused" : "Failed";
  }
}

std::shared_ptr<const int> sharedHandle(int file) {
  return {new int(file), [](const int* file) {
            close(*file);
            delete file;
          }};
}

void send(Connection& connection, const Request& request, Response response) {
  if (response.isLost) return;
  auto size = response.file ? response.file->size : response.body.size();
  const bool isSmall = !response.file && size <= 1 << 16;
  if (!response.file && !isSmall) connection.registerResponse(size);
  auto head = "HTTP/1.1 " + std::to_string(response.status) + " " + reasonPhrase(response.status) + "\r\n";
  if (size) response.headers.emplace("Content-Type", response.type);
  if (response.status != 204) response.headers["Content-Length"] = std::to_string(size);
  response.headers["Connection"] = "close";
  response.headers["Date"] = httpDate(std::time(nullptr));
  for (auto& [name, value] : response.headers) head += name + ": " + value + "\r\n";
  head += "\r\n";

  connection.setTimeout(30s);
  if (request.method == "HEAD") return void(connection.write(head));
  // A small response is sent in one piece with its headers.
  auto part = [&](std::uint64_t from, std::uint64_t to) {
    if (isSmall) return connection.write(std::exchange(head, "") + response.body.substr(from, to - from));
    if (!connection.write(std::exchange(head, ""))) return false;
    if (!response.file) return connection.write(std::string_view(response.body).substr(from, to - from));
    char piece[1 << 16];
    while (from < to) {
      auto got = pread(*response.file->file, piece, std::min<std::uint64_t>(to - from, sizeof piece),
                       off_t(response.file->start + from));
      if (got <= 0 || !connection.write({piece, std::size_t(got)})) return false;
      from += std::uint64_t(got);
    }
    return true;
  };
  if (response.isCut) return void(part(0, size / 2));
  std::uint64_t start = response.isHeld ? size * 2 / 5 : 0;
  if (response.isHeld && part(0, start)) {
    faults::keepSilent();
    connection.setTimeout(30s);
  }
  part(start, size);
}

std::string contentType(std::string_view name) {
  static const std::map<std::string_view, const char*> types = {
      {"jpg", "image/jpeg"}, {"png", "image/png"},  {"zip", "application/zip"}, {"xml", "application/xml"},
      {"mp4", "video/mp4"},  {"html", "text/html"}, {"txt", "text/plain"},      {"mp3", "audio/mpeg"}};
  auto found = types.find(name.substr(name.find_last_of('.') + 1));
  return found == types.end() ? "application/octet-stream" : found->second;
}

}  // namespace

bool CaseInsensitiveLess::operator()(std::string_view one, std::string_view other) const {
  return std::ranges::lexicographical_compare(
      one, other, {}, [](unsigned char c) { return std::tolower(c); },
      [](unsigned char c) { return std::tolower(c); });
}

std::string Request::header(const std::string& name) const {
  auto found = headers.find(name);
  return found == headers.end() ? "" : found->second;
}

std::string Request::parameter(std::string_view name) const {
  auto found = parameters.find(name);
  return found == parameters.end() ? "" : found->second;
}

std::string httpDate(std::time_t time) {
  char text[64];
  std::tm utc;
  std::strftime(text, sizeof text, "%a, %d %b %Y %H:%M:%S GMT", gmtime_r(&time, &utc));
  return text;
}

Body::Body(Connection& connection, const Request& request)
    : connection_(connection),
      isChunked_(request.headers.contains("Transfer-Encoding")),
      expectsContinue_(request.headers.contains("Expect")) {
  auto length = request.header("Content-Length"), encoding = request.header("Transfer-Encoding");
  if (isChunked_ ? encoding != "chunked" || !length.empty() : !length.empty() && !number(length))
    throw HttpError{400};
  if (!length.empty()) remaining_ = *number(length);
  // A compressed body could unpack to any size, and no app sends one.
  if (request.headers.contains("Content-Encoding")) throw HttpError{413};
}

// Reads the size before a chunk. Returns false at the end, which is a chunk of size 0.
bool Body::startChunk() {
  auto size = connection_.readUntil("\r\n", 100);
  if (size == "\r\n") size = connection_.readUntil("\r\n", 100);  // the line break after the previous chunk
  auto length = number(std::string_view(size).substr(0, size.find_first_of(";\r")), 16);
  if (!length) throw HttpError{400};
  remaining_ = *length;
  return remaining_ > 0;
}

int Body::piece(char* into, int size) {
  if (std::exchange(expectsContinue_, false) && (remaining_ || isChunked_))
    connection_.write("HTTP/1.1 100 Continue\r\n\r\n");
  if (remaining_ == 0 && isChunked_) isChunked_ = startChunk();
  if (remaining_ == 0) return 0;
  int got = connection_.read(into, int(std::min<std::uint64_t>(remaining_, std::uint64_t(size))));
  if (got <= 0) throw HttpError{400};  // the client has disconnected, or is too slow
  remaining_ -= std::uint64_t(got);
  return got;
}

void Body::read(const std::function<bool(std::string_view)>& receive, std::uint64_t maxSize) {
  if (remaining_ > maxSize) throw HttpError{413};
  char bytes[1 << 16];
  std::uint64_t received = 0;
  for (int size; (size = piece(bytes, sizeof bytes)) > 0;) {
    if ((received += std::uint64_t(size)) > maxSize) throw HttpError{413};
    if (!receive({bytes, std::size_t(size)})) throw HttpError{500};
  }
}

std::string Body::text(std::size_t maxSize) {
  std::string text;
  auto add = [&](std::string_view piece) {
    text += piece;
    return true;
  };
  read(add, maxSize);
  return text;
}

bool Body::discardRest() {
  // The client still waits for "100 Continue", and sends no body before that. So don't wait for a body.
  if (expectsContinue_) return !remaining_ && !isChunked_;
  try {
    read([](std::string_view) { return true; }, 10'000'000);
    return true;
  } catch (const HttpError&) {
    return false;
  }
}

SSL_CTX* makeTlsContext(const Config& config) {
  auto* tls = SSL_CTX_new(TLS_server_method());
  SSL_CTX_set_options(tls, SSL_OP_NO_RENEGOTIATION);
  SSL_CTX_set_mode(
      tls, SSL_MODE_RELEASE_BUFFERS | SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
  auto* certificate = fromPem<X509>(config["trustedCertificate"], PEM_read_bio_X509);
  auto* key = fromPem<EVP_PKEY>(config.privateKey, PEM_read_bio_PrivateKey);
  bool used = SSL_CTX_use_certificate(tls, certificate) == 1 && SSL_CTX_use_PrivateKey(tls, key) == 1;
  X509_free(certificate);
  EVP_PKEY_free(key);
  if (!used)
    throw Refused{
        "The certificate in settings.json doesn't match key.pem. Restore both from the same backup."};
  return tls;
}

HttpsServer::HttpsServer(std::string name, const Config& config, Handler handler)
    : name_(std::move(name)), handler_(std::move(handler)), tls_(makeTlsContext(config)) {}

void HttpsServer::serve(Connection& connection) {
  if (!connection.startTls(*tls_)) return;
  auto head = connection.readUntil("\r\n\r\n", maxHeadSize);
  if (head.empty()) return;
  ++requests;
  Request request;
  Response response;
  bool isRead = false;
  try {
    if (!head.ends_with("\r\n\r\n")) throw HttpError{head.size() > maxHeadSize ? 431 : 400};
    request = parse(head);
    request.from = connection.from;
    connection.markActive();
    Body body(connection, request);
    respond(request, response, body);
    isRead = body.discardRest();
  } catch (const HttpError& error) {
    response.status = error.status;
  }
  send(connection, request, std::move(response));
  if (!isRead) connection.linger();
  --requests;
}

void HttpsServer::respond(const Request& request, Response& response, Body& body) {
  auto how = faults::failureFor(name_, request.path);
  if (faults::respondInstead(how, response)) return;
  try {
    handler_(request, response, body);
  } catch (const Refused& refused) {
    response.body = Json{{"error", refused.text}}.dump();
  } catch (const HttpError& error) {
    response.status = error.status;
  } catch (const std::exception& error) {
    print(name_ + " failed: " + error.what());
    response.status = 500;
  }
  response.isCut = how == "cut";
  response.isHeld = how == "wait";
  response.isLost = how == "lost";
  if (how == "noETag") response.headers.erase("ETag");
}

bool HttpsServer::listen(const std::string& address, int port) {
  listener_ = listenOn(address, port);
  if (listener_ < 0) return false;
  acceptConnections(listener_, [this](Connection& connection) { serve(connection); });
  return true;
}

void HttpsServer::stop() { shutdown(listener_, SHUT_RDWR); }

int HttpsServer::activeRequests() { return requests; }

void sendFile(const Request& request, Response& response, const std::string& path) {
  int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) throw HttpError{errno == ENOENT || errno == ENOTDIR || errno == ENAMETOOLONG ? 404 : 503};
  FilePart part{sharedHandle(file)};
  struct stat info;
  if (fstat(file, &info) != 0 || !S_ISREG(info.st_mode)) throw HttpError{404};
  part.size = std::uint64_t(info.st_size);
  response.type = contentType(request.path);

  // "bytes=5-", "bytes=5-9" or "bytes=-5". For several ranges, or an invalid one, the whole file is sent.
  const std::string header = request.header("Range");
  std::string_view range = header;
  if (range.starts_with("bytes=")) {
    range.remove_prefix(6);
    auto first = number(takeUntil(range, "-")), last = number(range);
    auto size = part.size, start = first.value_or(size - std::min(size, last.value_or(0)));
    auto end = first && last && *last < size ? *last + 1 : size;
    bool isRange = first ? range.empty() || (last && *last >= *first) : last.has_value();
    if (isRange && start >= size) {
      response.headers["Content-Range"] = "bytes */" + std::to_string(size);
      throw HttpError{416};
    }
    if (isRange) {
      part.start = start;
      part.size = end - start;
      response.status = 206;
      response.headers["Content-Range"] =
          "bytes " + std::to_string(start) + "-" + std::to_string(end - 1) + "/" + std::to_string(size);
    }
  }
  response.file = std::move(part);
}

}  // namespace cloud
