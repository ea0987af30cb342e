// The client of the hosted backend: stored records, accounts and cloud functions. All modules share one
// session token. All requests are asynchronous, and each calls `replied` once.
#pragma once

#include "engine/engine.h"

namespace app::backend {

using engine::Json;

struct Reply {
  Json result{};
  std::string error{};   // "" on success
  bool refused = false;  // by the service's own rules; then the error is a sentence for the user
  std::size_t size = 0;  // of the reply, in bytes
  bool failed() const { return !error.empty(); }
  bool timedOut() const { return error == "The request timed out."; }  // also after a lost connection
  bool wrongPassword() const {
    return error == "The user name, the e-mail address or the password is wrong.";
  }
  bool conflict() const { return error == "Somebody else has gone on with this book."; }
  Json first() const { return result.is_array() && !result.empty() ? result.front() : Json(); }
};
using Replied = std::function<void(const Reply&)>;

void setSessionToken(const std::string& token);  // sent with every later request; "" if nobody is signed in
const std::string& sessionToken();
void endSession(const std::string& token);  // signs out if this rejected token is still in use
// Calls `ended` when a service rejects the session in use. For example, this happens after the user has set a
// new password on another device.
void onSessionEnded(std::function<void(const std::string& token)> ended);

// ---- Objects ----
struct Query {
  std::string objectClass;
  // By field: a value, a list of values, or a condition such as {{"$ne", "Done"}}.
  Json where = Json::object();
  int limit = 999, skip = 0;
};
void query(const Query& query, Replied replied);
void get(const std::string& objectClass, const std::string& objectId, Replied replied);
void create(const std::string& objectClass, const Json& fields, Replied replied);  // result: the object
void update(const std::string& objectClass, const std::string& objectId, const Json& changedFields,
            Replied replied);
void remove(const std::string& objectClass, const std::string& objectId, Replied replied);

// Uploads a file that others can download. The result is its URL.
void upload(const std::string& name, const engine::Path& file, Replied replied);

// ---- Accounts ("register", "login", "schoollogin", "resetpassword") and cloud functions ----
void run(const std::string& function, const Json& parameters, Replied replied);

}  // namespace app::backend
