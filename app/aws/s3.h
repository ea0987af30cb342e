// The cloud storage service, by signed REST requests. The file operations send one request each and wait for
// its answer, and the app with them; a storage that is silent for some seconds has failed.
#pragma once

#include "app/fields.h"

namespace app::s3 {

struct Bucket {
  std::string bucketName, host;  // the host without "https://"
  std::string session{};         // of who asks: the service looks what he may do there
};

// Hears that the service no longer knows a bucket's session.
inline std::function<void(const std::string& session)> sessionRefused;

// A request for an object, or for the bucket itself when the key is "", ready for httpNow() or http().
// Headers of the service's own ("x-amz-...") are signed too, if they are written in small letters.
using Headers = std::vector<std::pair<std::string, std::string>>;
HttpRequest signedRequest(const Bucket& bucket, const std::string& method, const std::string& key,
                          Bytes body = "", const Headers& headers = {});

// The objects of a bucket, page by page: a page begins behind `marker`. What isn't given is left out.
struct Listing {
  std::string delimiter{}, prefix{}, marker{};
  int maxKeys = 0;
};
// {"Contents": [{"Key", "ETag", ...}], "CommonPrefixes": [...], ...}: either list is absent when there is
// nothing in it. Nothing when the bucket can't be listed.
std::optional<Json> list(const Bucket& bucket, const Listing& wanted);

std::string getHostNameFromBucketName(const std::string& bucketName);  // on the service's own host

// ---- File operations. The result begins with QZ_SuccessTag, or says what went wrong ----
inline const std::string QZ_SuccessTag = "QZ_S3_Status:Success;";
inline bool succeeded(std::string_view status) { return status.starts_with(QZ_SuccessTag); }
// Begins the result of an upload that the storage has no room for; then it says why, in a sentence for the
// user.
inline const std::string noRoomTag = "QuotaExceeded: ";
// The stored version's mark, which changes with its content; "noetagvalue" when the service gave none.
std::string getEtagFromStatus(std::string_view status);

std::string uploadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                       const Path& localFile);
std::string downloadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                         const Path& localFile);  // replaced only by a whole file
std::string getETagValue(const Bucket& bucket, const std::string& prefix, const std::string& name);
// The same, but the app goes on meanwhile and hears the result later.
void uploadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                const Path& localFile, std::function<void(std::string status)> done,
                const Headers& headers = {});
void downloadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                  const Path& localFile, std::function<void(std::string status)> done);
void getETagValue(const Bucket& bucket, const std::string& prefix, const std::string& name,
                  std::function<void(std::string status)> done);
std::string deleteFile(const Bucket& bucket, const std::string& key);

// Folders are only marks: their keys end in "/", and what lies "in" them stays when they go.
std::string createDirectory(const Bucket& bucket, const std::string& key);
std::string deleteDirectory(const Bucket& bucket, const std::string& key);

// Up to 100 objects right in this folder, in the form of `list`.
std::optional<Json> listDirectory(const Bucket& bucket, const std::string& prefix);
void listDirectory(const Bucket& bucket, const std::string& prefix, const std::string& marker,
                   std::function<void(std::optional<Json>)> done);

// Tells every request and answer in the log, without the keys that sign them.
inline bool isDebug = false;

}  // namespace app::s3
