#include "engine/data/database.h"

#include <sqlite3.h>
#include <wctype.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstring>
#include <ctime>
#include <mutex>
#include <pugixml.hpp>

#include "engine/data/limit.h"
#include "engine/data/xml.h"
#include "engine/files/disk.h"
#include "engine/files/faults.h"

namespace engine {
namespace {

// ---- SQLite's own way to the disk, with the fault door before each change ----

constexpr const char* diskName = "storymint";

// Stands behind SQLite's own record of an open file.
struct Watched {
  const sqlite3_io_methods* usual;
  sqlite3_io_methods asking;
  const char* path;
};

sqlite3_vfs* usualDisk() { return sqlite3_vfs_find("unix"); }

Watched& watched(sqlite3_file* file) {
  return *reinterpret_cast<Watched*>(reinterpret_cast<char*>(file) + usualDisk()->szOsFile);
}

int openFile(sqlite3_vfs*, const char* path, sqlite3_file* file, int flags, int* outFlags) {
  int exists = 1;
  if (path && flags & SQLITE_OPEN_CREATE)
    usualDisk()->xAccess(usualDisk(), path, SQLITE_ACCESS_EXISTS, &exists);
  if (!exists && !mayChange("write", path)) return SQLITE_CANTOPEN;
  int result = usualDisk()->xOpen(usualDisk(), path, file, flags, outFlags);
  if (!file->pMethods) return result;

  Watched& own = watched(file);
  own = {file->pMethods, *file->pMethods, path ? path : ""};
  own.asking.xWrite = [](sqlite3_file* file, const void* bytes, int size, sqlite3_int64 at) {
    Watched& own = watched(file);
    return mayChange("write", own.path) ? own.usual->xWrite(file, bytes, size, at) : SQLITE_FULL;
  };
  own.asking.xTruncate = [](sqlite3_file* file, sqlite3_int64 size) {
    Watched& own = watched(file);
    return mayChange("truncate", own.path) ? own.usual->xTruncate(file, size) : SQLITE_IOERR_TRUNCATE;
  };
  own.asking.xSync = [](sqlite3_file* file, int flags) {
    Watched& own = watched(file);
    return mayChange("sync", own.path) ? own.usual->xSync(file, flags) : SQLITE_IOERR_FSYNC;
  };
  file->pMethods = &own.asking;
  return result;
}

int deleteFile(sqlite3_vfs*, const char* path, int syncsFolder) {
  return mayChange("remove", path) ? usualDisk()->xDelete(usualDisk(), path, syncsFolder)
                                   : SQLITE_IOERR_DELETE;
}

void addDisk() {
  static sqlite3_vfs disk = [] {
    sqlite3_vfs same = *usualDisk();
    same.szOsFile += sizeof(Watched);
    same.zName = diskName;
    same.xOpen = openFile;
    same.xDelete = deleteFile;
    return same;
  }();
  [[maybe_unused]] static const int added = sqlite3_vfs_register(&disk, false);
}

// ---- Small letters: SQLite by itself knows those from A to Z ----

void lower(sqlite3_context* context, int, sqlite3_value** values) {
  static const locale_t anyScript = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  auto text = reinterpret_cast<const char*>(sqlite3_value_text(values[0]));
  if (!text) return;
  std::wstring letters = pugi::as_wide(text);
  for (wchar_t& letter : letters) {
    letter = wchar_t(towlower_l(wint_t(letter), anyScript));
    if (letter == L'ı') letter = L'i';  // in Turkish it is the small letter of I
  }
  const std::string small = pugi::as_utf8(letters);
  sqlite3_result_text(context, small.data(), int(small.size()), SQLITE_TRANSIENT);
}

// ---- Statements that work for too long ----

std::atomic<double> longestWork = 0;  // ms; 0: as long as they need
thread_local double begun = 0;

double worked() {  // by this thread, in ms
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

int isTooLong(void*) { return longestWork > 0 && worked() - begun > longestWork; }

}  // namespace

void limitStatements(Ms work) { longestWork = work.count(); }

// ---- Values and rows ----

Value::Value(double number) : text(numberText(number)) {}
Value::Value(int number) : text(std::to_string(number)) {}
Value::Value(long long number) : text(std::to_string(number)) {}

const std::string& Row::operator[](std::string_view column) const {
  static const std::string none;
  auto found = columns.find(column);
  return found == columns.end() || !found->second ? none : *found->second;
}

bool Row::has(std::string_view column) const {
  auto found = columns.find(column);
  return found != columns.end() && found->second;
}

// ---- The database ----

struct Database::Open {
  std::recursive_mutex mutex;
  sqlite3* handle = nullptr;
  std::string name;
  bool together = false;  // inside of runAll()
  std::string told;       // the last that failed
  std::chrono::steady_clock::time_point toldAgain;

  ~Open() { sqlite3_close_v2(handle); }

  // A full disk is an "I/O error" to SQLite where it can't make the files beside the database.
  std::string error() const {
    const bool isFull =
        (sqlite3_errcode(handle) & 0xff) == SQLITE_IOERR && sqlite3_system_errno(handle) == ENOSPC;
    return isFull ? "the disk is full" : sqlite3_errmsg(handle);
  }

  // Many ask on while the disk is full, and the same line for each of them would bury all others.
  bool failed(const std::string& why) {
    const auto now = std::chrono::steady_clock::now();
    if (why == told && now < toldAgain) return false;
    told = why;
    toldAgain = now + 1min;
    print("Database " + name + ": " + why);
    return false;
  }

  bool command(const char* text) {
    return sqlite3_exec(handle, text, nullptr, nullptr, nullptr) == SQLITE_OK || failed(error());
  }

  // Also by SQLite itself, when the disk is full.
  bool undone() const { return !handle || sqlite3_get_autocommit(handle); }
  void undo() {
    if (!undone()) command("ROLLBACK");
  }

  bool run(std::string_view text, const std::vector<Value>& values, Rows& rows) {
    if (!handle) return failed("it is closed");
    if (together && undone()) return failed("a statement was left out, since one before it had failed");
    if (runOne(text, values, rows)) return true;
    if (together) undo();
    return false;
  }

  bool runOne(std::string_view text, const std::vector<Value>& values, Rows& rows) {
    begun = worked();
    sqlite3_stmt* prepared = nullptr;
    const char* rest = nullptr;
    int result = sqlite3_prepare_v2(handle, text.data(), int(text.size()), &prepared, &rest);
    std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> statement(prepared, sqlite3_finalize);
    if (result != SQLITE_OK) return failed(error());
    if (std::any_of(rest, text.data() + text.size(), [](char c) { return !std::strchr(" \t\r\n;", c); }))
      return failed("only one statement at a time");
    if (sqlite3_bind_parameter_count(prepared) != int(values.size()))
      return failed("a statement with the wrong number of values");

    for (int i = 0; i < int(values.size()); ++i)
      if (auto& value = values[i].text)
        sqlite3_bind_text64(prepared, i + 1, value->data(), value->size(), SQLITE_STATIC, SQLITE_UTF8);
    while ((result = sqlite3_step(prepared)) == SQLITE_ROW) {
      Row& row = rows.emplace_back();
      for (int i = 0; i < sqlite3_column_count(prepared); ++i) {
        auto text = reinterpret_cast<const char*>(sqlite3_column_text(prepared, i));
        auto& column = row.columns[sqlite3_column_name(prepared, i)];
        if (text) column.emplace(text, sqlite3_column_bytes(prepared, i));
      }
    }
    return result == SQLITE_DONE || failed(error());
  }
};

Database::operator bool() const { return open_ && open_->handle; }

void Database::close() {
  if (!open_) return;
  std::lock_guard lock(open_->mutex);
  sqlite3_close_v2(std::exchange(open_->handle, nullptr));
}

Rows Database::rows(std::string_view query, const std::vector<Value>& values) {
  Rows rows;
  if (!open_) {
    print("No database for the statement");
    rows.failed = true;
    return rows;
  }
  std::lock_guard lock(open_->mutex);
  rows.failed = !open_->run(query, values, rows);
  return rows;
}

bool Database::run(std::string_view statement, const std::vector<Value>& values) {
  return !rows(statement, values).failed;
}

bool Database::runAll(const std::function<bool()>& statements) {
  auto open = open_;
  if (!*this) return run("");
  std::lock_guard lock(open->mutex);
  bool outermost = !open->together;  // one inside another belongs to it
  if (outermost && !open->command("BEGIN IMMEDIATE")) return false;

  open->together = true;
  bool ok = false;
  std::exception_ptr error;
  try {
    ok = statements();
  } catch (...) {
    error = std::current_exception();
  }
  if (outermost) open->together = false;
  ok = ok && !open->undone() && (!outermost || open->command("COMMIT"));
  if (!ok) open->undo();
  if (error) std::rethrow_exception(error);
  return ok;
}

Database openDatabase(const Path& file, bool comesAgain) {
  addDisk();
  bool readOnly = file.base == resources;
  auto place = readOnly ? onDisk(file) : disk::toChange(file);
  if (!place) return {};

  auto open = std::make_shared<Database::Open>();
  open->name = disk::nameOf(file);
  if (!readOnly && !disk::makeFolders(disk::parent(*place))) {
    disk::failed("open the database " + open->name);
    return {};
  }
  int flags = readOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
  int result = sqlite3_open_v2(place->c_str(), &open->handle, flags | SQLITE_OPEN_FULLMUTEX, diskName);
  if (result == SQLITE_OK) {
    sqlite3_busy_timeout(open->handle, 1000);
    sqlite3_progress_handler(open->handle, 10'000, isTooLong, nullptr);
    sqlite3_create_function(open->handle, "lower", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS,
                            nullptr, lower, nullptr, nullptr);
    // The file is read at the first statement only.
    result =
        sqlite3_exec(open->handle, comesAgain ? "SELECT name FROM sqlite_schema" : "PRAGMA schema_version",
                     nullptr, nullptr, nullptr);
  }
  bool unreadable = comesAgain && result == SQLITE_IOERR && sqlite3_system_errno(open->handle) == EIO;
  bool damaged = !readOnly && (result == SQLITE_NOTADB || result == SQLITE_CORRUPT || unreadable);
  std::string aside = damaged ? disk::keepAside(*place) : "";
  for (auto part : {"-journal", "-wal"})  // or they would be taken for parts of the next file
    if (!aside.empty()) disk::rename(*place + part, aside + part);
  if (result != SQLITE_OK) open->failed(open->error() + (aside.empty() ? "" : ". It is kept as " + aside));
  if (result != SQLITE_OK && result != SQLITE_BUSY) return {};
  Database database;
  database.open_ = std::move(open);
  return database;
}

}  // namespace engine
