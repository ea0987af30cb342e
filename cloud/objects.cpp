#include "cloud/objects.h"

#include <algorithm>
#include <chrono>

#include "cloud/answers.h"
#include "engine/data/limit.h"
#include "engine/files/disk.h"

namespace cloud {

using namespace engine;

namespace {

// Kept as columns beside the record, so that indexes can hold them. Any other field is read out of the
// record.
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
      {"byState", "(class, status, objectId)"},  // the list of an editor, who asks on behind its last book
      {"byEditor", "(class, fields ->> '$.editor')"},
      {"byReviewer", "(class, fields ->> '$.reviewer')"},
      // Whether an author has such a book already, however many there are.
      {"byAuthorsTitle", "(class, username, fields ->> '$.title') WHERE fields ->> '$.title' IS NOT NULL"},
      {"byAuthorsUpload", "(class, username, " + uploadId + ") WHERE " + uploadId + " IS NOT NULL"},
      // The store's pages are found and filtered inside these, without touching the records.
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
  // For the store's searches, in small letters.
  table +=
      ", words AS (lower(fields ->> '$.title')) STORED, author AS (lower(fields ->> '$.fullname')) STORED";
  return table + ")";
}

std::string place(const std::string& field) {
  if (!isPlainName(field)) throw HttpError{400};
  if (std::ranges::find(columns, field) != std::end(columns)) return "\"" + field + "\"";
  return "(fields ->> '$." + field + "')";
}

// One statement in the making: its text, and the values that stand for its question marks.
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
      text += value.dump();  // bound values are texts, which never equal a number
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
    auto at = place(field);
    count();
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

  // No app asks for that much, and the database would choke on it.
  void count() {
    if (++conditions > 50) throw HttpError{400};
  }

  void where(const Json& where) {
    if (!where.is_object()) throw HttpError{400};
    for (auto& [field, wanted] : where.items()) {
      text += " AND ";
      count();
      if (wanted.is_array()) {
        text += place(field) + " IN ";
        list(wanted);
      } else if (wanted.is_object()) {
        text += "1";
        for (auto& [comparison, with] : wanted.items()) {
          text += " AND ";
          condition(field, comparison, with);
        }
      } else if (wanted.is_null()) {
        text += place(field) + " IS NULL";
      } else {
        text += place(field) + " = ";
        value(wanted);
      }
    }
  }
};

Json record(const Row& row) { return Json::parse(row["fields"]); }

// So that no list of records takes the room of everything else.
constexpr std::size_t largestRecord = 64'000;
constexpr int largestList = 2'000'000;

constexpr Ms longestWork = 1s;  // of a statement

thread_local std::uint64_t ownChange = 0;  // the number of this thread's last one
thread_local Database readsOn;             // none: the one for all who write

void checkSize(const std::string& record) {
  if (record.size() > largestRecord) throw HttpError{413};
}

// No record has half as many. For each one the database goes through all that are there, and who writes
// waits.
void checkFields(const Json& changes) {
  constexpr int mostFields = 100;
  if (changes.flatten().size() > mostFields) throw HttpError{413};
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

long long now() {
  return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch())
      .count();
}

Objects::Objects(Database database) : database_(std::move(database)) {
  const auto found = database_.rows("PRAGMA quick_check(1)");
  isWhole_ = !found.empty() && found[0]["quick_check"] == "ok";
  if (database_ && !isWhole_)
    print(
        "Parts of the database are damaged. Stop the services soon, and put a backup in the place of their "
        "folder");
  rows("PRAGMA busy_timeout = 10000");  // the maker's desk may be at work
  rows("PRAGMA journal_mode = WAL");
  rows(largeCache);
  rows(schema());
  if (rows("SELECT name FROM sqlite_schema WHERE name = 'written'").empty()) countWritten();
  rows("CREATE UNIQUE INDEX IF NOT EXISTS byId ON objects (class, objectId)");
  rows("CREATE UNIQUE INDEX IF NOT EXISTS byMail ON objects (email COLLATE NOCASE) WHERE class = '_User'");
  for (auto& index : indexes())
    rows("CREATE INDEX IF NOT EXISTS "s + index.name + " ON objects " + index.columns);
  // Of older services. Each change would go on writing into them.
  for (auto old : {"byOwnersSize", "byTitle", "byUpload"}) rows("DROP INDEX IF EXISTS "s + old);
}

// Going through all that somebody has written would take as long as he wants.
void Objects::countWritten() {
  const auto size = [](const std::string& row) { return "length(CAST(" + row + ".fields AS BLOB))"; };
  together([&] {
    rows("CREATE TABLE written (owner PRIMARY KEY, size INTEGER)");
    rows("INSERT INTO written (owner, size) SELECT owner, sum(" + size("objects") +
         ") FROM objects WHERE owner <> '' GROUP BY owner");
    rows(
        "CREATE TRIGGER isMade AFTER INSERT ON objects WHEN new.owner <> '' BEGIN INSERT INTO written "
        "(owner, size) VALUES (new.owner, " +
        size("new") + ") ON CONFLICT DO UPDATE SET size = size + excluded.size; END");
    rows(
        "CREATE TRIGGER isChanged AFTER UPDATE OF fields ON objects WHEN new.owner <> '' BEGIN UPDATE "
        "written "
        "SET size = size + " +
        size("new") + " - " + size("old") + " WHERE owner = new.owner; END");
    rows(
        "CREATE TRIGGER isGone AFTER DELETE ON objects WHEN old.owner <> '' BEGIN UPDATE written SET size = "
        "size - " +
        size("old") + " WHERE owner = old.owner; END");
  });
}

// More than have a turn at a time, so that it takes no turn to find out who somebody is.
constexpr int mostBeside = 32;

Objects::Beside::Beside(Objects& objects) : objects_(objects) {
  if (objects.file_.empty()) return;  // nobody else asks yet
  if (readsOn) throw std::logic_error("two connections for one thread");
  std::unique_lock held(objects.besideLock_);
  objects.returned_.wait(held, [&] { return !objects.idle_.empty() || objects.open_ < mostBeside; });
  if (!objects.idle_.empty()) {
    readsOn = std::move(objects.idle_.back());
    objects.idle_.pop_back();
    return;
  }
  readsOn = openDatabase(objects.file_);
  if (readsOn.run("PRAGMA query_only = ON"))
    ++objects.open_;
  else
    readsOn = {};  // no file handles are left: it waits with those who write
}

Objects::Beside::~Beside() {
  if (!readsOn) return;
  std::lock_guard held(objects_.besideLock_);
  objects_.idle_.push_back(std::exchange(readsOn, {}));
  objects_.returned_.notify_one();
}

Rows Objects::rows(const std::string& statement, const std::vector<Value>& values) {
  auto held = readsOn ? std::unique_lock<std::recursive_mutex>() : hold();
  auto found = (readsOn ? readsOn : database_).rows(statement, values);
  if (found.failed) throw HttpError{500};
  if (!statement.starts_with("SELECT")) ownChange = ++changes_;
  return found;
}

void Objects::openToAll(const Path& file) {
  // Older services knew only the small letters from a to z. On a full disk or in a damaged file it may fail.
  database_.run(
      "UPDATE objects SET fields = fields WHERE class = 'BooksPublished' AND (words <> lower(words) OR "
      "author <> lower(author))");
  limitStatements(longestWork);
  file_ = file;
  rows("PRAGMA wal_autocheckpoint = 0");  // or whoever writes would wait for it now and then
  rows("PRAGMA synchronous = NORMAL");
  log_ = rows("PRAGMA database_list")[0]["file"] + "-wal";
  keeper_ = openDatabase(file);
  // It tries again by itself: waiting inside, it would overlook that a reader has gone on.
  if (!keeper_.run("PRAGMA busy_timeout = 0")) throw HttpError{500};
  keeping_ = std::jthread([this](const std::stop_token& end) { keepLogShort(end); });
}

void Objects::settle() {
  if (log_.empty() || settled_ >= ownChange) return;
  std::lock_guard held(settling_);
  if (settled_ >= ownChange) return;  // while this thread was waiting
  const auto all = [&] {
    auto held = hold();  // none of them is half done
    return changes_;
  }();
  if (!disk::sync(log_)) throw HttpError{500};
  settled_ = all;
}

// Takes what stands in the log over into the file, beside all others: then the log begins anew. But as long
// as somebody writes or reads that never gets to its end, and the log would fill the disk. So now and then it
// is emptied while nobody else can write.
void Objects::keepLogShort(const std::stop_token& end) {
  constexpr std::uint64_t usual = 4'000'000, large = 50'000'000;
  const Path log = file_.base / (file_.name + "-wal");
  const auto sizeNow = [&] { return fileInfo(log).value_or(FileInfo{}).size; };
  const auto isBusy = [&] {
    const auto found = keeper_.rows("PRAGMA wal_checkpoint(TRUNCATE)");
    return !found.failed && found[0]["busy"] != "0";
  };
  using Clock = std::chrono::steady_clock;
  std::uint64_t failedAt = 0;
  for (auto restsUntil = Clock::now(); !end.stop_requested(); std::this_thread::sleep_for(1s)) {
    // What has failed on a full disk isn't tried, and told, every second: once there is room, the log grows.
    const auto size = sizeNow();
    if (size < usual || size == failedAt) continue;
    failedAt = keeper_.run("PRAGMA wal_checkpoint") ? 0 : size;
    if (failedAt != 0 || size < large) continue;
    const auto held = hold();
    const std::lock_guard closed(besideLock_);  // nobody begins to read, either
    const auto began = Clock::now();
    for (bool waits = began >= restsUntil; isBusy() && waits; std::this_thread::sleep_for(5ms)) {
      const auto waited = Clock::now() - began;
      if (waited > 500ms) limitStatements(1ms);  // whoever still reads has asked for much
      if (waited < 2s) continue;
      waits = false;  // another program may read for hours, and nobody waits for it all the time
      restsUntil = Clock::now() + 1min;
    }
    limitStatements(longestWork);
  }
}

void Objects::together(const std::function<void()>& changes) {
  auto held = hold();
  bool done = database_.runAll([&] {
    changes();
    return true;
  });
  if (!done) throw HttpError{500};
}

std::vector<Json> Objects::find(const Query& query) {
  std::string shown;
  for (auto& field : query.fields) {
    if (!isPlainName(field)) throw HttpError{400};
    shown += (shown.empty() ? "'" : ", '") + field + "', fields -> '$." + field + "'";
  }
  shown =
      shown.empty() ? "fields" : "json_patch('{}', json_object(" + shown + "))";  // only those that are there
  Statement ask{
      "SELECT shown AS fields FROM (SELECT shown, sum(length(shown)) OVER (ROWS UNBOUNDED PRECEDING) AS size "
      "FROM (SELECT " +
          shown + " AS shown FROM objects WHERE class = ?",
      {query.cls}};
  ask.where(query.where);
  ask.where(query.also);
  auto way = query.falling ? " DESC" : "";
  ask += " ORDER BY ";
  if (!query.sortField.empty()) ask += place(query.sortField) + way + ", ";
  ask += "id"s + way + " LIMIT ? OFFSET ?)) WHERE size <= " + std::to_string(largestList);
  ask.values.insert(ask.values.end(), {std::clamp(query.limit, 0, 1000), std::max(query.skip, 0)});

  std::vector<Json> found;
  for (auto& row : rows(ask.text, ask.values)) found.push_back(record(row));
  return found;
}

std::optional<Json> Objects::first(const std::string& cls, Json where) {
  auto found = find({.cls = cls, .where = std::move(where), .limit = 1});
  return found.empty() ? std::nullopt : std::optional(std::move(found[0]));
}

std::optional<Json> Objects::get(const std::string& cls, const std::string& objectId) {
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
  for (auto time : {"createdAt", "updatedAt"})  // every record has them
    if (valueAt(patch, time).is_null()) patch.erase(time);
  std::string fields = "json_patch(fields, ?)";
  // Tablets see by the time that there is something new, also after a clock that was ahead has been set
  // right.
  if (!patch.contains("updatedAt"))
    fields = "json_set(" + fields + ", '$.updatedAt', max(" + std::to_string(now()) +
             ", 1 + CAST(coalesce(fields ->> '$.updatedAt', 0) AS INTEGER)))";
  std::optional<Json> changed;
  together([&] {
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

std::string Objects::ownerOf(const std::string& cls, const std::string& objectId) {
  auto found = rows("SELECT owner FROM objects WHERE class = ? AND objectId = ?", {cls, objectId});
  return found.empty() ? "" : found[0]["owner"];
}

bool Objects::add(const std::string& cls, const std::string& objectId,
                  const std::map<std::string, long long>& counts) {
  Statement change{"UPDATE objects SET fields = json_set(fields", {}};
  for (auto& [field, count] : counts) {
    change += ", '$." + field + "', coalesce(" + place(field) + ", 0) + CAST(? AS INTEGER)";
    change.values.push_back(count);
  }
  change += ") WHERE class = ? AND objectId = ? RETURNING id";
  change.values.insert(change.values.end(), {cls, objectId});
  return !rows(change.text, change.values).empty();
}

void Objects::replace(const std::string& cls, const std::string& field, const std::string& before,
                      const std::string& after) {
  rows("UPDATE objects SET fields = json_set(fields, '$." + field + "', ?) WHERE class = ? AND " +
           place(field) + " = ?",
       {after, cls, before});
}

}  // namespace cloud
