// Who may do what with the objects of each class. The app tests rights, too, but an app's own tests can be
// passed by.
#pragma once

#include "cloud/accounts.h"

namespace cloud {

struct Rule;

class Rights {
 public:
  Rights(Objects& objects, const Caller& caller, std::string cls);

  bool isPublic() const;  // seen without a token

  void narrow(Query& query) const;  // to what the caller may see

  // These throw Refused when the caller may not.
  void create(const Json& fields) const;
  void change(const std::string& objectId, const Json& changes) const;
  void remove(const std::string& objectId) const;

 private:
  bool isOwner(const std::string& objectId) const;
  const std::string& callersName() const;  // as the class's objects name their owner
  bool isCaller(const Json& record) const;
  void checkOwner(const Json& fields) const;
  void checkReview(const Json& fields, bool isAuthor, bool isItsReviewer) const;

  Objects& objects_;
  const Caller& caller_;
  std::string cls_;
  const Rule& rule_;
};

// The same for what the storage holds under this key, or under all keys that begin with it.
bool mayUse(Objects& objects, const Caller& caller, const std::string& bucket, const std::string& key,
            bool changes);

}  // namespace cloud
