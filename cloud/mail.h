// Sends mail to users through the mail server in <data folder>/mail.json. Without that file, saves the mail
// in the folder outbox.
#pragma once

#include "engine/data/json.h"

namespace cloud {

void checkMail();  // logs what is wrong with mail.json

// Throws Refused if the letter can't be sent.
void sendMail(const std::string& to, const std::string& subject, const std::string& text);

}  // namespace cloud
