#include "app/aws/s3.h"

#include <algorithm>
#include <ctime>
#include <iomanip>
#include <map>
#include <sstream>

namespace app::s3 {
namespace {

// In English whatever the system's language, and by the real clock, which the service compares with its own.
std::string date() {
  std::time_t now = std::time(nullptr);
  std::tm utc;
  gmtime_r(&now, &utc);
  std::ostringstream text;
  text.imbue(std::locale::classic());
  text << std::put_time(&utc, "%a, %d %b %Y %H:%M:%S GMT");
  return text.str();
}

void trace(const std::string& line) {
  if (isDebug) print(line);
}

void traceRequest(const HttpRequest& request) {
  trace("HTTP request: " + request.method + " " + request.url);
  for (auto& [name, value] : request.headers)
    if (name != "Authorization") trace("HTTP request header - " + name + ": " + value);
}

void traceAnswer(const HttpAnswer& answer) {
  if (!answer.error.empty()) return trace("FAIL - bucket request failed, reason: " + answer.error);
  trace("HTTP response: " + std::to_string(answer.status));
  for (auto& [name, value] : answer.headers) trace("HTTP response header - " + name + ": " + value);
  auto type = answer.headers.find("content-type");
  if (type != answer.headers.end() && (type->second == "application/xml" || type->second == "text/plain"))
    trace("HTTP response body:" + answer.body);
}

HttpAnswer send(const HttpRequest& request) {
  traceRequest(request);
  HttpAnswer answer = httpNow(request);
  traceAnswer(answer);
  return answer;
}

std::string statusOf(const std::string& operation, const HttpAnswer& answer, int done = 200) {
  std::string status = QZ_SuccessTag;
  auto etag = answer.headers.find("etag");
  if (!answer.error.empty())
    status = answer.error;
  else if (answer.status != done)
    status = std::to_string(answer.status);
  else if (done == 200 && etag != answer.headers.end() && etag->second.size() > 2)
    status += "etag:" + etag->second.substr(1, etag->second.size() - 2) + ";";
  trace(operation + ": " + status);
  return status;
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
          .body = std::move(body),
          .timeout = 8s};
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
  auto bytes = fileExists(localFile) ? readFile(localFile) : std::nullopt;
  if (!bytes) {
    trace("uploadFile: ERROR - File is not present. Skipping the upload operation");
    return "ERROR - File is not present";
  }
  return statusOf("uploadFile", send(signedRequest(bucket, "PUT", prefix + name, std::move(*bytes))));
}

std::string downloadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                         const Path& localFile) {
  HttpAnswer answer = send(signedRequest(bucket, "GET", prefix + name));
  std::string status = statusOf("downloadFile", answer);
  if (succeeded(status) && !writeFile(localFile, answer.body)) return "ERROR - The file can't be written";
  return status;
}

void downloadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                  const Path& localFile, std::function<void(std::string)> done) {
  HttpRequest request = signedRequest(bucket, "GET", prefix + name);
  request.into = localFile;
  traceRequest(request);
  http(request, [done = std::move(done)](const HttpAnswer& answer) {
    traceAnswer(answer);
    done(statusOf("downloadFile", answer));
  });
}

std::string getETagValue(const Bucket& bucket, const std::string& prefix, const std::string& name) {
  return statusOf("getETagValue", send(signedRequest(bucket, "HEAD", prefix + name)));
}

std::string deleteFile(const Bucket& bucket, const std::string& key) {
  return statusOf("deleteFile", send(signedRequest(bucket, "DELETE", key)), 204);
}

std::string createDirectory(const Bucket& bucket, const std::string& key) {
  return statusOf("createDirectory", send(signedRequest(bucket, "PUT", key)));
}

std::string deleteDirectory(const Bucket& bucket, const std::string& key) { return deleteFile(bucket, key); }

std::optional<Json> listDirectory(const Bucket& bucket, const std::string& prefix) {
  return list(bucket, {.delimiter = "/", .prefix = prefix, .maxKeys = 100});
}

std::optional<Json> list(const Bucket& bucket, const Listing& wanted) {
  HttpRequest request = signedRequest(bucket, "GET", "");  // the query is not signed
  const std::pair<const char*, std::string> parameters[]{
      {"delimiter", wanted.delimiter},
      {"prefix", wanted.prefix},
      {"max-keys", wanted.maxKeys ? std::to_string(wanted.maxKeys) : ""},
      {"marker", wanted.marker}};
  char joint = '?';
  for (auto& [name, value] : parameters)
    if (!value.empty()) request.url += std::exchange(joint, '&') + (name + ("=" + percentEncoded(value)));

  HttpAnswer answer = send(request);
  if (!succeeded(statusOf("list", answer))) return std::nullopt;
  auto listing = parseXml(answer.body);
  if (!listing) return std::nullopt;
  Json record = recordOf(*listing);
  if (!record.is_object()) return std::nullopt;
  for (auto name : {"Contents", "CommonPrefixes"})
    if (record.contains(name) && !record[name].is_array()) record[name] = Json::array({record[name]});
  return record;
}

std::string getHostNameFromBucketName(const std::string& bucketName) {
  return setting("storageHost") + "/" + bucketName;
}

}  // namespace app::s3
