// A door for tests, open only when the program was started with --faults: <data folder>/faults.json makes
// chosen requests fail. tests/support/cloud.h writes that file and tells what it can do. When one of them has
// to wait, faults.held appears beside it.
#pragma once

#include <string>

namespace cloud {
struct Response;
}

namespace cloud::faults {

void open();
bool areOpen();

// How this request has to fail: "silent", "refused", "garbage", "cut", "lost", "wait", "noETag", a status, or
// a sentence that refuses it; "" when it does not.
std::string next(const std::string& service, const std::string& path);

// Waits as a service does that gives no answer.
void keepSilent();

// For HTTPS: true when this is the whole answer, or there is none.
bool takesOver(const std::string& how, Response& response);

}  // namespace cloud::faults
