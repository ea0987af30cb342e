// Who is signed in, and as what. The session record itself is `usersessiondata`.
#pragma once

#include "app/fields.h"

namespace app {

class User {
 public:
  explicit User(const Json& session) : session_(session) {}

  bool isSignedIn() const { return isTrue(session_, "isLoggedIn"); }
  std::string name() const { return textAt(session_, "username"); }  // "sch001.mia"; "" without a session
  std::string fullName() const { return textAt(session_, "fullname"); }

  bool isTeacher() const { return textAt(session_, "userrole") == "Teacher"; }
  bool isStudent() const { return textAt(session_, "userrole") == "Student"; }
  bool isAtHome() const { return isTrue(session_, "isGlobalUser"); }  // an account of one's own, of no school

  // Its code: "sch001", or "global" for an account at home.
  std::string school() const { return isAtHome() ? "global" : name().substr(0, 6); }
  // "Editor", "Reviewer", "Both" or ""
  std::string reviews() const { return textAt(session_, "reviewrole"); }

 private:
  const Json& session_;
};

inline User user() { return User(usersessiondata); }

}  // namespace app
