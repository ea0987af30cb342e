// Letters to users: through the mail server that <data folder>/mail.json names, else as files in the outbox
// folder.
#pragma once

#include "engine/data/json.h"

namespace cloud {

void checkMail();  // says in the log what is wrong with mail.json

// Throws Refused when it could not be sent.
void sendMail(const std::string& to, const std::string& subject, const std::string& text);

}  // namespace cloud
