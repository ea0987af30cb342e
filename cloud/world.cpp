#include "cloud/world.h"

#include "cloud/books.h"
#include "cloud/encryption.h"
#include "cloud/errors.h"
#include "cloud/first_accounts.h"

namespace cloud {

using namespace engine;

namespace {

// A record of the bundled content, with absolute URLs.
struct BundledRecord {
  std::string cls, id;
  Json fields;
  Json files = Json::object();  // the digests of the served files that it refers to
};

std::vector<BundledRecord> bundledRecords(const Config& config) {
  std::vector<BundledRecord> found;
  for (auto& name : listFolder("")) {
    if (!name.ends_with(".json")) continue;
    auto list = parseJson(readFile(name).value_or(""));
    if (!list) throw HttpError{500};
    auto& files = (*list)["files"];
    for (auto& record : (*list)["records"]) {
      auto& item = found.emplace_back(BundledRecord{record["class"], record["objectId"], record["fields"]});
      for (auto& value : item.fields)
        if (std::string path = value.is_string() ? value : ""; files.contains(path)) {
          item.files[path] = files[path];
          value = config["webAddress"] + path;
        }
    }
  }
  return found;
}

void saveInstalled(Objects& objects, const BundledRecord& item, const std::string& objectId) {
  objects.rows("INSERT OR REPLACE INTO world (class, id, objectId, fields, files) VALUES (?, ?, ?, ?, ?)",
               {item.cls, item.id, objectId, item.fields.dump(), item.files.dump()});
}

void install(Objects& objects, const Config& config, const BundledRecord& item) {
  auto installed = objects.rows("SELECT * FROM world WHERE class = ? AND id = ?", {item.cls, item.id});
  auto files = installed.empty() ? Json::object() : Json::parse(installed[0]["files"]);
  bool isNewArchive = false;
  for (auto& [path, digest] : item.files.items()) {
    if (!path.ends_with(".zip") || valueAt(files, path) == digest) continue;
    isNewArchive = true;
    // Removes the encrypted copy of the old archive. When a desktop build requests the archive again, the
    // service encrypts the new one.
    removeTree(documents / ("desktop" + path));
    if (!encryptCharacters("web" + path, documents / ("enciphered" + path), config["skeletonKey"]))
      throw HttpError{500};
  }

  if (installed.empty()) {
    auto fields = item.fields;
    fields["updatedAt"] = now();
    if (item.cls == "Assets") fields["assetVersion"] = 1;
    if (item.cls == "BooksPublished") fields["index"] = nextBookIndex(objects);
    objects.create(item.cls, fields, "", item.id);
    return saveInstalled(objects, item, item.id);
  }

  auto before = Json::parse(installed[0]["fields"]);
  bool isNewFile = files != item.files;
  if (!isNewFile && before == item.fields) return;
  auto objectId = installed[0]["objectId"];
  saveInstalled(objects, item, objectId);
  auto object = objects.get(item.cls, objectId);
  if (!object) return;  // somebody has deleted it
  auto changes = Json::object(), all = before;
  all.update(item.fields);
  // The field that counts the versions of the archive.
  const std::string version = item.cls == "Assets"           ? "assetVersion"
                              : item.cls == "BooksPublished" ? "bookVersion"
                                                             : "";
  all.erase(version);
  for (auto& [field, any] : all.items()) {
    auto &oldValue = valueAt(before, field), &newValue = valueAt(item.fields, field);
    if (newValue != oldValue && valueAt(*object, field) == oldValue) changes[field] = newValue;
  }
  if (isNewArchive && !version.empty()) changes[version] = numberAt(*object, version).value_or(0) + 1;
  if (isNewFile || !changes.empty()) objects.update(item.cls, objectId, changes);
}

// The first versions of the services installed records, but had no table "world". Adds those records to the
// table. Their ids may differ from those of the bundled records, and their files are in the data folder.
void adoptOldRecords(Objects& objects, const std::vector<BundledRecord>& bundledRecords) {
  constexpr const char* early[][4] = {{"Course", "firstStories", "coursename", "First Stories"},
                                      {"Classroom0", "firstStories", "classcode", "first_stories"},
                                      {"BooksCreated", "The_Red_Balloon", "title", "The Red Balloon"},
                                      {"ComicsCreated", "Night_Picnic", "title", "Night Picnic"}};
  for (auto& [cls, id, field, value] : early)
    for (auto& item : bundledRecords) {
      if (item.cls != cls || item.id != id) continue;
      auto object = objects.first(cls, {{field, value}});
      saveInstalled(objects, {item.cls, item.id, item.fields}, object ? textAt(*object, "objectId") : id);
      for (auto& [path, digest] : item.files.items()) {
        // The old file would hide the bundled one. It is renamed, not deleted, since somebody may have
        // changed it.
        auto old = documents / ("web" + path);
        if (fileExists(old) && !renamePath(old, old.base / (old.name + ".before"))) throw HttpError{500};
      }
    }
}

}  // namespace

void installContent(Objects& objects, Accounts& accounts, Storage& storage, const Config& config) {
  auto all = bundledRecords(config);
  objects.transaction([&] {
    bool isNew = objects.rows("SELECT id FROM objects LIMIT 1").empty(),
         isOld = objects.rows("SELECT name FROM sqlite_schema WHERE name = 'world'").empty();
    objects.rows(
        "CREATE TABLE IF NOT EXISTS world (class, id, objectId, fields, files, PRIMARY KEY (class, id))");
    if (isNew) createFirstAccounts(objects, accounts, storage, config);
    if (isOld && !isNew) adoptOldRecords(objects, all);
    for (auto& item : all) install(objects, config, item);
  });
}

}  // namespace cloud
