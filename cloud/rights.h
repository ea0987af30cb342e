// Who may read and change the objects in the services' database. Each object belongs to a class, such as
// "BooksCreated", and each class has its own rules. The app checks the rules, too, but somebody could bypass
// the app's checks.
#pragma once

#include "cloud/accounts.h"

namespace cloud {

struct Rule;

class Rights {
 public:
  Rights(ObjectReader& objects, const Caller& caller, std::string cls);

  bool isPublic() const;  // readable without a session token

  // Restricts the query to what the caller may see, or throws Refused.
  void restrictToVisible(Query& query) const;

  // These check whether the caller may create, change or remove an object, and throw Refused if not.
  void checkCreate(const Json& fields) const;
  void checkUpdate(const std::string& objectId, const Json& changes) const;
  void checkRemove(const std::string& objectId) const;

 private:
  bool isOwner(const std::string& objectId) const;
  const std::string& callersName() const;  // the user name or objectId, whichever the owner field has
  bool isCaller(const Json& record) const;
  void checkOwner(const Json& fields) const;
  void checkReview(const Json& fields, bool isAuthor, bool isItsReviewer) const;

  ObjectReader& objects_;
  const Caller& caller_;
  std::string cls_;
  const Rule& rule_;
};

// Returns whether the caller may read the file with this key in the storage or, with `changes`, write and
// delete it. `key` can also be a prefix: then the result is for all files whose keys begin with it.
bool mayUse(ObjectReader& objects, const Caller& caller, const std::string& bucket, const std::string& key,
            bool changes);

}  // namespace cloud
