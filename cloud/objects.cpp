#include "cloud/objects.h"

#include <algorithm>
#include <chrono>
#include <ctime>

#include "cloud/errors.h"
#include "engine/data/limit.h"
#include "engine/files/disk.h"

namespace cloud {

using namespace engine;

namespace {

// Fields that are also columns of the table. All others are read from the record's JSON text.
constexpr std::string_view columns[] = {"objectId", "username",   "email",        "status",
                                        "language", "category",   "index",        "createdAt",
                                        "isFree",   "isFeatured", "downloadCount"};

struct Index {
  const char* name;
  std::string columns;
};
const std::vector<Index>& indexes() {
  static const std::vector<Index> indexes = {
      {"byAge", "(class)"},
      {"byPupil", "(class, fields ->> '$.studentptr')"},
      {"byClassroom", "(class, fields ->> '$.classroomptr')"},
      {"byName", "(class, username)"},
      {"byOwner", "(owner)"},
      {"byRole", "(class, fields ->> '$.reviewrole')"},
      {"byBook", "(class, fields ->> '$.bookUrl')"},
      // For an editor's list of new books. The app reads it in several requests. Each of them asks for the
      // books after the last `objectId` of the previous reply, so the index contains `objectId`.
      {"byState", "(class, status, objectId)"},
      {"byEditor", "(class, fields ->> '$.editor')"},
      {"byReviewer", "(class, fields ->> '$.reviewer')"},
      // To find an author's book quickly by its title, or by its uploaded archive (`uploadId`).
      {"byAuthorsTitle", "(class, username, fields ->> '$.title') WHERE fields ->> '$.title' IS NOT NULL"},
      {"byAuthorsUpload", "(class, username, " + uploadId + ") WHERE " + uploadId + " IS NOT NULL"},
      // Four covering indexes, to find and filter the store's books without reading their records.
      {"byDownloads",
       "(class, downloadCount, id, author, words, status, category, language, isFeatured, isFree)"},
      {"byBirth", "(class, createdAt, id, author, words, status, category, language, isFeatured, isFree)"},
      {"byLanguage",
       "(class, language, downloadCount, id, author, words, status, category, isFeatured, isFree)"},
      {"byShelf", "(class, status, language, category, isFree, words)"},
      {"byIndex", "(class, \"index\") WHERE \"index\" IS NOT NULL"},
  };
  return indexes;
}

constexpr auto largeCache = "PRAGMA cache_size = -65536";  // 64 MB: a store's indexes stay in memory

std::string schema() {
  std::string table =
      "CREATE TABLE IF NOT EXISTS objects (id INTEGER PRIMARY KEY AUTOINCREMENT, class, owner, fields";
  for (auto column : columns)
    table.append(", \"").append(column).append("\" AS (fields ->> '$.").append(column).append("') STORED");
  // The title and the author's name in lower case, for searches in the store.
  table +=
      ", words AS (lower(fields ->> '$.title')) STORED, author AS (lower(fields ->> '$.fullname')) STORED";
  return table + ")";
}

std::string expression(const std::string& field) {
  if (!isPlainName(field)) throw HttpError{400};
  if (std::ranges::find(columns, field) != std::end(columns)) return "\"" + field + "\"";
  return "(fields ->> '$." + field + "')";
}

// Builds a statement: its text, and the values for its question marks.
struct Statement {
  std::string text;
  std::vector<Value> values;
  int conditions = 0;

  Statement& operator+=(std::string_view more) {
    text += more;
    return *this;
  }

  void value(const Json& value) {
    if (value.is_string()) {
      text += "?";
      values.push_back(value.get<std::string>());
    } else if (value.is_number()) {
      // Numbers are written into the statement. Values for question marks are sent as texts, and in SQLite a
      // text never equals a number.
      text += value.dump();
    } else if (value.is_boolean()) {
      text += value.get<bool>() ? "1" : "0";
    } else {
      throw HttpError{400};
    }
  }

  void list(const Json& list) {
    if (!list.is_array() || list.size() > 1000) throw HttpError{400};
    text += "(";
    for (std::size_t i = 0; i < list.size(); ++i) {
      if (i) text += ", ";
      value(list[i]);
    }
    text += ")";
  }

  void condition(const std::string& field, const std::string& comparison, const Json& with) {
    auto at = expression(field);
    checkConditionCount();
    static const std::map<std::string_view, const char*> order = {
        {"$gte", " >= "}, {"$gt", " > "}, {"$lte", " <= "}, {"$lt", " < "}};
    if (auto found = order.find(comparison); found != order.end()) {
      text += at + found->second;
      value(with);
    } else if (comparison == "$ne") {
      text += at + " IS NOT ";
      value(with);
    } else if (comparison == "$nin") {
      text += "(" + at + " IS NULL OR " + at + " NOT IN ";
      list(with);
      text += ")";
    } else if (comparison == "$regex" && with.is_string() && with.get<std::string>().starts_with("^")) {
      auto prefix = with.get<std::string>().substr(1);
      text += at + " >= ? AND " + at + " < ? || char(1114111)";
      values.insert(values.end(), {prefix, prefix});
    } else {
      throw HttpError{400};
    }
  }

  // Limits the number of conditions in a query. The apps use far fewer.
  void checkConditionCount() {
    if (++conditions > 50) throw HttpError{400};
  }

  void where(const Json& where) {
    if (!where.is_object()) throw HttpError{400};
    for (auto& [field, wanted] : where.items()) {
      text += " AND ";
      checkConditionCount();
      if (wanted.is_array()) {
        text += expression(field) + " IN ";
        list(wanted);
      } else if (wanted.is_object()) {
        text += "1";
        for (auto& [comparison, with] : wanted.items()) {
          text += " AND ";
          condition(field, comparison, with);
        }
      } else if (wanted.is_null()) {
        text += expression(field) + " IS NULL";
      } else {
        text += expression(field) + " = ";
        value(wanted);
      }
    }
  }
};

Json record(const Row& row) { return Json::parse(row["fields"]); }

// These limits keep a list of records from filling the memory.
constexpr std::size_t maxRecordSize = 64'000;
constexpr int maxListSize = 2'000'000;

constexpr Ms statementTimeout = 1s;  // the CPU time that an SQL statement may take

thread_local std::uint64_t ownChange = 0;  // the number of this thread's last change
thread_local bool hasReadConnection = false;

void checkSize(const std::string& record) {
  if (record.size() > maxRecordSize) throw HttpError{413};
}

// Limits the number of fields in a change. For each of them the database goes through the whole record, and
// meanwhile nobody else can write. The apps' own records have fewer than 50 fields.
void checkFields(const Json& changes) {
  constexpr int maxFields = 100;
  if (changes.flatten().size() > maxFields) throw HttpError{413};
}

}  // namespace

const std::string uploadId =
    "substr(fields ->> '$.bookXml', 9 + instr(substr(fields ->> '$.bookXml', 9), '/'), 20)";

bool isPlainName(std::string_view name) {
  return !name.empty() && name.size() <= 64 &&
         std::ranges::all_of(name, [](unsigned char c) { return (c < 128 && std::isalnum(c)) || c == '_'; });
}

bool isUtf8(const std::string& text) {
  try {
    return !Json(text).dump().empty();
  } catch (const Json::exception&) {
    return false;
  }
}

long long now() { return std::time(nullptr); }

Objects::Objects(Database database) : database_(std::move(database)) {
  const auto found = database_.rows("PRAGMA quick_check(1)");
  isIntact_ = !found.empty() && found[0]["quick_check"] == "ok";
  if (database_ && !isIntact_)
    print(
        "Parts of the database are damaged. Stop the services soon, and replace their data folder with a "
        "backup");
  rows("PRAGMA busy_timeout = 10000");  // waits up to 10 s while an admin command writes
  rows("PRAGMA journal_mode = WAL");
  rows(largeCache);
  rows(schema());
  if (rows("SELECT name FROM sqlite_schema WHERE name = 'written'").empty()) createWrittenTable();
  rows("CREATE UNIQUE INDEX IF NOT EXISTS byId ON objects (class, objectId)");
  rows("CREATE UNIQUE INDEX IF NOT EXISTS byMail ON objects (email COLLATE NOCASE) WHERE class = '_User'");
  for (auto& index : indexes())
    rows("CREATE INDEX IF NOT EXISTS "s + index.name + " ON objects " + index.columns);
  // Indexes of older versions, which would slow down every change.
  for (auto old : {"byOwnersSize", "byTitle", "byUpload"}) rows("DROP INDEX IF EXISTS "s + old);
}

// Creates a table with the total size of each account's records. Triggers keep it up to date, because adding
// up the sizes of all records whenever the total is needed could take long.
void Objects::createWrittenTable() {
  const auto size = [](const std::string& row) { return "length(CAST(" + row + ".fields AS BLOB))"; };
  transaction([&] {
    rows("CREATE TABLE written (owner PRIMARY KEY, size INTEGER)");
    rows("INSERT INTO written (owner, size) SELECT owner, sum(" + size("objects") +
         ") FROM objects WHERE owner <> '' GROUP BY owner");
    rows(
        "CREATE TRIGGER isMade AFTER INSERT ON objects WHEN new.owner <> '' BEGIN INSERT INTO written "
        "(owner, size) VALUES (new.owner, " +
        size("new") + ") ON CONFLICT DO UPDATE SET size = size + excluded.size; END");
    rows(
        "CREATE TRIGGER isChanged AFTER UPDATE OF fields ON objects WHEN new.owner <> '' BEGIN UPDATE "
        "written SET size = size + " +
        size("new") + " - " + size("old") + " WHERE owner = new.owner; END");
    rows(
        "CREATE TRIGGER isGone AFTER DELETE ON objects WHEN old.owner <> '' BEGIN UPDATE written SET size = "
        "size - " +
        size("old") + " WHERE owner = old.owner; END");
  });
}

// The maximum number of connections for reading. Every request with a session token needs one for a moment,
// to check the token. At most ten requests with long queries run at once (`waitForSlot`), so enough
// connections stay free.
constexpr int maxReaders = 32;

Objects::ReadConnection::ReadConnection(Objects& objects) : objects_(objects) {
  // Before `allowConcurrentUse` there are no simultaneous requests, so the main connection is enough.
  if (objects.file_.empty()) return;
  // Two read connections in one thread could cause a deadlock when no connection is free. Tests would rarely
  // notice this, so the second one always throws.
  if (std::exchange(hasReadConnection, true)) throw std::logic_error("two read connections in one thread");
  std::unique_lock lock(objects.readersMutex_);
  objects.readerReturned_.wait(
      lock, [&] { return !objects.idleReaders_.empty() || objects.readerCount_ < maxReaders; });
  if (!objects.idleReaders_.empty()) {
    connection_ = std::move(objects.idleReaders_.back());
    objects.idleReaders_.pop_back();
    return;
  }
  connection_ = openDatabase(objects.file_);
  if (connection_.run("PRAGMA query_only = ON"))
    ++objects.readerCount_;
  else
    connection_ = {};  // too many files are open, so `rows` uses the main connection
}

Objects::ReadConnection::~ReadConnection() {
  hasReadConnection = false;
  if (!connection_) return;
  std::lock_guard lock(objects_.readersMutex_);
  objects_.idleReaders_.push_back(std::move(connection_));
  objects_.readerReturned_.notify_one();
}

Rows Objects::ReadConnection::rows(const std::string& statement, const std::vector<Value>& values) {
  if (!connection_) return objects_.rows(statement, values);
  auto found = connection_.rows(statement, values);
  if (found.failed) throw HttpError{500};
  return found;
}

Rows Objects::rows(const std::string& statement, const std::vector<Value>& values) {
  const std::lock_guard lock(mutex_);
  auto found = database_.rows(statement, values);
  if (found.failed) throw HttpError{500};
  if (!statement.starts_with("SELECT")) ownChange = ++changeCount_;
  return found;
}

void Objects::allowConcurrentUse(const Path& file) {
  // Computes the columns `words` and `author` again, which are in lower case: older versions converted only
  // the letters A to Z. If this fails, for example on a full disk, the next start tries again.
  database_.run(
      "UPDATE objects SET fields = fields WHERE class = 'BooksPublished' AND (words <> lower(words) OR "
      "author <> lower(author))");
  limitStatements(statementTimeout);
  file_ = file;
  rows("PRAGMA wal_autocheckpoint = 0");  // otherwise some changes would have to wait for a checkpoint
  rows("PRAGMA synchronous = NORMAL");
  walFile_ = rows("PRAGMA database_list")[0]["file"] + "-wal";
  checkpointer_ = openDatabase(file);
  // SQLite must not wait for other connections here: `checkpointLog` itself waits for them, and interrupts
  // long queries.
  if (!checkpointer_.run("PRAGMA busy_timeout = 0")) throw HttpError{500};
  checkpointing_ = std::jthread([this](const std::stop_token& end) { checkpointLog(end); });
}

void Objects::syncToDisk() {
  if (walFile_.empty() || syncedCount_ >= ownChange) return;
  std::lock_guard lock(syncMutex_);
  if (syncedCount_ >= ownChange) return;  // another thread has synced it in the meantime
  const auto changes = [&] {
    const std::lock_guard lock(mutex_);  // waits for the end of a transaction
    return changeCount_;
  }();
  if (!disk::sync(walFile_)) throw HttpError{500};
  syncedCount_ = changes;
}

// Runs checkpoints of the write-ahead log in the background. While others keep reading and writing, a
// checkpoint may never get to the end of the log, which would then grow until the disk is full. So nobody
// else can start to read or write while a large log is emptied.
void Objects::checkpointLog(const std::stop_token& end) {
  constexpr std::uint64_t usual = 4'000'000, large = 50'000'000;
  const Path log = file_.base / (file_.name + "-wal");
  const auto sizeNow = [&] { return fileInfo(log).value_or(FileInfo{}).size; };
  const auto isBusy = [&] {
    const auto found = checkpointer_.rows("PRAGMA wal_checkpoint(TRUNCATE)");
    return !found.failed && found[0]["busy"] != "0";
  };
  using Clock = std::chrono::steady_clock;
  std::uint64_t failedAt = 0;
  for (auto restsUntil = Clock::now(); !end.stop_requested(); std::this_thread::sleep_for(1s)) {
    // After a failure, for example on a full disk, waits until the size of the log has changed.
    const auto size = sizeNow();
    if (size < usual || size == failedAt) continue;
    failedAt = checkpointer_.run("PRAGMA wal_checkpoint") ? 0 : size;
    if (failedAt != 0 || size < large) continue;
    const std::lock_guard lock(mutex_);           // nobody else can write
    const std::lock_guard closed(readersMutex_);  // nobody else can start to read
    const auto began = Clock::now();
    for (bool waits = began >= restsUntil; isBusy() && waits; std::this_thread::sleep_for(5ms)) {
      const auto waited = Clock::now() - began;
      if (waited > 500ms) limitStatements(1ms);  // interrupts long queries
      if (waited < 2s) continue;
      // Another program may read for hours. For the next minute, large logs are emptied only if that is
      // possible without waiting.
      waits = false;
      restsUntil = Clock::now() + 1min;
    }
    limitStatements(statementTimeout);
  }
}

void Objects::transaction(const std::function<void()>& changes) {
  const std::lock_guard lock(mutex_);
  bool done = database_.runTransaction([&] {
    changes();
    return true;
  });
  if (!done) throw HttpError{500};
}

std::vector<Json> ObjectReader::find(const Query& query) {
  std::string shown;
  for (auto& field : query.fields) {
    if (!isPlainName(field)) throw HttpError{400};
    shown += (shown.empty() ? "'" : ", '") + field + "', fields -> '$." + field + "'";
  }
  // `json_object` gives missing fields the value null, and `json_patch` removes these fields.
  shown = shown.empty() ? "fields" : "json_patch('{}', json_object(" + shown + "))";
  Statement select{
      "SELECT shown AS fields FROM (SELECT shown, sum(length(shown)) OVER (ROWS UNBOUNDED PRECEDING) AS size "
      "FROM (SELECT " +
          shown + " AS shown FROM objects WHERE class = ?",
      {query.cls}};
  select.where(query.where);
  select.where(query.accessFilter);
  auto direction = query.isDescending ? " DESC" : "";
  select += " ORDER BY ";
  if (!query.sortField.empty()) select += expression(query.sortField) + direction + ", ";
  select += "id"s + direction + " LIMIT ? OFFSET ?)) WHERE size <= " + std::to_string(maxListSize);
  select.values.insert(select.values.end(), {std::clamp(query.limit, 0, 1000), std::max(query.skip, 0)});

  std::vector<Json> found;
  for (auto& row : rows(select.text, select.values)) found.push_back(record(row));
  return found;
}

std::optional<Json> ObjectReader::first(const std::string& cls, Json where) {
  auto found = find({.cls = cls, .where = std::move(where), .limit = 1});
  return found.empty() ? std::nullopt : std::optional(std::move(found[0]));
}

std::optional<Json> ObjectReader::get(const std::string& cls, const std::string& objectId) {
  return first(cls, {{"objectId", objectId}});
}

Json Objects::create(const std::string& cls, Json fields, const std::string& owner,
                     const std::string& objectId) {
  if (!isPlainName(cls) || !fields.is_object()) throw HttpError{400};
  checkFields(fields);
  fields["objectId"] = objectId;
  if (valueAt(fields, "createdAt").is_null()) fields["createdAt"] = now();
  if (valueAt(fields, "updatedAt").is_null()) fields["updatedAt"] = fields["createdAt"];
  std::erase_if(fields.get_ref<Json::object_t&>(), [](auto& field) { return field.second.is_null(); });
  auto text = fields.dump();
  checkSize(text);
  rows("INSERT INTO objects (class, owner, fields) VALUES (?, ?, ?)", {cls, owner, text});
  return fields;
}

std::optional<Json> Objects::update(const std::string& cls, const std::string& objectId,
                                    const Json& changes) {
  if (!changes.is_object()) throw HttpError{400};
  checkFields(changes);
  auto patch = changes;
  patch.erase("objectId");
  for (auto time : {"createdAt", "updatedAt"})  // null would delete a field that every record needs
    if (valueAt(patch, time).is_null()) patch.erase(time);
  std::string fields = "json_patch(fields, ?)";
  // Increases `updatedAt` even if the clock has been set back, since tablets recognize changes by it.
  if (!patch.contains("updatedAt"))
    fields = "json_set(" + fields + ", '$.updatedAt', max(" + std::to_string(now()) +
             ", 1 + CAST(coalesce(fields ->> '$.updatedAt', 0) AS INTEGER)))";
  std::optional<Json> changed;
  transaction([&] {
    for (auto& row :
         rows("UPDATE objects SET fields = " + fields + " WHERE class = ? AND objectId = ? RETURNING fields",
              {patch.dump(), cls, objectId})) {
      checkSize(row["fields"]);
      changed = record(row);
    }
  });
  return changed;
}

bool Objects::remove(const std::string& cls, const std::string& objectId) {
  return !rows("DELETE FROM objects WHERE class = ? AND objectId = ? RETURNING id", {cls, objectId}).empty();
}

std::string ObjectReader::ownerOf(const std::string& cls, const std::string& objectId) {
  auto found = rows("SELECT owner FROM objects WHERE class = ? AND objectId = ?", {cls, objectId});
  return found.empty() ? "" : found[0]["owner"];
}

bool Objects::increment(const std::string& cls, const std::string& objectId,
                        const std::map<std::string, long long>& counts) {
  Statement change{"UPDATE objects SET fields = json_set(fields", {}};
  for (auto& [field, count] : counts) {
    change += ", '$." + field + "', coalesce(" + expression(field) + ", 0) + CAST(? AS INTEGER)";
    change.values.push_back(count);
  }
  change += ") WHERE class = ? AND objectId = ? RETURNING id";
  change.values.insert(change.values.end(), {cls, objectId});
  return !rows(change.text, change.values).empty();
}

void Objects::replace(const std::string& cls, const std::string& field, const std::string& before,
                      const std::string& after) {
  rows("UPDATE objects SET fields = json_set(fields, '$." + field + "', ?) WHERE class = ? AND " +
           expression(field) + " = ?",
       {after, cls, before});
}

}  // namespace cloud
