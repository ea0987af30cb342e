// Fault injection for tests. It is active only if the program was started with --faults: then the rules in
// <data folder>/faults.json make chosen requests fail. tests/support/cloud.h writes that file and describes
// the rules. When a request starts to wait because of a rule, the file faults.held is created beside it.
#pragma once

#include <string>

namespace cloud {
struct Response;
}

namespace cloud::faults {

void open();
bool areOpen();

// Returns how this request has to fail: "silent", "refused", "garbage", "cut", "lost", "wait", "noETag", a
// status, or an error message that ends with a period; "" if it does not have to fail.
std::string next(const std::string& service, const std::string& path);

// Blocks like a service that does not respond, until the rules change.
void keepSilent();

// For HTTPS: returns true if the request is finished, with the faulty `response` or with none.
bool takesOver(const std::string& how, Response& response);

}  // namespace cloud::faults
