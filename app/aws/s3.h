// A client for the cloud storage service, which takes signed REST requests. Functions without a callback
// block the app until the reply arrives, and fail if the storage doesn't reply for some seconds.
#pragma once

#include "app/globals.h"

namespace app::s3 {

struct Bucket {
  std::string bucketName, host;  // the host without "https://"
  std::string session{};         // session token of the user, which the service checks for permissions
};

// Called when the service no longer accepts the session of a bucket.
inline std::function<void(const std::string& session)> onSessionRefused;

// Returns a signed request for an object, or for the bucket itself if the key is "", to be sent with `http`
// or `httpBlocking`. The service's own headers ("x-amz-...") are signed too; their names must be lowercase.
using Headers = std::vector<std::pair<std::string, std::string>>;
HttpRequest signedRequest(const Bucket& bucket, const std::string& method, const std::string& key,
                          Bytes body = "", const Headers& headers = {});

// The parameters for one page of the list of a bucket's objects. The page starts after `marker`. Empty fields
// are left out.
struct ListOptions {
  std::string delimiter{}, prefix{}, marker{};
  int maxKeys = 0;
};
// Returns {"Contents": [{"Key", "ETag", ...}], "CommonPrefixes": [...], ...}, in which an empty list is
// absent, or nullopt if the bucket can't be listed.
std::optional<Json> list(const Bucket& bucket, const ListOptions& options);

std::string getHostNameFromBucketName(const std::string& bucketName);  // "<host>/<bucket>"

// ---- File operations ----
inline const std::string unknownEtag = "noetagvalue";
constexpr int missingStatus = 404, conflictStatus = 412;

struct Result {
  int status = 0;                  // the HTTP status; 0 for other errors
  std::string error{};             // "" on success, else the status or the reason as text
  std::string etag = unknownEtag;  // of the stored version
  std::string quotaMessage{};      // a sentence for the user if the storage quota is exceeded

  bool succeeded() const { return status != 0 && error.empty(); }
  bool isMissing() const { return status == missingStatus; }       // there is no such file
  bool isConflict() const { return status == conflictStatus; }     // the precondition of an upload failed
  bool isWriteFailure() const { return error == fileNotWritten; }  // a local file couldn't be written
};
inline Result failedWith(int status) { return {.status = status, .error = std::to_string(status)}; }

Result uploadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                  const Path& localFile);
Result downloadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                    const Path& localFile);  // replaces the file only when the download is complete
Result getETagValue(const Bucket& bucket, const std::string& prefix, const std::string& name);
// Asynchronous versions: `done` is called later with the result. This `downloadFile` deletes an existing
// local file at the start.
void uploadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                const Path& localFile, std::function<void(Result)> done, const Headers& headers = {});
void downloadFile(const Bucket& bucket, const std::string& prefix, const std::string& name,
                  const Path& localFile, std::function<void(Result)> done);
void getETagValue(const Bucket& bucket, const std::string& prefix, const std::string& name,
                  std::function<void(Result)> done);
Result deleteFile(const Bucket& bucket, const std::string& key);

// Folders are only markers: objects whose keys end in "/". Deleting one keeps the objects "in" it.
Result createDirectory(const Bucket& bucket, const std::string& key);
Result deleteDirectory(const Bucket& bucket, const std::string& key);

// Returns up to 100 objects and subfolders of this folder, in the format of `list`.
std::optional<Json> listDirectory(const Bucket& bucket, const std::string& prefix);
void listDirectory(const Bucket& bucket, const std::string& prefix, const std::string& marker,
                   std::function<void(std::optional<Json>)> done);

// Logs all requests and replies, without signatures and session tokens.
inline bool isDebug = false;

}  // namespace app::s3
