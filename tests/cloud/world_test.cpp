// The bundled content, its updates in existing installations, and the books that an administrator adds.
#include <filesystem>
#include <fstream>

#include "engine/base/events.h"
#include "tests/cloud/client.h"
#include "tests/support/folder.h"

namespace engine {

// A copy of the services, with bundled content that each test writes next to it.
class World : public testing::Test {
 protected:
  World() {
    std::filesystem::create_directories(folder + "/world/web/VYP");
    std::filesystem::copy(builtFolder() / "storymint-cloud", folder);
    setFolders({.resources = "", .documents = folder + "/app", .caches = "", .temporary = ""});
    write("drawn/school/schoollogo.png", "logo");
  }
  ~World() override {
    setFolders({});
    std::filesystem::remove_all(folder);
  }

  void write(const std::string& name, const Bytes& bytes) {
    std::filesystem::create_directories(std::filesystem::path(folder + "/world/" + name).parent_path());
    std::ofstream(folder + "/world/" + name) << bytes;
  }
  void writeContent(const Json& files, const std::vector<Json>& records) {
    write("things.json", Json{{"files", files}, {"records", records}}.dump());
  }
  static Json record(const std::string& cls, const std::string& id, const Json& fields) {
    return {{"class", cls}, {"objectId", id}, {"fields", fields}};
  }
  void zip(const std::string& name, const Bytes& content, const std::string& as) {
    ASSERT_TRUE(writeFile(documents / "member", content));
    std::optional<bool> failed;
    addToZip(documents / name, documents / "member", as, [&](bool isError) { failed = isError; });
    while (!failed)
      if (waitForPosted(10s)) runPosted();
    ASSERT_EQ(failed, false);
  }

  std::string folder = [] {
    std::string made = "/tmp/storymint-world-XXXXXX";
    return std::string(mkdtemp(made.data()));
  }();
};

TEST_F(World, IsUpdatedWithoutLosingChanges) {
  write("web/VYP/farm.zip", "one");
  Json farm{
      {"assetPath", "Assets/Farm"}, {"assetFUrl", "/VYP/farm.zip"}, {"downloadCount", 0}, {"isFree", true}};
  writeContent({{"/VYP/farm.zip", "1"}},
               {record("Assets", "farm", farm), record("Assets", "gone", {{"assetPath", "Assets/Gone"}}),
                record("BooksPublished", "trip", {{"bookUrl", "/VYP/farm.zip"}, {"bookVersion", 2}}),
                record("Course", "tales", {{"description", "Old"}, {"coursename", "Old"}, {"old", true}})});
  Cloud cloud(Cloud::full, "127.0.0.1", folder + "/storymint-cloud");
  CloudTest::trust(cloud);
  Client app(cloud);
  auto get = [&](const std::string& cls, const std::string& id) {
    return app.get("get", {{"class", cls}, {"objectId", id}});
  };
  auto pack = get("Assets", "farm");
  EXPECT_EQ(pack["assetFUrl"], app["webAddress"] + "/VYP/farm.zip");
  EXPECT_EQ(pack["assetVersion"], 1);
  EXPECT_EQ(httpBlocking({.url = pack["assetFUrl"]}).body, "one");

  app.get("incrementcounter", {{"class", "Assets"}, {"objectId", "farm"}, {"downloadCount", 1}});
  cloud.adminCommand({"set", "Course", "tales", "description=Ours"});
  cloud.adminCommand({"delete", "Assets", "gone"});
  cloud.stop();
  cloud.start();
  EXPECT_EQ(get("Assets", "farm")["assetVersion"], 1);
  EXPECT_EQ(get("Assets", "farm")["updatedAt"], pack["updatedAt"]);

  cloud.stop();
  write("web/VYP/farm.zip", "two");
  farm["isFree"] = false;
  writeContent({{"/VYP/farm.zip", "2"}},
               {record("Assets", "farm", farm), record("Assets", "gone", {{"assetPath", "Assets/Back"}}),
                record("Assets", "sea", {{"assetPath", "Assets/Sea"}}),
                record("BooksPublished", "trip", {{"bookUrl", "/VYP/farm.zip"}, {"bookVersion", 1}}),
                record("Course", "tales", {{"description", "New"}, {"coursename", "New"}})});
  cloud.start();
  pack = get("Assets", "farm");
  EXPECT_EQ(pack["assetVersion"], 2);
  EXPECT_EQ(pack["isFree"], false);
  EXPECT_EQ(pack["downloadCount"], 1);
  EXPECT_EQ(httpBlocking({.url = pack["assetFUrl"]}).body, "two");
  EXPECT_EQ(get("BooksPublished", "trip")["bookVersion"], 3);
  EXPECT_EQ(get("Assets", "sea")["assetPath"], "Assets/Sea");
  EXPECT_EQ(app.call("get", {{"class", "Assets"}, {"objectId", "gone"}}), 404);
  auto course = get("Course", "tales");
  EXPECT_EQ(course["description"], "Ours");
  EXPECT_EQ(course["coursename"], "New");
  EXPECT_FALSE(course.contains("old"));

  app.signUp("ida");
  EXPECT_NE(app.create("Sales", {{"username", "ida"}, {"objectId", "mine"}})["objectId"], "mine")
      << "only bundled records have chosen ids";
}

TEST_F(World, IsAddedToOlderInstallations) {
  write("web/VYP/content.zip", "new");
  writeContent({{"/VYP/content.zip", "1"}},
               {record("Course", "firstStories",
                       {{"coursename", "First Stories"},
                        {"description", "New"},
                        {"content_org_url", "/VYP/content.zip"}}),
                record("ComicsCreated", "Night_Picnic", {{"title", "Night Picnic"}}),
                record("Assets", "sea", {{"assetPath", "Assets/Sea"}})});
  Cloud cloud(Cloud::empty, "127.0.0.1", folder + "/storymint-cloud");
  CloudTest::trust(cloud);
  cloud.adminCommand({"set", "Course", "new", "coursename=First Stories", "description=Ours"});
  cloud.stop();
  std::ofstream(cloud.folder() + "/web/VYP/content.zip") << "old";
  cloud.installContent();
  Client app(cloud);
  auto courses = app.get("query", {{"class", "Course"}});
  ASSERT_EQ(courses.size(), 1);
  EXPECT_EQ(courses[0]["description"], "Ours");
  EXPECT_EQ(httpBlocking({.url = app["webAddress"] + "/VYP/content.zip"}).body, "new");
  EXPECT_EQ(app.get("query", {{"class", "Assets"}}).size(), 1);
  EXPECT_EQ(cloud.adminCommand({"list", "ComicsCreated"}), "") << "somebody had deleted it";
}

TEST_F(World, HasItsCharactersEncryptedByEachInstallation) {
  zip("pack.zip", R"({"bones": []})", "SpineAnimation/Spine/Fox/skeleton.json");
  zip("pack.zip", "png", "SpineAnimation/Spine/Fox/Images/head.png");
  zip("pack.zip", "{}", "spine_example/Bee/skeleton.json");
  write("web/VYP/packs/fox.zip", readFile(documents / "pack.zip").value());
  writeContent({{"/VYP/packs/fox.zip", "1"}},
               {record("Assets", "fox", {{"assetFUrl", "/VYP/packs/fox.zip"}})});
  Cloud cloud(Cloud::full, "127.0.0.1", folder + "/storymint-cloud");
  CloudTest::trust(cloud);
  Client app(cloud);
  auto fetch = [&](const std::string& name, const std::string& folder) {
    EXPECT_TRUE(
        httpBlocking({.url = app["webAddress"] + "/VYP/packs/" + name, .into = documents / "fetched.zip"})
            .ok());
    std::optional<bool> failed;
    unzip(documents / "fetched.zip", documents / folder, [&](bool isError) { failed = isError; });
    while (!failed)
      if (waitForPosted(10s)) runPosted();
  };
  fetch("fox.zip", "out");
  fetch("efox.zip", "desktop");
  auto fox = documents / "out/SpineAnimation/Spine/Fox";
  EXPECT_EQ(listFolder(fox), (std::vector<std::string>{"Images", "skeleton"}));
  auto encrypted = fromBase64(readFile(fox / "skeleton").value_or("")).value_or("");
  EXPECT_EQ(decryptDes(encrypted, app["skeletonKey"]), R"({"bones": []})");
  EXPECT_EQ(readFile(fox / "Images/head.png"), "png");
  auto head = readFile(documents / "desktop/SpineAnimation/Spine/Fox/Images/head.pnge").value_or("");
  EXPECT_EQ(decryptDes(head, app["pageKey"]), "png");
  EXPECT_TRUE(fileExists(documents / "desktop/SpineAnimation/Spine/Fox/skeleton"));
  EXPECT_EQ(readFile(documents / "out/spine_example/Bee/skeleton.json"), "{}");
}

TEST_F(World, AcceptsOnlyBooksThatTabletsCanOpen) {
  Cloud cloud(Cloud::full, "127.0.0.1", folder + "/storymint-cloud");
  CloudTest::trust(cloud);
  auto pages = R"(<book><page><frame x="0" y="0" w="9" h="9"/></page></book>)";
  auto add = [&](const std::string& name, std::vector<std::string> more = {}) {
    std::vector<std::string> words{"book", folder + "/app/" + name, folder + "/app/icon.png",
                                   "username=anna"};
    if (more.empty()) more = {"title=Our Trip", "category=Others"};
    words.insert(words.end(), more.begin(), more.end());
    return cloud.adminCommand(words);
  };
  const Bytes jpeg = "\xff\xd8\xff";
  ASSERT_TRUE(writeFile(documents / "icon.png", "\x89PNG"));
  zip("Trip.zip", pages, "Trip/coordinates.xml");
  zip("Trip.zip", jpeg, "Trip/pages/page0.jpg");
  EXPECT_EQ(add("Trip.zip"), "The picture pages/page1.jpg is missing.\n");
  zip("Trip.zip", jpeg, "Trip/pages/page1.jpg");
  zip("Long.zip", pages, "Long/coordinates.xml");
  for (auto page : {"0", "1", "2"}) zip("Long.zip", jpeg, "Long/pages/page"s + page + ".jpg");
  EXPECT_EQ(add("Long.zip"), "coordinates.xml has no page for the picture pages/page2.jpg.\n");
  zip("Other.zip", "", "Trip/pages/page1.jpg");
  zip("Told.zip", pages, "Told/coordinates.xml");
  for (auto page : {"0", "1"}) zip("Told.zip", jpeg, "Told/pages/page"s + page + ".jpg");
  zip("Told.zip", "<b><p><f><s><sound sndname='a.mp3'><rect snd='b.amr'/></sound></s></f></p></b>",
      "Told/output.xml");
  zip("Told.zip", "\xff\xfb\x50", "Told/a.mp3");
  zip("Told.zip", "#!AMR", "Told/b.amr");
  EXPECT_EQ(add("Told.zip", {"title=x", "category=Others", "bookType=TextEffect"}),
            "Tablets can't play b.amr. They play MP3, Ogg and WAV.\n");

  const std::pair<std::string, std::vector<std::string>> refused[] = {
      {"Trip.zip", {"title=x", "category=Toddler"}},
      {"Trip.zip", {"title=x", "category=Others", "username=nobody"}},
      {"Trip.zip", {"category=Others"}},
      {"Trip.zip", {"title=x", "category=Others", "language=English"}},
      {"Trip.zip", {"title=x", "category=Others", "bookType=TextEffect"}},
      {"Other.zip", {}},
      {"icon.png", {}},
      {"None.zip", {}}};
  for (auto& [name, more] : refused) EXPECT_EQ(add(name, more).find('{'), std::string::npos) << name;
  const Json trip =
      Json::parse(add("Trip.zip", {"title=Our Trip", "category=Others", "description=By class 3."}));
  const std::string isAnothers =
      "The store already has another book with this archive name: \"Our Trip\" by Anna Silva. Rename this "
      "archive, and the folder in it.";
  const std::vector<std::string> hers{"title=Ours", "category=Others", "username=sch001.mia"},
      ofAGuest{"title=Ours", "category=Others", "fullname=Mia from the other school"};
  EXPECT_EQ(add("Trip.zip", hers), isAnothers + "\n");
  EXPECT_EQ(add("Trip.zip", ofAGuest), isAnothers + " If it is the same book, use the same fullname.\n");
  const Json corrected = Json::parse(add("Trip.zip", {"language=de"}));
  EXPECT_EQ(corrected["bookVersion"], 2);
  EXPECT_EQ(corrected["title"], "Our Trip");
  EXPECT_EQ(corrected["description"], "By class 3.");
  EXPECT_NE(corrected["bookIcon"], trip["bookIcon"]) << "tablets would keep the old cover";
  EXPECT_TRUE(httpBlocking({.url = trip["bookIcon"]}).ok()) << "tablets that have the older book may lack it";

  auto store = Client(cloud).get(
      "getobjects", {{"class", "BooksPublished"}, {"queryType", 2}, {"downloadCount", 10000000000}});
  ASSERT_EQ(store.size(), 1);
  EXPECT_EQ(store[0]["fullname"], "Anna Silva");
  EXPECT_TRUE(httpBlocking({.url = store[0]["bookUrl"]}).ok());
  EXPECT_EQ(httpBlocking({.url = store[0]["bookIcon"]}).body, "\x89PNG");
}

}  // namespace engine
