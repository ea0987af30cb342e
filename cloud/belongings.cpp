#include "cloud/belongings.h"

#include "cloud/storage.h"

namespace cloud {

using namespace engine;

namespace {

struct Name {
  const char *cls, *field;
};
constexpr Name names[] = {
    {"BooksCreated", "username"},   {"BooksCreated", "editor"},        {"BooksCreated", "reviewer"},
    {"ComicsCreated", "username"},  {"ComicsCreated", "editor"},       {"ComicsCreated", "reviewer"},
    {"BooksPublished", "username"}, {"BooksTodPublished", "username"}, {"Sales", "username"}};

// Where a pupil's archives to be printed lie in the storage of a school.
std::string printsOf(const std::string& username) { return "/hscopy/" + username + "/"; }

// A work is called after its pupil.
std::string renamed(std::string key, const std::string& before, const std::string& after) {
  for (auto ending : {".zip", "_print.zip", "_ebook.zip"})
    if (key.ends_with("/" + before + ending)) key.replace(key.rfind('/') + 1, before.size(), after);
  const auto own = key.find(printsOf(before));
  if (own != key.npos) key.replace(own, printsOf(before).size(), printsOf(after));
  return key;
}

}  // namespace

bool hasBelongings(Objects& objects, const std::string& username) {
  for (auto& name : names)
    if (objects.first(name.cls, {{name.field, username}})) return true;
  return !worksOf(objects, username).empty();
}

void renameBelongings(Objects& objects, const std::string& before, const std::string& after) {
  for (auto& name : names) objects.replace(name.cls, name.field, before, after);
  objects.rows(  // orders name the folder
      "UPDATE objects SET fields = json_set(fields, '$.requrl', replace(fields ->> '$.requrl', ?1, ?2)) "
      "WHERE class = 'Sales' AND username = ?3 AND instr(fields ->> '$.requrl', ?1)",
      {printsOf(before), printsOf(after), after});
  for (auto& work : worksOf(objects, before))
    // What lies there already stays: nothing is lost, and the old name remains taken.
    objects.rows("UPDATE OR IGNORE files SET key = ? WHERE bucket = ? AND key = ?",
                 {renamed(work["key"], before, after), work["bucket"], work["key"]});
}

}  // namespace cloud
