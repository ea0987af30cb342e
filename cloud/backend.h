// The backend's calls: one table of names, each with the function that answers it. PROTOCOL.md tells their
// arguments.
#pragma once

#include "cloud/accounts.h"
#include "cloud/https.h"
#include "cloud/room.h"

namespace cloud {

struct Backend {
  Objects& objects;
  Accounts& accounts;
  Room& room;
  std::string apiKey;

  // Throws Refused or HttpError in place of a result.
  Json answer(const std::string& call, const Json& arguments, const Caller& caller);
  void answer(const Request&, Response&, Body&);
};

// The cloud functions, in functions.cpp.
Json getusers(Backend&, const Json& arguments, const Caller&);
Json updateuser(Backend&, const Json& arguments, const Caller&);
Json incrementcounter(Backend&, const Json& arguments, const Caller&);
Json getobjectcount(Backend&, const Json& arguments, const Caller&);
Json getobjects(Backend&, const Json& arguments, const Caller&);

// The codes by which the store knows its languages, with a blank before each.
std::string languageCodes(Objects& objects);

// Arguments that have to be there; without them the call makes no sense (400).
std::string needText(const Json& arguments, std::string_view name);
long long wholeNumber(const Json& arguments, std::string_view name, long long otherwise);

}  // namespace cloud
