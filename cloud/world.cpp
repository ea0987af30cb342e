#include "cloud/world.h"

#include "cloud/answers.h"
#include "cloud/books.h"
#include "cloud/enciphered.h"
#include "cloud/people.h"

namespace cloud {

using namespace engine;

namespace {

// A record as the build's lists tell it, with whole addresses.
struct Gift {
  std::string cls, id;
  Json fields;
  Json files = Json::object();  // the digests of the served files that it names
};

std::vector<Gift> gifts(const Place& place) {
  std::vector<Gift> found;
  for (auto& name : listFolder("")) {
    if (!name.ends_with(".json")) continue;
    auto list = parseJson(readFile(name).value_or(""));
    if (!list) throw HttpError{500};
    auto& files = (*list)["files"];
    for (auto& record : (*list)["records"]) {
      auto& gift = found.emplace_back(Gift{record["class"], record["objectId"], record["fields"]});
      for (auto& value : gift.fields)
        if (std::string path = value.is_string() ? value : ""; files.contains(path)) {
          gift.files[path] = files[path];
          value = place["webAddress"] + path;
        }
    }
  }
  return found;
}

void remember(Objects& objects, const Gift& gift, const std::string& objectId) {
  objects.rows("INSERT OR REPLACE INTO world (class, id, objectId, fields, files) VALUES (?, ?, ?, ?, ?)",
               {gift.cls, gift.id, objectId, gift.fields.dump(), gift.files.dump()});
}

void give(Objects& objects, const Place& place, const Gift& gift) {
  auto given = objects.rows("SELECT * FROM world WHERE class = ? AND id = ?", {gift.cls, gift.id});
  auto files = given.empty() ? Json::object() : Json::parse(given[0]["files"]);
  bool isNewArchive = false;
  for (auto& [path, digest] : gift.files.items()) {
    if (!path.ends_with(".zip") || valueAt(files, path) == digest) continue;
    isNewArchive = true;
    removeTree(documents / ("desktop" + path));  // made again when somebody asks for it
    if (!encipherCharacters("web" + path, documents / ("enciphered" + path), place["skeletonKey"]))
      throw HttpError{500};
  }

  if (given.empty()) {
    auto fields = gift.fields;
    fields["updatedAt"] = now();
    if (gift.cls == "Assets") fields["assetVersion"] = 1;
    if (gift.cls == "BooksPublished") fields["index"] = nextBookIndex(objects);
    objects.create(gift.cls, fields, "", gift.id);
    return remember(objects, gift, gift.id);
  }

  auto before = Json::parse(given[0]["fields"]);
  bool isNewFile = files != gift.files;
  if (!isNewFile && before == gift.fields) return;
  auto objectId = given[0]["objectId"];
  remember(objects, gift, objectId);
  auto object = objects.get(gift.cls, objectId);
  if (!object) return;  // somebody has deleted it
  auto changes = Json::object(), all = before;
  all.update(gift.fields);
  // Counts the archives that it has had.
  const std::string version = gift.cls == "Assets"           ? "assetVersion"
                              : gift.cls == "BooksPublished" ? "bookVersion"
                                                             : "";
  all.erase(version);
  for (auto& [field, old] : all.items()) {
    auto &was = valueAt(before, field), &is = valueAt(gift.fields, field);
    if (is != was && valueAt(*object, field) == was) changes[field] = is;
  }
  if (isNewArchive && !version.empty()) changes[version] = numberAt(*object, version).value_or(0) + 1;
  if (isNewFile || !changes.empty()) objects.update(gift.cls, objectId, changes);
}

// Services that are older than the table of gifts have some of them under other ids, and their files in the
// data folder.
void recognise(Objects& objects, const std::vector<Gift>& gifts) {
  constexpr const char* early[][4] = {{"Course", "firstStories", "coursename", "First Stories"},
                                      {"Classroom0", "firstStories", "classcode", "first_stories"},
                                      {"BooksCreated", "The_Red_Balloon", "title", "The Red Balloon"},
                                      {"ComicsCreated", "Night_Picnic", "title", "Night Picnic"}};
  for (auto& [cls, id, field, value] : early)
    for (auto& gift : gifts) {
      if (gift.cls != cls || gift.id != id) continue;
      auto object = objects.first(cls, {{field, value}});
      remember(objects, {gift.cls, gift.id, gift.fields}, object ? textAt(*object, "objectId") : id);
      for (auto& [path, digest] : gift.files.items()) {
        // It would hide today's. Somebody may have changed it, so it is kept.
        auto old = documents / ("web" + path);
        if (fileExists(old) && !renamePath(old, old.base / (old.name + ".before"))) throw HttpError{500};
      }
    }
}

}  // namespace

void bringWorld(Objects& objects, Accounts& accounts, Storage& storage, const Place& place) {
  auto all = gifts(place);
  objects.together([&] {
    bool isNew = objects.rows("SELECT id FROM objects LIMIT 1").empty(),
         isOld = objects.rows("SELECT name FROM sqlite_schema WHERE name = 'world'").empty();
    objects.rows(
        "CREATE TABLE IF NOT EXISTS world (class, id, objectId, fields, files, PRIMARY KEY (class, id))");
    if (isNew) bringPeople(objects, accounts, storage, place);
    if (isOld && !isNew) recognise(objects, all);
    for (auto& gift : all) give(objects, place, gift);
  });
}

}  // namespace cloud
