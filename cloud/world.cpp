#include "cloud/world.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <future>
#include <sstream>

#include "cloud/answers.h"
#include "cloud/web.h"
#include "engine/data/cipher.h"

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

// As in world/stories.py.
struct Book {
  const char *cls, *username, *title, *description, *category, *bookType;
};
constexpr Book books[] = {
    {"BooksCreated", "anna", "The Red Balloon", "A balloon wants to see the sea.", "AnimalTales",
     "Single Panel Book"},
    {"ComicsCreated", "tallowin", "Night Picnic", "Five friends, one blanket and the moon.", "HumorTales",
     "Comic Book"},
};

struct Member {
  Account account;
  std::string password, hash;
};

// Hashing takes a while by design, so all at once.
std::vector<Member> welcome(const Accounts& accounts) {
  std::vector<std::future<Member>> coming;
  for (auto& person : people) {
    coming.push_back(std::async(std::launch::async, [&] {
      Account account{person.cls,
                      {{"username", person.username},
                       {"fullname", person.fullname},
                       {"email", person.username + "@storymint.example"s}}};
      if (*person.reviewrole) account.record["reviewrole"] = person.reviewrole;
      auto password = easyPassword();
      return Member{account, password, Accounts::hashed(accounts.sent(account, password))};
    }));
  }
  std::vector<Member> members;
  for (auto& member : coming) members.push_back(member.get());
  return members;
}

// A file that the build has made for us.
Bytes made(const std::string& name) {
  std::ifstream file(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "world" / name,
                     std::ios::binary);
  std::stringstream bytes;
  if (file && bytes << file.rdbuf()) return bytes.str();
  print("The file world/" + name + " is missing beside the program");
  throw HttpError{500};
}

void show(const std::string& path, const Bytes& bytes) {
  if (!writeFile(webPath(path), bytes)) throw HttpError{500};
}

}  // namespace

void makeWorld(Objects& objects, Accounts& accounts, Storage& storage, const Place& place) {
  if (!objects.rows("SELECT id FROM objects LIMIT 1").empty()) return;

  auto members = welcome(accounts);
  std::string passwords;
  for (auto& member : members) passwords += member.account.username() + "  " + member.password + "\n";
  if (!writeFile(documents / "passwords.txt", passwords)) throw HttpError{500};

  const auto web = place["webAddress"], course = "/VYP/tallowin/co/first_stories/"s;
  show(course + "content_org.zip", made("content_org.zip"));
  show(course + "icon.png", made("drawn/icon.png"));
  Incoming logo;
  if (!logo.write(made("drawn/schoollogo.png"))) throw HttpError{500};

  objects.together([&] {
    for (auto platform : {"PlayStore", "Amazon", "iOS", "Win32"})
      objects.create(
          "Globals",
          {{"appname", "com.tallowin.MintChildrenBook"},
           {"platform", platform},
           {"appdata", R"({"globalsAndBgAdPollFreq":360,"usermsgPollFreq":168,"adDelayFreq":30})"}});

    objects.create("Schools", {{"schoolname", "sch001"},
                               {"fullname", "Mint Hill School"},
                               {"suffix", "1"},
                               {"folder", "sch001"},
                               {"url", place["storageHost"]}});
    storage.keep("sch001", "sch001/schoollogo.png", logo);
    for (auto& member : members) accounts.add(member.account.cls, member.account.record, member.hash);

    auto stories = objects.create(
        "Course", {{"status", "Published"},
                   {"coursename", "First Stories"},
                   {"description", "Six small books about animals, weather, space and feelings."},
                   {"content_org_url", web + course + "content_org.zip"},
                   {"icon_url", web + course + "icon.png"}});
    // The same course, open to everybody who has no school.
    objects.create("Classroom0", {{"schoolname", "global"},
                                  {"fullname", "First Stories"},
                                  {"classcode", "first_stories"},
                                  {"description", stories["description"]},
                                  {"courseptr", stories["objectId"]},
                                  {"teacherptr", ""}});

    for (auto& book : books) {
      auto file = std::string(book.title) + ".zip";
      std::replace(file.begin(), file.end(), ' ', '_');
      auto name = randomText(20) + "-" + file;
      show(name, made(file));
      objects.create(book.cls, {{"username", book.username},
                                {"title", book.title},
                                {"description", book.description},
                                {"category", book.category},
                                {"language", "en"},
                                {"bookType", book.bookType},
                                {"bookVersion", 1},
                                {"isFree", true},
                                {"status", "Uploaded"},
                                {"comments", ""},
                                {"bookXml", web + "/" + name}});
    }
  });
}

}  // namespace cloud
