// The user who signed in last, and the user's role. The session record itself is `usersessiondata`.
#pragma once

#include "app/globals.h"

namespace app {

class User {
 public:
  explicit User(const Json& session) : session_(session) {}

  bool isSignedIn() const { return isTrue(session_, "isLoggedIn"); }
  // Such as "sch001.mia", even after signing out. "" if nobody has signed in yet.
  std::string name() const { return textAt(session_, "username"); }
  std::string fullName() const { return textAt(session_, "fullname"); }

  bool isTeacher() const { return textAt(session_, "userrole") == "Teacher"; }
  bool isStudent() const { return textAt(session_, "userrole") == "Student"; }
  bool hasIndividualAccount() const { return isTrue(session_, "isGlobalUser"); }  // belongs to no school

  // The school's code, such as "sch001", or "global" for an individual account.
  std::string school() const { return hasIndividualAccount() ? "global" : name().substr(0, 6); }
  // "Editor", "Reviewer", "Both" or "".
  std::string reviewRole() const { return textAt(session_, "reviewrole"); }

 private:
  const Json& session_;
};

inline User user() { return User(usersessiondata); }

}  // namespace app
