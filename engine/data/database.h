// SQLite databases. Values are always bound, as texts, since the app's columns have no types.
#pragma once

#include <map>
#include <memory>

#include "engine/files/files.h"

namespace engine {

// A text, a number written as text, or none (NULL).
class Value {
 public:
  Value(std::nullopt_t) {}
  Value(std::string text) : text(std::move(text)) {}
  Value(std::string_view text) : text(text) {}
  Value(const char* text) : text(text) {}
  Value(double number);
  Value(int number);
  Value(long long number);
  Value(bool) = delete;  // the app's tables hold "true" and "false"
  std::optional<std::string> text;
};

class Row {
 public:
  // The column's text; "" when it is NULL or there is no such column.
  const std::string& operator[](std::string_view column) const;
  bool has(std::string_view column) const;  // there, and not NULL
  std::map<std::string, std::optional<std::string>, std::less<>> columns;
};

struct Rows : std::vector<Row> {
  bool failed = false;  // the statement could not run to its end; the log says why
};

// A handle: copies share one open database. Without one (never opened, closed, not a database) every
// statement fails.
class Database {
 public:
  Database() = default;
  explicit operator bool() const;
  void close();  // for all copies

  bool run(std::string_view statement, const std::vector<Value>& values = {});
  Rows rows(std::string_view query, const std::vector<Value>& values = {});
  // All of them or none: false, an exception or a statement that fails undoes them.
  bool runAll(const std::function<bool()>& statements);

 private:
  friend Database openDatabase(const Path& file, bool comesAgain);
  struct Open;
  std::shared_ptr<Open> open_;
};

// Makes the file when it is missing. One that is damaged is kept aside under another name: this handle is
// then empty, and the next call makes a new file. `comesAgain`: all that it holds can be had again, so
// it also goes aside when none of its tables can be read.
Database openDatabase(const Path& file, bool comesAgain = false);

}  // namespace engine
