// Sends mail to users through the mail server in <data folder>/mail.json. Without that file, saves the mail
// in the folder outbox.
#pragma once

#include "engine/data/json.h"

namespace cloud {

void checkMailSettings();  // logs an error if mail.json is not valid

// Throws Refused if the mail can't be sent or saved.
void sendMail(const std::string& to, const std::string& subject, const std::string& text);

}  // namespace cloud
