#include "app/aws/s3.h"

#include <algorithm>
#include <ctime>
#include <iomanip>
#include <map>
#include <sstream>

namespace app::s3 {
namespace {

constexpr const char* sessionHeader = "x-amz-security-token";
constexpr const char* dateForm = "%a, %d %b %Y %H:%M:%S GMT";
std::time_t ahead = 0;  // the service's clock, as seen from this device's

// In English whatever the system's language, and by the service's clock, which has to agree.
std::string date() {
  std::time_t now = clockTime() + ahead;
  std::tm utc;
  gmtime_r(&now, &utc);
  std::ostringstream text;
  text.imbue(std::locale::classic());
  text << std::put_time(&utc, dateForm);
  return text.str();
}

// Whether a request may have been refused for this device's wrong clock. The next one has the right time.
bool setsTheClock(const HttpAnswer& answer) {
  auto date = answer.headers.find("date");
  if (answer.status != 403 || date == answer.headers.end()) return false;
  std::istringstream text(date->second);
  text.imbue(std::locale::classic());
  std::tm utc{};
  if (!(text >> std::get_time(&utc, dateForm))) return false;
  const std::time_t before = std::exchange(ahead, timegm(&utc) - clockTime());
  return std::abs(ahead - before) > 60;
}

void trace(const std::string& line) {
  if (isDebug) print(line);
}

void traceRequest(const HttpRequest& request) {
  trace("HTTP request: " + request.method + " " + request.url);
  for (auto& [name, value] : request.headers)
    if (name != "Authorization" && name != sessionHeader)
      trace("HTTP request header - " + name + ": " + value);
}

void traceAnswer(const HttpAnswer& answer) {
  if (!answer.error.empty()) return trace("FAIL - bucket request failed, reason: " + answer.error);
  trace("HTTP response: " + std::to_string(answer.status));
  for (auto& [name, value] : answer.headers) trace("HTTP response header - " + name + ": " + value);
  auto type = answer.headers.find("content-type");
  if (type != answer.headers.end() && (type->second == "application/xml" || type->second == "text/plain"))
    trace("HTTP response body:" + answer.body);
}

// Whether the request has to go out once more.
bool isToRepeat(const Bucket& bucket, const HttpAnswer& answer) {
  traceAnswer(answer);
  if (answer.status == 401 && sessionRefused) sessionRefused(bucket.session);
  return setsTheClock(answer);
}

// The query is not signed.
HttpAnswer send(const Bucket& bucket, const std::string& method, const std::string& key, Bytes body = "",
                const std::string& query = "") {
  for (bool isAgain = false;; isAgain = true) {
    HttpRequest request = signedRequest(bucket, method, key, std::move(body));
    request.url += query;
    request.timeout = 8s;  // the app stands still meanwhile
    traceRequest(request);
    HttpAnswer answer = httpNow(request);
    if (!isToRepeat(bucket, answer) || isAgain) return answer;
    body = std::move(request.body);
  }
}

const std::string notPresent = "ERROR - File is not present";
std::optional<Bytes> bytesOf(const Path& localFile) {
  auto bytes = fileExists(localFile) ? readFile(localFile) : std::nullopt;
  if (!bytes) trace("uploadFile: " + notPresent + ". Skipping the upload operation");
  return bytes;
}

std::string refusalIn(const HttpAnswer& answer) {
  if (answer.body.empty()) return std::to_string(answer.status);
  const auto parts = parseXml(answer.body).value_or(xmlNode()).child;  // its code, and a sentence
  if (parts.size() == 2 && parts[0].value + ": " == noRoomTag) return noRoomTag + parts[1].value;
  return std::to_string(answer.status);
}

std::string statusOf(const std::string& operation, const HttpAnswer& answer, int done = 200) {
  std::string status = QZ_SuccessTag;
  auto etag = answer.headers.find("etag");
  if (!answer.error.empty())
    status = answer.error;
  else if (answer.status != done)
    status = refusalIn(answer);
  else if (done == 200 && etag != answer.headers.end() && etag->second.size() > 2)
    status += "etag:" + etag->second.substr(1, etag->second.size() - 2) + ";";
  trace(operation + ": " + status);
  return status;
}

// The app goes on meanwhile. A request that is sent again has to be signed anew.
void sendAside(const Bucket& bucket, std::function<HttpRequest()> signedNow,
               std::function<void(const HttpAnswer&)> done, bool isAgain = false) {
  HttpRequest request = signedNow();
  traceRequest(request);
  http(std::move(request), [=](const HttpAnswer& answer) {
    if (isToRepeat(bucket, answer) && !isAgain) return sendAside(bucket, signedNow, done, true);
    done(answer);
  });
}

// An element's attributes and children by their names; what comes more than once is a list. An element with
// nothing but text is that text, and an empty one is false.
Json recordOf(const xmlNode& element) {
  Json record = Json::object();
  for (auto& [name, value] : element.properties) record[name] = value;
  if (element.value.find_first_not_of(" \t\r\n") != std::string::npos) record["value"] = element.value;
  for (auto& inside : element.child) {
    Json value = recordOf(inside);
    if (!record.contains(inside.name))
      record[inside.name] = std::move(value);
    else if (record[inside.name].is_array())
      record[inside.name].push_back(std::move(value));
    else
      record[inside.name] = Json::array({record[inside.name], std::move(value)});
  }
  if (record.empty()) return false;
  if (record.size() == 1 && record.contains("value")) return record["value"];
  return record;
}

}  // namespace

HttpRequest signedRequest(const Bucket& bucket, const std::string& method, const std::string& key, Bytes body,
                          const Headers& headers) {
  std::map<std::string, std::string> all{{"Date", date()}};
  if (!bucket.session.empty()) all[sessionHeader] = bucket.session;
  if (!body.empty()) all["Content-MD5"] = toBase64(md5(body));
  for (auto& [name, value] : headers) all[name] = value;

  const std::string resource = "/" + percentEncoded(bucket.bucketName) + "/" + percentEncoded(key, "/");
  std::string toSign =
      method + "\n" + all["Content-MD5"] + "\n" + all["Content-Type"] + "\n" + all["Date"] + "\n";
  for (auto& [name, value] : all)
    if (name.starts_with("x-amz-")) toSign += name + ":" + value + "\n";
  all["Authorization"] = "AWS " + setting("storageKeyId") + ":" +
                         toBase64(hmacSha1(setting("storageSecretKey"), toSign + resource));
  std::erase_if(all, [](auto& header) { return header.second.empty(); });

  return {.url = "https://" + bucket.host + resource,
          .method = method,
          .headers = {all.begin(), all.end()},
          .body = std::move(body)};
}

std::string getEtagFromStatus(std::string_view status) {
  constexpr std::string_view label = "etag:";
  auto begin = status.find(label, std::min(QZ_SuccessTag.size(), status.size()));
  auto end = status.find(';', begin);
  if (begin == status.npos || end == status.npos) return "noetagvalue";
  begin += label.size();
  return std::string(status.substr(begin, end - begin));
}

std::string uploadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                       const Path& localFile) {
  auto bytes = bytesOf(localFile);
  if (!bytes) return notPresent;
  return statusOf("uploadFile", send(bucket, "PUT", prefix + name, std::move(*bytes)));
}

void uploadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                const Path& localFile, std::function<void(std::string)> done, const Headers& headers) {
  const auto bytes = std::make_shared<std::optional<Bytes>>(bytesOf(localFile));  // a book may be large
  if (!*bytes) return post([=] { done(notPresent); });
  sendAside(
      bucket, [=] { return signedRequest(bucket, "PUT", prefix + name, **bytes, headers); },
      [=](const HttpAnswer& answer) { done(statusOf("uploadFile", answer)); });
}

std::string downloadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                         const Path& localFile) {
  HttpAnswer answer = send(bucket, "GET", prefix + name);
  std::string status = statusOf("downloadFile", answer);
  if (succeeded(status) && !writeFile(localFile, answer.body)) return "ERROR - The file can't be written";
  return status;
}

void downloadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                  const Path& localFile, std::function<void(std::string)> done) {
  auto request = [=] {
    HttpRequest request = signedRequest(bucket, "GET", prefix + name);
    request.into = localFile;
    return request;
  };
  sendAside(bucket, request, [=](const HttpAnswer& answer) { done(statusOf("downloadFile", answer)); });
}

std::string getETagValue(const Bucket& bucket, const std::string& prefix, const std::string& name) {
  return statusOf("getETagValue", send(bucket, "HEAD", prefix + name));
}

void getETagValue(const Bucket& bucket, const std::string& prefix, const std::string& name,
                  std::function<void(std::string)> done) {
  sendAside(
      bucket, [=] { return signedRequest(bucket, "HEAD", prefix + name); },
      [=](const HttpAnswer& answer) { done(statusOf("getETagValue", answer)); });
}

std::string deleteFile(const Bucket& bucket, const std::string& key) {
  return statusOf("deleteFile", send(bucket, "DELETE", key), 204);
}

std::string createDirectory(const Bucket& bucket, const std::string& key) {
  return statusOf("createDirectory", send(bucket, "PUT", key));
}

std::string deleteDirectory(const Bucket& bucket, const std::string& key) { return deleteFile(bucket, key); }

static std::string queryFor(const Listing& wanted) {
  const std::pair<const char*, std::string> parameters[]{
      {"delimiter", wanted.delimiter},
      {"prefix", wanted.prefix},
      {"max-keys", wanted.maxKeys ? std::to_string(wanted.maxKeys) : ""},
      {"marker", wanted.marker}};
  std::string query;
  for (auto& [name, value] : parameters)
    if (!value.empty()) query += (query.empty() ? "?" : "&") + (name + ("=" + percentEncoded(value)));
  return query;
}

static std::optional<Json> listingOf(const HttpAnswer& answer) {
  if (!succeeded(statusOf("list", answer))) return std::nullopt;
  auto listing = parseXml(answer.body);
  if (!listing) return std::nullopt;
  Json record = recordOf(*listing);
  if (!record.is_object()) return std::nullopt;
  for (auto name : {"Contents", "CommonPrefixes"})
    if (record.contains(name) && !record[name].is_array()) record[name] = Json::array({record[name]});
  return record;
}

std::optional<Json> list(const Bucket& bucket, const Listing& wanted) {
  return listingOf(send(bucket, "GET", "", "", queryFor(wanted)));
}

static Listing inFolder(const std::string& prefix, const std::string& marker = "") {
  return {.delimiter = "/", .prefix = prefix, .marker = marker, .maxKeys = 100};
}

std::optional<Json> listDirectory(const Bucket& bucket, const std::string& prefix) {
  return list(bucket, inFolder(prefix));
}

void listDirectory(const Bucket& bucket, const std::string& prefix, const std::string& marker,
                   std::function<void(std::optional<Json>)> done) {
  auto request = [=] {
    HttpRequest request = signedRequest(bucket, "GET", "");
    request.url += queryFor(inFolder(prefix, marker));  // not signed
    return request;
  };
  sendAside(bucket, request, [=](const HttpAnswer& answer) { done(listingOf(answer)); });
}

std::string getHostNameFromBucketName(const std::string& bucketName) {
  return setting("storageHost") + "/" + bucketName;
}

}  // namespace app::s3
