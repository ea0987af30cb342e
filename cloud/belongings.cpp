#include "cloud/belongings.h"

#include "cloud/storage.h"

namespace cloud {

using namespace engine;

namespace {

struct Reference {
  const char *cls, *field;
};
constexpr Reference references[] = {
    {"BooksCreated", "username"},   {"BooksCreated", "editor"},        {"BooksCreated", "reviewer"},
    {"ComicsCreated", "username"},  {"ComicsCreated", "editor"},       {"ComicsCreated", "reviewer"},
    {"BooksPublished", "username"}, {"BooksTodPublished", "username"}, {"Sales", "username"}};

// A pupil's own books wait in the storage to be printed. Their keys contain this text.
std::string printFolder(const std::string& username) { return "/hscopy/" + username + "/"; }

// Returns the storage key for the new user name: the file of a work is named after its pupil.
std::string renamed(std::string key, const std::string& before, const std::string& after) {
  for (auto ending : {".zip", "_print.zip", "_ebook.zip"})
    if (key.ends_with("/" + before + ending)) key.replace(key.rfind('/') + 1, before.size(), after);
  const auto own = key.find(printFolder(before));
  if (own != key.npos) key.replace(own, printFolder(before).size(), printFolder(after));
  return key;
}

}  // namespace

bool hasBelongings(Objects& objects, const std::string& username) {
  for (auto& reference : references)
    if (objects.first(reference.cls, {{reference.field, username}})) return true;
  return !worksOf(objects, username).empty();
}

void renameBelongings(Objects& objects, const std::string& before, const std::string& after) {
  for (auto& reference : references) objects.replace(reference.cls, reference.field, before, after);
  // An order for a pupil's own books contains the path of the pupil's print folder.
  objects.rows(
      "UPDATE objects SET fields = json_set(fields, '$.requrl', replace(fields ->> '$.requrl', ?1, ?2)) "
      "WHERE class = 'Sales' AND username = ?3 AND instr(fields ->> '$.requrl', ?1)",
      {printFolder(before), printFolder(after), after});
  for (auto& work : worksOf(objects, before))
    // If a file with the new name exists already, this file keeps its old name. It is safe from strangers,
    // because nobody can sign up with a user name that still has files.
    objects.rows("UPDATE OR IGNORE files SET key = ? WHERE bucket = ? AND key = ?",
                 {renamed(work["key"], before, after), work["bucket"], work["key"]});
}

}  // namespace cloud
