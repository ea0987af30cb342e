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

// ---- A VFS for SQLite that allows fault injection ----

constexpr const char* vfsName = "storymint";

// Our own data for an open file. In memory, it directly follows the data that SQLite's default VFS stores for
// this file.
struct FileData {
  const sqlite3_io_methods* original;
  sqlite3_io_methods hooked;
  const char* path;
};

sqlite3_vfs* defaultVfs() { return sqlite3_vfs_find("unix"); }

FileData& dataOf(sqlite3_file* file) {
  return *reinterpret_cast<FileData*>(reinterpret_cast<char*>(file) + defaultVfs()->szOsFile);
}

int openFile(sqlite3_vfs*, const char* path, sqlite3_file* file, int flags, int* outFlags) {
  int exists = 1;
  if (path && flags & SQLITE_OPEN_CREATE)
    defaultVfs()->xAccess(defaultVfs(), path, SQLITE_ACCESS_EXISTS, &exists);
  if (!exists && !mayChange("write", path)) return SQLITE_CANTOPEN;
  int result = defaultVfs()->xOpen(defaultVfs(), path, file, flags, outFlags);
  if (!file->pMethods) return result;

  FileData& own = dataOf(file);
  own = {file->pMethods, *file->pMethods, path ? path : ""};
  own.hooked.xWrite = [](sqlite3_file* file, const void* bytes, int size, sqlite3_int64 offset) {
    FileData& own = dataOf(file);
    return mayChange("write", own.path) ? own.original->xWrite(file, bytes, size, offset) : SQLITE_FULL;
  };
  own.hooked.xTruncate = [](sqlite3_file* file, sqlite3_int64 size) {
    FileData& own = dataOf(file);
    return mayChange("truncate", own.path) ? own.original->xTruncate(file, size) : SQLITE_IOERR_TRUNCATE;
  };
  own.hooked.xSync = [](sqlite3_file* file, int flags) {
    FileData& own = dataOf(file);
    return mayChange("sync", own.path) ? own.original->xSync(file, flags) : SQLITE_IOERR_FSYNC;
  };
  file->pMethods = &own.hooked;
  return result;
}

int deleteFile(sqlite3_vfs*, const char* path, int syncsFolder) {
  return mayChange("remove", path) ? defaultVfs()->xDelete(defaultVfs(), path, syncsFolder)
                                   : SQLITE_IOERR_DELETE;
}

void registerVfs() {
  static sqlite3_vfs disk = [] {
    sqlite3_vfs same = *defaultVfs();
    same.szOsFile += sizeof(FileData);
    same.zName = vfsName;
    same.xOpen = openFile;
    same.xDelete = deleteFile;
    return same;
  }();
  [[maybe_unused]] static const int added = sqlite3_vfs_register(&disk, false);
}

// ---- lower(): SQLite's own version only knows the letters from A to Z ----

void lower(sqlite3_context* context, int, sqlite3_value** values) {
  static const locale_t anyScript = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  auto text = reinterpret_cast<const char*>(sqlite3_value_text(values[0]));
  if (!text) return;
  std::wstring letters = pugi::as_wide(text);
  for (wchar_t& letter : letters) {
    letter = wchar_t(towlower_l(wint_t(letter), anyScript));
    // "I" is the capital letter of both "i" and "ı". It is changed to "i", so "ı" has to become "i", too.
    if (letter == L'ı') letter = L'i';
  }
  const std::string lowerCase = pugi::as_utf8(letters);
  sqlite3_result_text(context, lowerCase.data(), int(lowerCase.size()), SQLITE_TRANSIENT);
}

// ---- The time limit for statements ----

std::atomic<double> timeLimit = 0;  // ms; 0: no limit
thread_local double statementStart = 0;

double cpuTime() {  // used by this thread, in ms
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// SQLite calls this while a statement runs, and interrupts it if the result isn't 0.
int isTooLong(void*) { return timeLimit > 0 && cpuTime() - statementStart > timeLimit; }

}  // namespace

void limitStatements(Ms maxCpuTime) { timeLimit = maxCpuTime.count(); }

// ---- Values and rows ----

Value::Value(double number) : text(formatNumber(number)) {}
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
  bool inTransaction = false;  // inside `runTransaction`
  std::string lastLoggedError;
  std::chrono::steady_clock::time_point silentUntil;

  ~Open() { sqlite3_close_v2(handle); }

  // Returns the text of the last error. If the disk is full, SQLite can't create its files beside the
  // database, and itself only reports an "I/O error".
  std::string error() const {
    const bool isFull =
        (sqlite3_errcode(handle) & 0xff) == SQLITE_IOERR && sqlite3_system_errno(handle) == ENOSPC;
    return isFull ? "the disk is full" : sqlite3_errmsg(handle);
  }

  // Logs the same error only once a minute: on a full disk every statement fails, which would bury all other
  // lines.
  bool logFailure(const std::string& why) {
    const auto now = std::chrono::steady_clock::now();
    if (why == lastLoggedError && now < silentUntil) return false;
    lastLoggedError = why;
    silentUntil = now + 1min;
    print("Database " + name + ": " + why);
    return false;
  }

  bool command(const char* text) {
    return sqlite3_exec(handle, text, nullptr, nullptr, nullptr) == SQLITE_OK || logFailure(error());
  }

  // Returns whether no transaction is open. SQLite itself also rolls back when the disk is full.
  bool isRolledBack() const { return !handle || sqlite3_get_autocommit(handle); }
  void rollBack() {
    if (!isRolledBack()) command("ROLLBACK");
  }

  bool run(std::string_view text, const std::vector<Value>& values, Rows& rows) {
    if (!handle) return logFailure("it is closed");
    if (inTransaction && isRolledBack())
      return logFailure("a statement was skipped, since an earlier one had failed");
    if (runOne(text, values, rows)) return true;
    if (inTransaction) rollBack();
    return false;
  }

  bool runOne(std::string_view text, const std::vector<Value>& values, Rows& rows) {
    statementStart = cpuTime();
    sqlite3_stmt* prepared = nullptr;
    const char* rest = nullptr;
    int result = sqlite3_prepare_v2(handle, text.data(), int(text.size()), &prepared, &rest);
    std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> statement(prepared, sqlite3_finalize);
    if (result != SQLITE_OK) return logFailure(error());
    if (std::any_of(rest, text.data() + text.size(), [](char c) { return !std::strchr(" \t\r\n;", c); }))
      return logFailure("only one statement per call is allowed");
    if (sqlite3_bind_parameter_count(prepared) != int(values.size()))
      return logFailure("a statement with the wrong number of values");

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
    return result == SQLITE_DONE || logFailure(error());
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

bool Database::runTransaction(const std::function<bool()>& statements) {
  auto open = open_;
  if (!*this) return run("");
  std::lock_guard lock(open->mutex);
  bool outermost = !open->inTransaction;  // a nested call is part of the outer transaction
  if (outermost && !open->command("BEGIN IMMEDIATE")) return false;

  open->inTransaction = true;
  bool ok = false;
  std::exception_ptr error;
  try {
    ok = statements();
  } catch (...) {
    error = std::current_exception();
  }
  if (outermost) open->inTransaction = false;
  ok = ok && !open->isRolledBack() && (!outermost || open->command("COMMIT"));
  if (!ok) open->rollBack();
  if (error) std::rethrow_exception(error);
  return ok;
}

Database openDatabase(const Path& file, bool isCache) {
  registerVfs();
  bool readOnly = file.base == resources;
  auto absolutePath = readOnly ? fullPath(file) : disk::writablePath(file);
  if (!absolutePath) return {};

  auto open = std::make_shared<Database::Open>();
  open->name = disk::nameOf(file);
  if (!readOnly && !disk::makeFolders(disk::parent(*absolutePath))) {
    disk::logFailure("open the database " + open->name);
    return {};
  }
  int flags = readOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
  int result = sqlite3_open_v2(absolutePath->c_str(), &open->handle, flags | SQLITE_OPEN_FULLMUTEX, vfsName);
  if (result == SQLITE_OK) {
    sqlite3_busy_timeout(open->handle, 1000);
    sqlite3_progress_handler(open->handle, 10'000, isTooLong, nullptr);
    sqlite3_create_function(open->handle, "lower", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS,
                            nullptr, lower, nullptr, nullptr);
    // SQLite reads the file only at the first statement. This one fails if the beginning of the file
    // is damaged.
    result = sqlite3_exec(open->handle, isCache ? "SELECT name FROM sqlite_schema" : "PRAGMA schema_version",
                          nullptr, nullptr, nullptr);
  }
  bool unreadable = isCache && result == SQLITE_IOERR && sqlite3_system_errno(open->handle) == EIO;
  bool damaged = !readOnly && (result == SQLITE_NOTADB || result == SQLITE_CORRUPT || unreadable);
  std::string aside = damaged ? disk::renameDamaged(*absolutePath) : "";
  // The journals of a damaged file are renamed with it. Otherwise SQLite would apply them to the new file
  // that replaces it.
  for (auto part : {"-journal", "-wal"})
    if (!aside.empty()) disk::rename(*absolutePath + part, aside + part);
  if (result != SQLITE_OK)
    open->logFailure(open->error() + (aside.empty() ? "" : ". It is kept as " + aside));
  if (result != SQLITE_OK && result != SQLITE_BUSY) return {};
  Database database;
  database.open_ = std::move(open);
  return database;
}

}  // namespace engine
