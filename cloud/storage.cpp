#include "cloud/storage.h"

#include <openssl/crypto.h>

#include <algorithm>
#include <ctime>

#include "cloud/errors.h"
#include "cloud/rights.h"
#include "engine/data/cipher.h"
#include "engine/data/xml.h"

namespace cloud {

using namespace engine;

namespace {

const std::string xmlHead = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";
constexpr auto lastSuffix = "\xFF";  // sorts after any text: UTF-8 never contains this byte

// An SQL expression for the last part of a key, such as "sch001.mia.zip".
const std::string lastPart = "substr(key, length(rtrim(key, replace(key, '/', ''))) + 1)";

// An error that is reported as XML, with a code for programs.
struct StorageError {
  int status;
  const char* code;
};

std::string isoTime(std::time_t time) {
  char text[64];
  std::tm utc;
  std::strftime(text, sizeof text, "%Y-%m-%dT%H:%M:%S.000Z", gmtime_r(&time, &utc));
  return text;
}

bool isCurrent(const std::string& date) {
  std::tm utc{};
  return strptime(date.c_str(), "%a, %d %b %Y %H:%M:%S GMT", &utc) &&
         std::abs(timegm(&utc) - std::time(nullptr)) <= 15 * 60;
}

bool isValidInXml(const std::string& text) {
  return isUtf8(text) && std::ranges::none_of(text, [](unsigned char c) { return c < ' '; });
}

// Refuses parameters and headers of features that don't exist here. To ignore them would do harm: a request
// for a copy would create an empty file.
void checkIsSupported(const Request& request, bool isList) {
  for (auto& [name, value] : request.parameters) {
    const bool isKnown = name == "delimiter" || name == "prefix" || name == "max-keys" || name == "marker" ||
                         name == "encoding-type";
    if (!isList || !isKnown) throw StorageError{501, "NotImplemented"};
    if (!isValidInXml(value)) throw StorageError{400, "InvalidArgument"};
  }
  if (request.headers.contains("x-amz-copy-source")) throw StorageError{501, "NotImplemented"};
}

// Checks If-Match and If-None-Match. Several people may write the same file: with these headers a request
// names the version that its sender has read, and doesn't replace a newer one.
bool meetsPreconditions(const Request& request, const std::string& etag) {
  const auto expected = request.header("If-Match");
  return (expected.empty() || expected == "\"" + etag + "\"") &&
         (request.header("If-None-Match") != "*" || etag.empty());
}

std::string element(const std::string& name, const std::string& text) {
  return "<" + name + ">" + escapeXml(text) + "</" + name + ">";
}

}  // namespace

Storage::Storage(Objects& objects, Accounts& accounts, Quotas& quotas, const Config& config)
    : objects_(objects),
      accounts_(accounts),
      quotas_(quotas),
      keyId_(config["storageKeyId"]),
      secretKey_(config["storageSecretKey"]) {
  objects_.rows(
      "CREATE TABLE IF NOT EXISTS files (bucket TEXT, key TEXT, file TEXT, size, etag, modified, "
      "PRIMARY KEY (bucket, key)) WITHOUT ROWID");
  if (objects_.rows("SELECT name FROM pragma_table_info('files') WHERE name = 'owner'").empty())
    objects_.rows("ALTER TABLE files ADD COLUMN owner");  // older versions didn't have it
  objects_.rows("CREATE INDEX IF NOT EXISTS filesByOwner ON files (owner, size)");
  objects_.rows("CREATE INDEX IF NOT EXISTS filesByName ON files (bucket, " + lastPart + ")");
  makeFolder(documents / "files");
}

void Storage::deleteOrphans() {
  // A damaged database may have lost the rows of files that are still needed.
  if (!objects_.isIntact()) return;
  std::vector<std::string> known;
  for (auto& row : objects_.rows("SELECT file FROM files ORDER BY file")) known.push_back(row["file"]);
  for (auto& name : listFolder(documents / "files"))
    if (!std::ranges::binary_search(known, name)) removeFile(documents / ("files/" + name));
}

void Storage::checkSignature(const Request& request) const {
  auto header = [&](const char* name) { return request.header(name); };
  std::string signedHeaders;
  for (auto& [name, value] : request.headers) {
    // Some proxies capitalize the names of headers. The app has signed the name in lower case.
    const std::string sent = name == "X-Amz-Security-Token" ? "x-amz-security-token" : name;
    if (sent.starts_with("x-amz-")) signedHeaders += sent + ":" + value + "\n";
  }
  auto path = request.target.substr(0, request.target.find('?'));
  auto toSign = request.method + "\n" + header("Content-MD5") + "\n" + header("Content-Type") + "\n" +
                header("Date") + "\n" + signedHeaders + path;
  auto expected = "AWS " + keyId_ + ":" + toBase64(hmacSha1(secretKey_, toSign));
  auto given = header("Authorization");
  if (given.size() != expected.size() || CRYPTO_memcmp(given.data(), expected.data(), expected.size()) != 0)
    throw StorageError{403, "SignatureDoesNotMatch"};
  if (!isCurrent(header("Date"))) throw StorageError{403, "RequestTimeTooSkewed"};
}

Rows Storage::find(const std::string& bucket, const std::string& key) {
  return objects_.rows("SELECT * FROM files WHERE bucket = ? AND key = ?", {bucket, key});
}

// Runs `change`, which replaces or deletes the row of a file. The old file is deleted only after this change
// has been synced to disk. Otherwise a power failure could bring back the old row, but not its file.
void Storage::replace(const std::string& bucket, const std::string& key,
                      const std::function<void()>& change) {
  const auto old = [&] {
    auto lock = objects_.lock();
    auto old = find(bucket, key);
    change();
    return old;
  }();
  objects_.syncToDisk();
  if (!old.empty()) removeFile(documents / ("files/" + old[0]["file"]));
}

std::string Storage::storeFile(const std::string& bucket, const std::string& key, IncomingFile& file,
                               const std::string& owner, const MayReplace& mayReplace) {
  auto name = randomText(32), etag = hex(file.md5());
  const auto path = documents / ("files/" + name);
  if (!file.moveTo(path)) throw HttpError{500};
  bool isRegistered = false;
  try {
    replace(bucket, key, [&] {
      const auto old = find(bucket, key);
      // If the disk has lost the old file, it counts as missing, so that its sender can send it again.
      const bool exists = !old.empty() && fileExists(documents / ("files/" + old[0]["file"]));
      if (mayReplace && !mayReplace(exists ? old[0]["etag"] : ""))
        throw StorageError{412, "PreconditionFailed"};
      // The column names are needed: if a newer version of the services has used this database before, the
      // table may have more columns.
      objects_.rows(
          "INSERT OR REPLACE INTO files (bucket, key, file, size, etag, modified, owner) "
          "VALUES (?, ?, ?, ?, ?, ?, ?)",
          {bucket, key, name, (long long)(file.size()), etag, now(), owner});
      isRegistered = true;
    });
  } catch (...) {
    if (!isRegistered) removeFile(path);
    throw;
  }
  return etag;
}

void checkClassCode(const std::string& cls, const Json& changes, const Json& before) {
  if (!isClassroom(cls) || cls == "Classroom0") return;
  for (auto name : {"schoolname", "classcode"})
    if (changes.contains(name) && changes[name] != valueAt(before, name))
      throw Refused{"The code of a class can't be changed."};
}

// Removes the rows of a classroom's files from the database, and returns them, so that the caller can delete
// the files on disk. Files that are to be printed remain for the admin command "order". With `onlyWorks`, the
// course pack remains, too.
static Rows removeClassFiles(Objects& objects, const std::string& cls, const Json& classroom,
                             bool onlyWorks) {
  const auto code = textAt(classroom, "schoolname"), classcode = textAt(classroom, "classcode"),
             folder = code + "/" + classcode + "/", suffix = cls.substr(std::string("Classroom").size());
  // A teacher could create a classroom with another school's code, or with a class code that is a path into a
  // colleague's class. Then the files belong to others, and must stay.
  const auto school = objects.first("Schools", {{"schoolname", code}, {"suffix", suffix}});
  // Older versions allowed two classes with the same code. Then the other class still needs the files.
  const bool isShared = objects.first(cls, {{"schoolname", code}, {"classcode", classcode}}).has_value();
  if (!school || !isPathPart(classcode) || isShared) return {};
  return objects.rows(
      "DELETE FROM files WHERE bucket = ?1 AND key >= ?2 AND key < ?3 AND "
      "instr(substr(key, length(?2) + 1), '/hscopy/') = 0" +
          (onlyWorks ? " AND instr(substr(key, length(?2) + 1), '/')"s : "") + " RETURNING file",
      {textAt(*school, "folder"), folder, folder + lastSuffix});
}

void removeOldWorks(Objects& objects, const std::string& cls, const Json& classroom) {
  // This removes the works only from the database. The next start of the services deletes them on disk.
  removeClassFiles(objects, cls, classroom, true);
}

Rows worksOf(Objects& objects, const std::string& username) {
  const auto code = username.substr(0, username.find('.'));
  const auto school = code == username ? std::nullopt : objects.first("Schools", {{"schoolname", code}});
  if (!school) return {};
  const std::string folder = textAt(*school, "folder"), own = code + "/hscopy/" + username + "/";
  auto works = objects.rows(
      "SELECT bucket, key FROM files WHERE bucket = ?1 AND key >= ?2 AND key < ?3 UNION "
      "SELECT bucket, key FROM files WHERE bucket = ?1 AND " +
          lastPart + " IN (?4 || '.zip', ?4 || '_print.zip', ?4 || '_ebook.zip')",
      {folder, own, own + lastSuffix, username});
  const Caller pupil{.cls = "Students" + textAt(*school, "suffix"), .username = username};
  std::erase_if(works, [&](auto& row) { return !mayUse(objects, pupil, folder, row["key"], true); });
  return works;
}

bool removeWithFiles(Objects& objects, const std::string& cls, const Json& object) {
  bool isGone = false;
  Rows files;
  objects.transaction([&] {
    isGone = objects.remove(cls, textAt(object, "objectId"));
    if (isClassroom(cls)) files = removeClassFiles(objects, cls, object, false);
  });
  // The files are deleted only after the sync. Otherwise a power failure could bring back their rows, but not
  // the files.
  if (!files.empty()) objects.syncToDisk();
  for (auto& row : files) removeFile(documents / ("files/" + row["file"]));
  return isGone;
}

void Storage::sendObject(const Request& request, Response& response, const std::string& bucket,
                         const std::string& key) {
  for (std::string missing;;) {
    const auto found = find(bucket, key);
    if (found.empty()) throw StorageError{404, "NoSuchKey"};
    response.headers["ETag"] = "\"" + found[0]["etag"] + "\"";
    response.headers["Last-Modified"] = httpDate(std::stoll(found[0]["modified"]));
    const std::string file = found[0]["file"];
    try {
      return sendFile(request, response, fullPath(documents / ("files/" + file)).value());
    } catch (const HttpError& error) {
      if (error.status != 404 || file == missing) throw;
      missing = file;  // the object has just been replaced: tries again with its new file
    }
  }
}

// Lists keys in byte order. Those with the same text up to a delimiter are listed once, as a common prefix.
static std::string listing(ObjectReader& objects, const Request& request, const std::string& bucket) {
  auto prefix = request.parameter("prefix"), delimiter = request.parameter("delimiter"),
       marker = request.parameter("marker"), most = request.parameter("max-keys");
  int left = most.empty() ? 1000 : std::clamp(std::atoi(most.c_str()), 0, 1000);
  auto next = [&, end = prefix + lastSuffix](const std::string& after) {
    return objects.rows(
        "SELECT * FROM files WHERE bucket = ? AND key > ? AND key >= ? AND key < ? ORDER BY key LIMIT 1",
        {bucket, after, prefix, end});
  };

  std::string contents, prefixes, last = marker, lastListed;
  auto row = next(marker);
  for (; !row.empty() && left > 0; row = next(last)) {
    auto& key = row[0]["key"];
    auto cut = delimiter.empty() ? std::string::npos : key.find(delimiter, prefix.size());
    if (cut != std::string::npos) {
      auto common = key.substr(0, cut + delimiter.size());
      last = common + lastSuffix;
      if (marker.starts_with(common)) continue;
      lastListed = common;
      prefixes += "<CommonPrefixes>" + element("Prefix", common) + "</CommonPrefixes>";
    } else {
      last = lastListed = key;
      contents += "<Contents>" + element("Key", key) +
                  element("LastModified", isoTime(std::stoll(row[0]["modified"]))) +
                  element("ETag", "\"" + row[0]["etag"] + "\"") + element("Size", row[0]["size"]) +
                  "</Contents>";
    }
    --left;
  }
  return xmlHead + "<ListBucketResult>" + element("Name", bucket) + element("Prefix", prefix) +
         element("Marker", marker) + element("Delimiter", delimiter) +
         element("MaxKeys", most.empty() ? "1000" : most) +
         element("IsTruncated", row.empty() ? "false" : "true") +
         (row.empty() ? "" : element("NextMarker", lastListed)) + contents + prefixes + "</ListBucketResult>";
}

void Storage::answer(const Request& request, Response& response, Body& body) try {
  response.type = "application/xml";
  checkSignature(request);
  auto slash = request.path.find('/', 1);
  auto bucket = request.path.substr(1, slash - 1),
       key = slash == std::string::npos ? "" : request.path.substr(slash + 1);
  if (!isPathPart(bucket) || key.size() > 1024 || !isValidInXml(key)) throw StorageError{400, "InvalidURI"};
  // All tablets sign their requests with the same key, so the signature doesn't tell who the user is. The
  // session token does.
  const auto findCaller = [&] {
    auto caller = accounts_.authenticate(request.header("x-amz-security-token"), request.from);
    if (!caller) throw StorageError{401, "InvalidToken"};
    caller.isConnected = [&] { return body.isClientConnected(); };
    return caller;
  };
  auto caller = findCaller();
  const bool changes = request.method == "PUT" || request.method == "DELETE",
             reads = request.method == "GET" || request.method == "HEAD",
             isList = request.method == "GET" && key.empty();
  const auto checkAll = [&](ObjectReader& objects) {
    if (!mayUse(objects, caller, bucket, key.empty() ? request.parameter("prefix") : key, changes))
      throw StorageError{403, "AccessDenied"};
    checkIsSupported(request, isList);
  };
  // A list may need a thousand queries. So it waits for a slot in the fair queue (accounts.h), and reads
  // without blocking other requests.
  if (isList) {
    const auto slot = waitForSlot(caller);
    Objects::ReadConnection reader(objects_);
    checkAll(reader);
    response.body = listing(reader, request, bucket);
    return;
  }
  checkAll(objects_);
  if (key.empty() || !(reads || changes)) throw StorageError{405, "MethodNotAllowed"};

  if (request.method == "PUT") {
    auto reservation = quotas_.reserveForFile(caller, double(body.declaredSize()));
    IncomingFile file;
    body.read([&](std::string_view piece) { return file.writeUpload(piece); });
    auto digest = request.header("Content-MD5");
    if (!digest.empty() && fromBase64(digest) != file.md5()) throw StorageError{400, "BadDigest"};
    // The upload may have taken hours, so the sender's rights are checked again. By now the sender may be
    // signed out, or the class may belong to another teacher.
    caller = findCaller();
    auto mayReplace = [&](auto& old) {
      if (!mayUse(objects_, caller, bucket, key, changes)) throw StorageError{403, "AccessDenied"};
      return meetsPreconditions(request, old);
    };
    response.headers["ETag"] = "\"" + storeFile(bucket, key, file, caller.objectId, mayReplace) + "\"";
    reservation.commit(double(file.size()));
  } else if (request.method == "DELETE") {
    replace(bucket, key, [&] {
      objects_.rows("DELETE FROM files WHERE bucket = ? AND key = ?", {bucket, key});
    });
    response.status = 204;
  } else {
    sendObject(request, response, bucket, key);
  }
} catch (const StorageError& error) {
  response.status = error.status;
  response.body = xmlHead + "<Error>" + element("Code", error.code) + "</Error>";
} catch (const Refused& refused) {
  response.status = 403;
  response.body =
      xmlHead + "<Error>" + element("Code", "QuotaExceeded") + element("Message", refused.text) + "</Error>";
}

}  // namespace cloud
