// The file storage: objects by bucket and key, asked for with signed requests. Their bytes stand in the
// folder "files" under random names, so that no key can lead anywhere.
#pragma once

#include "cloud/https.h"
#include "cloud/incoming.h"
#include "cloud/objects.h"
#include "cloud/place.h"

namespace cloud {

class Storage {
 public:
  Storage(Objects& objects, const Place& place);

  void answer(const Request&, Response&, Body&);

  // Gives the ETag.
  std::string keep(const std::string& bucket, const std::string& key, Incoming& file);

  // Removes files that no object names: left by a kill between two steps. For the start, before there are
  // requests.
  void sweep();

 private:
  void check(const Request& request) const;
  void give(const Request&, Response&, const std::string& bucket, const std::string& key);
  std::string listing(const Request& request, const std::string& bucket);
  void replace(const std::string& bucket, const std::string& key, const std::function<void()>& change);
  engine::Rows find(const std::string& bucket, const std::string& key);

  Objects& objects_;
  std::string keyId_, secretKey_;
};

}  // namespace cloud
