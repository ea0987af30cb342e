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
std::time_t clockOffset = 0;  // the service's clock minus this device's

// Returns the current time for a request, in English whatever the locale. Uses the service's clock, since the
// service rejects a wrong time.
std::string date() {
  std::time_t now = unixTime() + clockOffset;
  std::tm utc;
  gmtime_r(&now, &utc);
  std::ostringstream text;
  text.imbue(std::locale::classic());
  text << std::put_time(&utc, dateForm);
  return text.str();
}

// Corrects the clock offset after a rejected request. Returns true if a wrong clock may have been the reason,
// so that a retry can succeed.
bool correctClock(const HttpResponse& response) {
  auto date = response.headers.find("date");
  if (response.status != 403 || date == response.headers.end()) return false;
  std::istringstream text(date->second);
  text.imbue(std::locale::classic());
  std::tm utc{};
  if (!(text >> std::get_time(&utc, dateForm))) return false;
  const std::time_t before = std::exchange(clockOffset, timegm(&utc) - unixTime());
  return std::abs(clockOffset - before) > 60;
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

void traceResponse(const HttpResponse& response) {
  if (!response.error.empty()) return trace("FAIL - bucket request failed, reason: " + response.error);
  trace("HTTP response: " + std::to_string(response.status));
  for (auto& [name, value] : response.headers) trace("HTTP response header - " + name + ": " + value);
  auto type = response.headers.find("content-type");
  if (type != response.headers.end() && (type->second == "application/xml" || type->second == "text/plain"))
    trace("HTTP response body:" + response.body);
}

// Handles an ended session and a wrong clock. Returns whether a retry can succeed.
bool handleErrors(const Bucket& bucket, const HttpResponse& response) {
  traceResponse(response);
  if (response.status == 401 && onSessionRefused) onSessionRefused(bucket.session);
  return correctClock(response);
}

// Sends a request, and blocks the app until the reply arrives. The signature doesn't include the query.
HttpResponse send(const Bucket& bucket, const std::string& method, const std::string& key, Bytes body = "",
                  const std::string& query = "") {
  for (bool isRetry = false;; isRetry = true) {
    HttpRequest request = signedRequest(bucket, method, key, std::move(body));
    request.url += query;
    request.timeout = 8s;  // the app is blocked meanwhile
    traceRequest(request);
    HttpResponse response = httpBlocking(request);
    if (!handleErrors(bucket, response) || isRetry) return response;
    body = std::move(request.body);
  }
}

const Result notPresent{.error = "ERROR - File is not present"};
std::optional<Bytes> bytesOf(const Path& localFile) {
  auto bytes = readFileIfExists(localFile);
  if (!bytes) trace("uploadFile: " + notPresent.error + ". Skipping the upload operation");
  return bytes;
}

// Returns the message of the service if the request exceeds the storage quota, else "".
std::string quotaMessageOf(const HttpResponse& response) {
  if (response.body.empty()) return "";                                  // `parseXml` would log an error
  const auto parts = parseXml(response.body).value_or(xmlNode()).child;  // error code and message
  return parts.size() == 2 && parts[0].value == "QuotaExceeded" ? parts[1].value : "";
}

Result resultOf(const HttpResponse& response, int expectedStatus) {
  if (!response.error.empty()) return {.error = response.error};
  if (response.status != expectedStatus) {
    Result result = failedWith(response.status);
    result.quotaMessage = quotaMessageOf(response);
    if (!result.quotaMessage.empty()) result.error = "QuotaExceeded: " + result.quotaMessage;
    return result;
  }
  Result result{.status = response.status};
  auto etag = response.headers.find("etag");
  if (expectedStatus == 200 && etag != response.headers.end() && etag->second.size() > 2)
    result.etag = etag->second.substr(1, etag->second.size() - 2);  // without its quotes
  return result;
}

Result tracedResult(const std::string& operation, const HttpResponse& response, int expectedStatus = 200) {
  const Result result = resultOf(response, expectedStatus);
  const std::string etag = result.etag == unknownEtag ? "" : "etag:" + result.etag + ";";
  trace(operation + ": " + (result.succeeded() ? "QZ_S3_Status:Success;" + etag : result.error));
  return result;
}

// Sends a request without blocking the app. Takes a function, since a retry needs a new signature.
void sendAsync(const Bucket& bucket, std::function<HttpRequest()> makeRequest,
               std::function<void(const HttpResponse&)> done, bool isRetry = false) {
  HttpRequest request = makeRequest();
  traceRequest(request);
  http(std::move(request), [=](const HttpResponse& response) {
    if (handleErrors(bucket, response) && !isRetry) return sendAsync(bucket, makeRequest, done, true);
    done(response);
  });
}

// Converts an element to JSON: its attributes and children by name, repeated children as a list. An element
// that has only text becomes this text, and an empty one becomes false.
Json toJson(const xmlNode& element) {
  Json record = Json::object();
  for (auto& [name, value] : element.properties) record[name] = value;
  if (element.value.find_first_not_of(" \t\r\n") != std::string::npos) record["value"] = element.value;
  for (auto& inside : element.child) {
    Json value = toJson(inside);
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

Result uploadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                  const Path& localFile) {
  auto bytes = bytesOf(localFile);
  if (!bytes) return notPresent;
  return tracedResult("uploadFile", send(bucket, "PUT", prefix + name, std::move(*bytes)));
}

void uploadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                const Path& localFile, std::function<void(Result)> done, const Headers& headers) {
  const auto bytes = std::make_shared<std::optional<Bytes>>(bytesOf(localFile));  // shared: it may be large
  if (!*bytes) return post([=] { done(notPresent); });
  sendAsync(
      bucket, [=] { return signedRequest(bucket, "PUT", prefix + name, **bytes, headers); },
      [=](const HttpResponse& response) {
        Result result = tracedResult("uploadFile", response);
        // The storage answers with the file's ETag, and without a body. A page comes from something else,
        // such as a school's web filter, and the file isn't stored. A page can have an ETag of its own.
        if (result.succeeded() && !response.body.empty() && result.etag != hex(md5(**bytes)))
          result = {.error = "a page instead of the storage's answer"};
        done(result);
      });
}

Result downloadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                    const Path& localFile) {
  HttpResponse response = send(bucket, "GET", prefix + name);
  const Result result = tracedResult("downloadFile", response);
  if (result.succeeded() && !writeFile(localFile, response.body)) return {.error = fileNotWritten};
  return result;
}

void downloadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                  const Path& localFile, std::function<void(Result)> done) {
  auto request = [=] {
    HttpRequest request = signedRequest(bucket, "GET", prefix + name);
    request.into = localFile;
    return request;
  };
  sendAsync(bucket, request,
            [=](const HttpResponse& response) { done(tracedResult("downloadFile", response)); });
}

Result getETagValue(const Bucket& bucket, const std::string& prefix, const std::string& name) {
  return tracedResult("getETagValue", send(bucket, "HEAD", prefix + name));
}

void getETagValue(const Bucket& bucket, const std::string& prefix, const std::string& name,
                  std::function<void(Result)> done) {
  sendAsync(
      bucket, [=] { return signedRequest(bucket, "HEAD", prefix + name); },
      [=](const HttpResponse& response) { done(tracedResult("getETagValue", response)); });
}

Result deleteFile(const Bucket& bucket, const std::string& key) {
  return tracedResult("deleteFile", send(bucket, "DELETE", key), 204);
}

Result createDirectory(const Bucket& bucket, const std::string& key) {
  return tracedResult("createDirectory", send(bucket, "PUT", key));
}

Result deleteDirectory(const Bucket& bucket, const std::string& key) { return deleteFile(bucket, key); }

static std::string queryFor(const ListOptions& options) {
  const std::pair<const char*, std::string> parameters[]{
      {"delimiter", options.delimiter},
      {"prefix", options.prefix},
      {"max-keys", options.maxKeys ? std::to_string(options.maxKeys) : ""},
      {"marker", options.marker}};
  std::string query;
  for (auto& [name, value] : parameters)
    if (!value.empty()) query += (query.empty() ? "?" : "&") + (name + ("=" + percentEncoded(value)));
  return query;
}

static std::optional<Json> listingOf(const HttpResponse& response) {
  if (!tracedResult("list", response).succeeded()) return std::nullopt;
  auto listing = parseXml(response.body);
  if (!listing || listing->name != "ListBucketResult") return std::nullopt;  // such as a web filter's page
  Json record = toJson(*listing);
  if (!record.is_object()) return std::nullopt;
  for (auto name : {"Contents", "CommonPrefixes"})
    if (record.contains(name) && !record[name].is_array()) record[name] = Json::array({record[name]});
  return record;
}

std::optional<Json> list(const Bucket& bucket, const ListOptions& options) {
  return listingOf(send(bucket, "GET", "", "", queryFor(options)));
}

static ListOptions folderOptions(const std::string& prefix, const std::string& marker = "") {
  return {.delimiter = "/", .prefix = prefix, .marker = marker, .maxKeys = 100};
}

std::optional<Json> listDirectory(const Bucket& bucket, const std::string& prefix) {
  return list(bucket, folderOptions(prefix));
}

void listDirectory(const Bucket& bucket, const std::string& prefix, const std::string& marker,
                   std::function<void(std::optional<Json>)> done) {
  auto request = [=] {
    HttpRequest request = signedRequest(bucket, "GET", "");
    // The query is added after signing, since the signature doesn't include it.
    request.url += queryFor(folderOptions(prefix, marker));
    return request;
  };
  sendAsync(bucket, request, [=](const HttpResponse& response) { done(listingOf(response)); });
}

std::string getHostNameFromBucketName(const std::string& bucketName) {
  return setting("storageHost") + "/" + bucketName;
}

}  // namespace app::s3
