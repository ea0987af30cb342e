// Letters to users: through the mail server that <data folder>/mail.json names, else as files in the outbox
// folder.
#pragma once

#include "engine/data/json.h"

namespace cloud {

class Mail {
 public:
  // Throws Refused when it could not be sent.
  void send(const std::string& to, const std::string& subject, const std::string& text);
};

}  // namespace cloud
