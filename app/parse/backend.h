// The hosted backend: object classes, accounts and cloud functions. One client for the whole app: a session
// token that one module sets holds for all. Every call returns at once and is answered later, once.
#pragma once

#include "engine/engine.h"

namespace app::backend {

using engine::Json;

struct Reply {
  Json result{};
  std::string error{};   // "": it is done
  bool refused = false;  // by the service's own rules; then the error is a sentence for the user
  std::size_t size = 0;  // of the answer, in bytes
  bool failed() const { return !error.empty(); }
  bool timedOut() const { return error == "The request timed out."; }  // also a lost connection
  bool wrongPassword() const {
    return error == "The user name, the e-mail address or the password is wrong.";
  }
  bool overtaken() const { return error == "Somebody else has gone on with this book."; }
  Json first() const { return result.is_array() && !result.empty() ? result.front() : Json(); }
};
using Replied = std::function<void(const Reply&)>;

void setSessionToken(const std::string& token);  // goes with every later request; "" for nobody
const std::string& sessionToken();
void endSession(const std::string& token);  // a service no longer knows it
// Hears once that the service no longer knows the session: a new password ends those on all other devices.
void onSessionEnded(std::function<void(const std::string& token)> ended);

// ---- Objects ----
struct Query {
  std::string objectClass;
  Json where = Json::object();  // a value, a list of values, or conditions such as {{"$ne", "Done"}}
  int limit = 999, skip = 0;
};
void query(const Query& query, Replied replied);
void get(const std::string& objectClass, const std::string& objectId, Replied replied);
void create(const std::string& objectClass, const Json& fields, Replied replied);  // the whole stored object
void update(const std::string& objectClass, const std::string& objectId, const Json& changedFields,
            Replied replied);
void remove(const std::string& objectClass, const std::string& objectId, Replied replied);

// A file of the user's own, for others to fetch: the result is its address.
void upload(const std::string& name, const engine::Path& file, Replied replied);

// ---- Everything else: accounts ("register", "login", "schoollogin", "resetpassword") and cloud functions
// ----
void run(const std::string& function, const Json& parameters, Replied replied);

}  // namespace app::backend
