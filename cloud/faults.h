// Fault injection for tests. It is active only if the program was started with --faults: then the rules in
// <data folder>/faults.json make chosen requests and disk operations fail. tests/support/cloud.h describes
// the rules. When a request starts to wait because of a rule, the file faults.held is created in that folder.
#pragma once

#include <string>

namespace cloud {
struct Response;
}

namespace cloud::faults {

void enable();
bool areEnabled();

// Returns how this request has to fail, as in the rule that matches it: "silent", "503" and so on. "" if it
// does not have to fail.
std::string failureFor(const std::string& service, const std::string& path);

// Blocks like a service that does not respond, until the rules change.
void keepSilent();

// The HTTPS services call this before they execute a request. If the request has to fail without being
// executed, sets its response and returns true.
bool respondInstead(const std::string& how, Response& response);

}  // namespace cloud::faults
