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
  Json where = Json::object();         // field: value, list of values, or conditions such as {"$gte": 5}
  Json accessFilter = Json::object();  // further conditions of the same form: what the caller may see
  int limit = 1000;                    // the result has fewer records if they are large
  int skip = 0;
  std::string sortField{};  // "": in the order of creation
  bool isDescending = false;
  std::vector<std::string> fields{};  // the fields of the result; empty: all
};

// Reads records, through `Objects` or an `Objects::ReadConnection`.
class ObjectReader {
 public:
  virtual ~ObjectReader() = default;

  std::vector<Json> find(const Query& query);
  std::optional<Json> first(const std::string& cls, Json where);
  std::optional<Json> get(const std::string& cls, const std::string& objectId);
  std::string ownerOf(const std::string& cls, const std::string& objectId);

  // Runs an SQL statement, also on the tables of other modules in the same file. Throws HttpError 500 if it
  // fails. A `ReadConnection` is only for statements that change nothing.
  virtual engine::Rows rows(const std::string& statement, const std::vector<engine::Value>& values = {}) = 0;
  bool any(const std::string& statement, const std::vector<engine::Value>& values) {
    return !rows(statement, values).empty();
  }
};

class Objects : public ObjectReader {
 public:
  explicit Objects(engine::Database database);

  bool isIntact() const { return isIntact_; }  // false: the database is damaged and may have lost records

  engine::Rows rows(const std::string& statement, const std::vector<engine::Value>& values = {}) override;

  // `owner` is the objectId of the account that creates the record, the IP address of a school that
  // registers, or "" for all other records. `objectId` is random, with two exceptions: each bundled record
  // has a fixed one, and an account that is created again after its deletion keeps its old one.
  Json create(const std::string& cls, Json fields, const std::string& owner = "",
              const std::string& objectId = engine::randomText(16));
  std::optional<Json> update(const std::string& cls, const std::string& objectId, const Json& changes);
  bool remove(const std::string& cls, const std::string& objectId);

  // Adds to numeric fields, in one statement. So no count is lost when two requests do this at the same time.
  bool increment(const std::string& cls, const std::string& objectId,
                 const std::map<std::string, long long>& counts);

  // Sets the field to `after` in all records of the class where it is `before`.
  void replace(const std::string& cls, const std::string& field, const std::string& before,
               const std::string& after);

  // Locks the database, to read something and then change it. The same thread may lock it again.
  [[nodiscard]] std::unique_lock<std::recursive_mutex> lock() { return std::unique_lock(mutex_); }

  // Runs `changes` as one transaction, which is rolled back if they throw.
  void transaction(const std::function<void()>& changes);

  // Prepares for many simultaneous requests. From now on, a statement fails if it takes more than a second of
  // CPU time. Changes aren't synced to disk one by one any more: a change survives a power failure only after
  // `syncToDisk`, and one sync serves all threads that wait for it. `file` is the path of this database,
  // which `ReadConnection` opens again.
  void allowConcurrentUse(const engine::Path& file);
  void syncToDisk();  // syncs this thread's changes to disk; never call it with a lock held

  // Reads on a separate database connection, so that other threads don't have to wait for its queries. The
  // constructor waits until a connection is free. It throws std::logic_error if the thread already has a
  // `ReadConnection`, since this could cause a deadlock.
  class ReadConnection : public ObjectReader {
   public:
    explicit ReadConnection(Objects& objects);
    ~ReadConnection() override;
    ReadConnection(const ReadConnection&) = delete;

    engine::Rows rows(const std::string& statement, const std::vector<engine::Value>& values = {}) override;

   private:
    Objects& objects_;
    engine::Database connection_;  // empty: uses that of `objects_`
  };

 private:
  void createWrittenTable();  // creates the table "written": the size of each account's records

  engine::Database database_;
  bool isIntact_ = false;
  std::recursive_mutex mutex_;

  engine::Path file_;
  std::mutex readersMutex_;
  std::condition_variable readerReturned_;
  std::vector<engine::Database> idleReaders_;  // open read connections that nobody uses
  int readerCount_ = 0;

  std::string walFile_;  // the write-ahead log; "": SQLite syncs each change by itself
  std::mutex syncMutex_;
  std::uint64_t changeCount_ = 0;
  std::atomic<std::uint64_t> syncedCount_ = 0;

  void checkpointLog(const std::stop_token& end);
  engine::Database checkpointer_;
  std::jthread checkpointing_;  // the last member, so it ends before the others are destroyed
};

// An SQL expression for the upload id of a submitted book: the first 20 characters of its archive's name.
extern const std::string uploadId;

// True for names that are safe within an SQL statement: letters, digits and "_".
bool isPlainName(std::string_view name);

bool isUtf8(const std::string& text);

long long now();  // seconds since 1970

}  // namespace cloud
