// The backend: finds the function for each API call by its name. PROTOCOL.md describes the calls and their
// arguments.
#pragma once

#include "cloud/accounts.h"
#include "cloud/https.h"
#include "cloud/quotas.h"

namespace cloud {

struct Backend {
  Objects& objects;
  Accounts& accounts;
  Quotas& quotas;
  std::string apiKey;

  // Answers a call, or throws Refused or HttpError.
  void answer(const Request&, Response&, Body&);
};

// The cloud functions, in functions.cpp and catalogue.cpp.
Json getusers(ObjectReader&, const Json& arguments, const Caller&);
Json updateuser(Backend&, const Json& arguments, const Caller&);
Json incrementcounter(Backend&, const Json& arguments, const Caller&);
Json getobjectcount(ObjectReader&, const Json& arguments, const Caller&);
Json getobjects(ObjectReader&, const Json& arguments, const Caller&);

// Returns the codes of all languages that a book in the store can have. There is a blank before each code.
std::string languageCodes(ObjectReader& objects);

// Returns a required argument. Throws HttpError 400 if it is missing, empty or no text.
std::string needText(const Json& arguments, std::string_view name);
// Returns an argument as an integer, or `otherwise` if it is missing or no number.
long long wholeNumber(const Json& arguments, std::string_view name, long long otherwise);

}  // namespace cloud
