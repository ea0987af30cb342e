#include "cloud/first_accounts.h"

#include <future>

#include "cloud/errors.h"

namespace cloud {

using namespace engine;

namespace {

struct Person {
  const char *cls, *username, *fullname, *reviewrole;
};
constexpr Person people[] = {
    {"Teachers1", "sch001.lena", "Lena Sommer", ""}, {"Students1", "sch001.mia", "Mia Okoro", ""},
    {"Students1", "sch001.tim", "Tim Berg", ""},     {"Students1", "sch001.noor", "Noor Haddad", ""},
    {"_User", "edith", "Edith Marsh", "Editor"},     {"_User", "ravi", "Ravi Menon", "Reviewer"},
    {"_User", "bo", "Bo Lindgren", "Both"},          {"_User", "anna", "Anna Silva", ""},
    {"_User", "tallowin", "Tallowin", ""},
};

struct Member {
  Account account;
  std::string password, hash;
};

// Hashing is slow by design, so all passwords are hashed in parallel.
std::vector<Member> withPasswords(const Accounts& accounts) {
  std::vector<std::future<Member>> pending;
  for (auto& person : people) {
    pending.push_back(std::async(std::launch::async, [&] {
      Account account{person.cls,
                      {{"username", person.username},
                       {"fullname", person.fullname},
                       {"email", person.username + "@storymint.example"s}}};
      if (*person.reviewrole) account.record["reviewrole"] = person.reviewrole;
      auto password = easyPassword();
      return Member{account, password, Accounts::hashPassword(accounts.passwordToSend(account, password))};
    }));
  }
  std::vector<Member> members;
  for (auto& member : pending) members.push_back(member.get());
  return members;
}

}  // namespace

void createFirstAccounts(Objects& objects, Accounts& accounts, Storage& storage, const Config& config) {
  auto members = withPasswords(accounts);
  std::string passwords;
  for (auto& member : members) passwords += member.account.username() + "  " + member.password + "\n";
  if (!writeFile(documents / "passwords.txt", passwords)) throw HttpError{500};

  for (auto platform : {"PlayStore", "Amazon", "iOS", "Win32"})
    objects.create("Globals",
                   {{"appname", "com.tallowin.MintChildrenBook"},
                    {"platform", platform},
                    {"appdata", R"({"globalsAndBgAdPollFreq":360,"usermsgPollFreq":168,"adDelayFreq":30})"}});

  objects.create("Schools", {{"schoolname", "sch001"},
                             {"fullname", "Mint Hill School"},
                             {"suffix", "1"},
                             {"folder", "sch001"},
                             {"url", config["storageHost"]}});
  IncomingFile logo;
  if (!logo.write(readFile("drawn/school/schoollogo.png").value_or(""))) throw HttpError{500};
  storage.storeFile("sch001", "sch001/schoollogo.png", logo);
  for (auto& member : members) accounts.add(member.account.cls, member.account.record, member.hash);
}

}  // namespace cloud
