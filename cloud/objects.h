// The object store: JSON records by class, in one SQLite file. A class exists as soon as it has an object.
#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "engine/data/cipher.h"
#include "engine/data/database.h"
#include "engine/data/json.h"

namespace cloud {

using engine::Json;

struct Query {
  std::string cls;
  Json where = Json::object();  // field: value, list of values, or conditions such as {"$gte": 5}
  Json also = Json::object();   // a second set of the same form: what the asker may see
  int limit = 1000;             // the most that one answer holds; it holds less when they are large
  int skip = 0;
  std::string sortField{};  // "": oldest first
  bool falling = false;
  std::vector<std::string> fields{};  // those that the answer may hold; none: all
};

class Objects {
 public:
  explicit Objects(engine::Database database);

  bool isWhole() const { return isWhole_; }  // false: something may be missing, and the log says so

  std::vector<Json> find(const Query& query);
  std::optional<Json> first(const std::string& cls, Json where);
  std::optional<Json> get(const std::string& cls, const std::string& objectId);

  // `owner` is the account that makes it, "" for the service itself. Only the world and accounts that go on
  // choose an `objectId`.
  Json create(const std::string& cls, Json fields, const std::string& owner = "",
              const std::string& objectId = engine::randomText(16));
  std::optional<Json> update(const std::string& cls, const std::string& objectId, const Json& changes);
  bool remove(const std::string& cls, const std::string& objectId);
  std::string ownerOf(const std::string& cls, const std::string& objectId);

  // Adds to numbers in one step, so that no count is lost.
  bool add(const std::string& cls, const std::string& objectId,
           const std::map<std::string, long long>& counts);

  // In all records of the class that have `before` there.
  void replace(const std::string& cls, const std::string& field, const std::string& before,
               const std::string& after);

  // Held while something is looked up and then changed. The same thread may take it again.
  [[nodiscard]] std::unique_lock<std::recursive_mutex> hold() { return std::unique_lock(lock_); }

  // All of what `changes` does, or nothing when it throws.
  void together(const std::function<void()>& changes);

  // From now on many ask at once. No statement may work for more than a second. A change lasts through a
  // power cut only after settle(): one sync serves all who wait for it, and nobody who only reads waits for a
  // slow disk. `file` is the same one, for those who read beside.
  void openToAll(const engine::Path& file);
  void settle();  // what this thread has changed; never while it holds something

  // As long as this lives, its thread reads on a connection of its own: nobody waits for it, however much it
  // asks for. Only for what changes nothing, and never one inside another.
  class Beside {
   public:
    explicit Beside(Objects& objects);
    ~Beside();
    Beside(const Beside&) = delete;

   private:
    Objects& objects_;
  };

  // For what else lives in the same file. A statement that fails ends the call (500).
  engine::Rows rows(const std::string& statement, const std::vector<engine::Value>& values = {});
  bool any(const std::string& statement, const std::vector<engine::Value>& values) {
    return !rows(statement, values).empty();
  }

 private:
  void countWritten();  // from now on the table "written" tells how many bytes each account's records have

  engine::Database database_;
  bool isWhole_ = false;
  std::recursive_mutex lock_;

  engine::Path file_;
  std::mutex besideLock_;
  std::condition_variable returned_;
  std::vector<engine::Database> idle_;  // of those that are open beside
  int open_ = 0;

  std::string log_;  // where SQLite writes changes first; "": it syncs each of them by itself
  std::mutex settling_;
  std::uint64_t changes_ = 0;
  std::atomic<std::uint64_t> settled_ = 0;

  void keepLogShort(const std::stop_token& end);
  engine::Database keeper_;
  std::jthread keeping_;  // ends before all that it uses
};

// Of a submitted book, in a statement: the 20 letters that its archive's name begins with.
extern const std::string uploadId;

// A name that may stand in a statement: letters, digits and "_".
bool isPlainName(std::string_view name);

bool isUtf8(const std::string& text);

long long now();  // seconds since 1970

}  // namespace cloud
