// SQLite databases. All values are bound as text. Most of the app's columns have no type, and in such a
// column SQLite wouldn't find the text "5" by the number 5.
#pragma once

#include <map>
#include <memory>

#include "engine/files/files.h"

namespace engine {

// A text, a number as text, or NULL.
class Value {
 public:
  Value(std::nullopt_t) {}
  Value(std::string text) : text(std::move(text)) {}
  Value(std::string_view text) : text(text) {}
  Value(const char* text) : text(text) {}
  Value(double number);
  Value(int number);
  Value(long long number);
  Value(bool) = delete;  // the app's tables store "true" and "false"
  std::optional<std::string> text;
};

class Row {
 public:
  // Returns the column's text, or "" if it is NULL or there is no such column.
  const std::string& operator[](std::string_view column) const;
  bool has(std::string_view column) const;  // exists and isn't NULL
  std::map<std::string, std::optional<std::string>, std::less<>> columns;
};

struct Rows : std::vector<Row> {
  bool failed = false;  // the statement failed or was interrupted; the log has the reason
};

// A handle; its copies share one open database. If it isn't open (never opened, closed, not a database),
// every statement fails.
class Database {
 public:
  Database() = default;
  explicit operator bool() const;
  void close();  // for all copies

  bool run(std::string_view statement, const std::vector<Value>& values = {});
  Rows rows(std::string_view query, const std::vector<Value>& values = {});
  // Runs statements in a transaction. Rolls back if `statements` returns false or throws, or if one of them
  // fails. A nested call is part of the outer transaction.
  bool runTransaction(const std::function<bool()>& statements);

 private:
  friend Database openDatabase(const Path& file, bool isCache);
  struct Open;
  std::shared_ptr<Open> open_;
};

// Opens a database file, or creates it if it is missing. Renames a damaged file and returns an empty handle;
// the next call then creates a new file. `isCache`: all data can be fetched again, so a file is also
// renamed when a disk error makes its tables unreadable.
Database openDatabase(const Path& file, bool isCache = false);

}  // namespace engine
