#include "cloud/storage.h"

#include <openssl/crypto.h>

#include <algorithm>
#include <ctime>

#include "cloud/answers.h"
#include "cloud/rights.h"
#include "engine/data/cipher.h"
#include "engine/data/xml.h"

namespace cloud {

using namespace engine;

namespace {

const std::string xmlHead = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";
constexpr auto behindAll = "\xFF";  // no text in UTF-8 has this byte

// Of a key: "sch001.mia.zip".
const std::string lastPart = "substr(key, length(rtrim(key, replace(key, '/', ''))) + 1)";

// An error that is told in XML, with a word for programs.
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

bool isNow(const std::string& date) {
  std::tm utc{};
  return strptime(date.c_str(), "%a, %d %b %Y %H:%M:%S GMT", &utc) &&
         std::abs(timegm(&utc) - std::time(nullptr)) <= 15 * 60;
}

bool isReadable(const std::string& text) {  // in XML, too
  return isUtf8(text) && std::ranges::none_of(text, [](unsigned char c) { return c < ' '; });
}

// What a program expects that asks for more than is done here would not happen: a copy would leave an empty
// file behind.
void checkIsDone(const Request& request, bool isList) {
  for (auto& [name, value] : request.parameters) {
    const bool isKnown = name == "delimiter" || name == "prefix" || name == "max-keys" || name == "marker" ||
                         name == "encoding-type";
    if (!isList || !isKnown) throw StorageError{501, "NotImplemented"};
    if (!isReadable(value)) throw StorageError{400, "InvalidArgument"};
  }
  if (request.headers.contains("x-amz-copy-source")) throw StorageError{501, "NotImplemented"};
}

// Several people write one file in turn: each names the version that he has seen, so that nobody replaces
// what has come since.
bool isExpected(const Request& request, const std::string& etag) {
  const auto seen = request.header("If-Match");
  return (seen.empty() || seen == "\"" + etag + "\"") &&
         (request.header("If-None-Match") != "*" || etag.empty());
}

std::string element(const std::string& name, const std::string& text) {
  return "<" + name + ">" + escapeXml(text) + "</" + name + ">";
}

}  // namespace

Storage::Storage(Objects& objects, Accounts& accounts, Room& room, const Place& place)
    : objects_(objects),
      accounts_(accounts),
      room_(room),
      keyId_(place["storageKeyId"]),
      secretKey_(place["storageSecretKey"]) {
  objects_.rows(
      "CREATE TABLE IF NOT EXISTS files (bucket TEXT, key TEXT, file TEXT, size, etag, modified, "
      "PRIMARY KEY (bucket, key)) WITHOUT ROWID");
  if (objects_.rows("SELECT name FROM pragma_table_info('files') WHERE name = 'owner'").empty())
    objects_.rows("ALTER TABLE files ADD COLUMN owner");  // older services don't have it yet
  objects_.rows("CREATE INDEX IF NOT EXISTS filesByOwner ON files (owner, size)");
  objects_.rows("CREATE INDEX IF NOT EXISTS filesByName ON files (bucket, " + lastPart + ")");
  makeFolder(documents / "files");
}

void Storage::sweep() {
  if (!objects_.isWhole()) return;  // it may have lost the names of files that somebody needs
  std::vector<std::string> known;
  for (auto& row : objects_.rows("SELECT file FROM files ORDER BY file")) known.push_back(row["file"]);
  for (auto& name : listFolder(documents / "files"))
    if (!std::ranges::binary_search(known, name)) removeFile(documents / ("files/" + name));
}

void Storage::check(const Request& request) const {
  auto header = [&](const char* name) { return request.header(name); };
  std::string signedHeaders;
  for (auto& [name, value] : request.headers)
    if (name.starts_with("x-amz-")) signedHeaders += name + ":" + value + "\n";
  auto path = request.target.substr(0, request.target.find('?'));
  auto toSign = request.method + "\n" + header("Content-MD5") + "\n" + header("Content-Type") + "\n" +
                header("Date") + "\n" + signedHeaders + path;
  auto right = "AWS " + keyId_ + ":" + toBase64(hmacSha1(secretKey_, toSign));
  auto given = header("Authorization");
  if (given.size() != right.size() || CRYPTO_memcmp(given.data(), right.data(), right.size()) != 0)
    throw StorageError{403, "SignatureDoesNotMatch"};
  if (!isNow(header("Date"))) throw StorageError{403, "RequestTimeTooSkewed"};
}

Rows Storage::find(const std::string& bucket, const std::string& key) {
  return objects_.rows("SELECT * FROM files WHERE bucket = ? AND key = ?", {bucket, key});
}

// The old file goes last: until then a power cut may bring it back.
void Storage::replace(const std::string& bucket, const std::string& key,
                      const std::function<void()>& change) {
  const auto old = [&] {
    auto held = objects_.hold();
    auto old = find(bucket, key);
    change();
    return old;
  }();
  objects_.settle();
  if (!old.empty()) removeFile(documents / ("files/" + old[0]["file"]));
}

std::string Storage::keep(const std::string& bucket, const std::string& key, Incoming& file,
                          const std::string& owner, const MayReplace& mayReplace) {
  auto name = randomText(32), etag = hex(file.md5());
  const auto place = documents / ("files/" + name);
  if (!file.moveTo(place)) throw HttpError{500};
  bool isNoted = false;
  try {
    replace(bucket, key, [&] {
      const auto old = find(bucket, key);
      if (mayReplace && !mayReplace(old.empty() ? "" : old[0]["etag"]))
        throw StorageError{412, "PreconditionFailed"};
      objects_.rows(  // newer services may have added columns
          "INSERT OR REPLACE INTO files (bucket, key, file, size, etag, modified, owner) "
          "VALUES (?, ?, ?, ?, ?, ?, ?)",
          {bucket, key, name, (long long)(file.size()), etag, now(), owner});
      isNoted = true;
    });
  } catch (...) {
    if (!isNoted) removeFile(place);
    throw;
  }
  return etag;
}

// Takes out of the storage what lies below a class, and gives its files on the disk. What is to be printed
// stays for the desk.
static Rows takeFiles(Objects& objects, const std::string& cls, const Json& classroom, bool onlyWorks) {
  const auto code = textAt(classroom, "schoolname"), classcode = textAt(classroom, "classcode"),
             folder = code + "/" + classcode + "/", suffix = cls.substr(std::string("Classroom").size());
  // A teacher can write a record that looks like another school's, or like a part of a colleague's class.
  const auto school = objects.first("Schools", {{"schoolname", code}, {"suffix", suffix}});
  // Older services have let two classes have one code.
  const bool isShared = objects.first(cls, {{"schoolname", code}, {"classcode", classcode}}).has_value();
  if (!school || !isPathPart(classcode) || isShared) return {};
  return objects.rows(
      "DELETE FROM files WHERE bucket = ?1 AND key >= ?2 AND key < ?3 AND "
      "instr(substr(key, length(?2) + 1), '/hscopy/') = 0" +
          (onlyWorks ? " AND instr(substr(key, length(?2) + 1), '/')"s : "") + " RETURNING file",
      {textAt(*school, "folder"), folder, folder + behindAll});
}

void removeOldWorks(Objects& objects, const std::string& cls, const Json& classroom) {
  takeFiles(objects, cls, classroom, true);  // the next start sweeps the disk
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
      {folder, own, own + behindAll, username});
  const Caller pupil{.cls = "Students" + textAt(*school, "suffix"), .username = username};
  std::erase_if(works, [&](auto& row) { return !mayUse(objects, pupil, folder, row["key"], true); });
  return works;
}

bool removeWithFiles(Objects& objects, const std::string& cls, const Json& object) {
  bool isGone = false;
  Rows files;
  objects.together([&] {
    isGone = objects.remove(cls, textAt(object, "objectId"));
    if (isClassroom(cls)) files = takeFiles(objects, cls, object, false);
  });
  if (!files.empty()) objects.settle();  // else it can wait until the caller's turn is over
  for (auto& row : files) removeFile(documents / ("files/" + row["file"]));
  return isGone;
}

void Storage::give(const Request& request, Response& response, const std::string& bucket,
                   const std::string& key) {
  for (std::string gone;;) {
    const auto found = find(bucket, key);
    if (found.empty()) throw StorageError{404, "NoSuchKey"};
    response.headers["ETag"] = "\"" + found[0]["etag"] + "\"";
    response.headers["Last-Modified"] = httpDate(std::stoll(found[0]["modified"]));
    const std::string file = found[0]["file"];
    try {
      return sendFile(request, response, onDisk(documents / ("files/" + file)).value());
    } catch (const HttpError& error) {
      if (error.status != 404 || file == gone) throw;
      gone = file;  // a newer one has taken its place just now
    }
  }
}

// Keys come in byte order; what lies behind a delimiter is told once, as a common prefix.
std::string Storage::listing(const Request& request, const std::string& bucket) {
  auto prefix = request.parameter("prefix"), delimiter = request.parameter("delimiter"),
       marker = request.parameter("marker"), most = request.parameter("max-keys");
  int left = most.empty() ? 1000 : std::clamp(std::atoi(most.c_str()), 0, 1000);
  auto next = [&, end = prefix + behindAll](const std::string& after) {
    return objects_.rows(
        "SELECT * FROM files WHERE bucket = ? AND key > ? AND key >= ? AND key < ? ORDER BY key LIMIT 1",
        {bucket, after, prefix, end});
  };

  std::string contents, prefixes, last = marker, told;
  auto row = next(marker);
  for (; !row.empty() && left > 0; row = next(last)) {
    auto& key = row[0]["key"];
    auto cut = delimiter.empty() ? std::string::npos : key.find(delimiter, prefix.size());
    if (cut != std::string::npos) {
      auto common = key.substr(0, cut + delimiter.size());
      last = common + behindAll;
      if (marker.starts_with(common)) continue;
      told = common;
      prefixes += "<CommonPrefixes>" + element("Prefix", common) + "</CommonPrefixes>";
    } else {
      last = told = key;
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
         (row.empty() ? "" : element("NextMarker", told)) + contents + prefixes + "</ListBucketResult>";
}

void Storage::answer(const Request& request, Response& response, Body& body) try {
  response.type = "application/xml";
  check(request);
  auto slash = request.path.find('/', 1);
  auto bucket = request.path.substr(1, slash - 1),
       key = slash == std::string::npos ? "" : request.path.substr(slash + 1);
  if (!isPathPart(bucket) || key.size() > 1024 || !isReadable(key)) throw StorageError{400, "InvalidURI"};
  // Every tablet has the key pair, so a signature tells nothing of who it is.
  const auto whoIsIt = [&] {
    auto caller = accounts_.whoHas(request.header("x-amz-security-token"), request.from);
    if (!caller) throw StorageError{401, "InvalidToken"};
    caller.isThere = [&] { return body.isCallerThere(); };
    return caller;
  };
  auto caller = whoIsIt();
  const bool changes = request.method == "PUT" || request.method == "DELETE",
             reads = request.method == "GET" || request.method == "HEAD",
             isList = request.method == "GET" && key.empty();
  const auto checkAll = [&] {
    if (!mayUse(objects_, caller, bucket, key.empty() ? request.parameter("prefix") : key, changes))
      throw StorageError{403, "AccessDenied"};
    checkIsDone(request, isList);
  };
  if (isList) {  // of up to a thousand files, each looked up by itself
    const auto turn = turnOf(caller);
    const Objects::Beside beside(objects_);
    checkAll();
    response.body = listing(request, bucket);
    return;
  }
  checkAll();
  if (key.empty() || !(reads || changes)) throw StorageError{405, "MethodNotAllowed"};

  if (request.method == "PUT") {
    const auto room = room_.forFile(caller, double(body.announced()));
    Incoming file;
    body.read([&](std::string_view piece) { return file.take(piece); });
    auto digest = request.header("Content-MD5");
    if (!digest.empty() && fromBase64(digest) != file.md5()) throw StorageError{400, "BadDigest"};
    // That may have taken hours: the sender may be signed out or no teacher any more, and a class have
    // opened.
    caller = whoIsIt();
    auto mayReplace = [&](auto& old) {
      if (!mayUse(objects_, caller, bucket, key, changes)) throw StorageError{403, "AccessDenied"};
      return isExpected(request, old);
    };
    response.headers["ETag"] = "\"" + keep(bucket, key, file, caller.objectId, mayReplace) + "\"";
    *room = double(file.size());
  } else if (request.method == "DELETE") {
    replace(bucket, key, [&] {
      objects_.rows("DELETE FROM files WHERE bucket = ? AND key = ?", {bucket, key});
    });
    response.status = 204;
  } else {
    give(request, response, bucket, key);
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
