// The courses and tutorials that the services come with: every file that their topics need exists.
#include <filesystem>
#include <set>

#include "app/creator/files.h"
#include "engine/data/xml.h"
#include "tests/support/app.h"
#include "tests/support/folder.h"

using namespace engine;
namespace files = std::filesystem;

namespace {

const files::path web = builtFolder() / "world/web/VYP";

void checkProject(const std::string& pack, const std::string& dir) {
  ASSERT_TRUE(app::creator::loadProject(pack + "/" + dir)) << dir;
  for (auto& page : app::creator::arr)
    for (auto& row : page)
      for (auto& element : row) {
        const auto& picture = element.object;
        const bool isOwn = picture.starts_with("Project/"), isBuiltIn = picture.starts_with("Assets/");
        EXPECT_TRUE((!isOwn && !isBuiltIn) ||
                    fileExists(isOwn ? documents / (pack + "/" + dir + picture.substr(7))
                                     : Path("creator/" + picture)))
            << dir << " " << picture;
      }
}

void checkItem(const std::string& pack, const xmlNode& item) {
  const std::string dir = item["dir"];
  if (item.name == "redirect") return;
  EXPECT_TRUE(fileExists(documents / (pack + "/" + item["icon"]))) << item["name"];
  if (item.name == "overview") {
    EXPECT_NE(item["description"], "");
  } else if (item.name == "readbook") {
    EXPECT_TRUE(dir.empty() || files::exists(web / dir)) << dir;
  } else if (item.name == "quiz") {
    EXPECT_TRUE(files::exists(web / item["path"])) << item["path"];
  } else {
    EXPECT_TRUE(item.name == "createbook" || item.name == "createplotbook") << item.name;
    if (!dir.empty()) checkProject(pack, dir);
    EXPECT_TRUE(!item.has("gradesXml") || fileExists(documents / (pack + "/grades.xml")));
  }
}

}  // namespace

TEST(OurCourses, HaveAllTheirFiles) {
  inApp([] {
    std::set<std::string> kinds;
    std::size_t topics = 0, items = 0;
    int packs = 0;
    for (auto& entry : files::recursive_directory_iterator(web / "tallowin/co")) {
      if (entry.path().extension() != ".zip") continue;
      const std::string pack = entry.path().stem(), folder = "course" + std::to_string(++packs);
      files::copy_file(entry.path(), *fullPath(documents / "pack.zip"),
                       files::copy_options::overwrite_existing);
      unzip(documents / "pack.zip", documents / folder, [](bool isError) { EXPECT_FALSE(isError); });
      inside::settle();
      const std::string here = folder + "/" + pack;
      const auto course = parseXml(readFile(documents / (here + "/content_org.xml")).value_or(""));
      ASSERT_TRUE(course) << pack;
      const auto& all = course->child.at(0).child.at(0).child;
      topics = std::max(topics, all.size());
      for (auto& topic : all) {
        EXPECT_TRUE(fileExists(documents / (here + "/" + topic["icon"]))) << topic["name"];
        items = std::max(items, topic.child.size());
        for (auto& item : topic.child) {
          kinds.insert(item.name);
          checkItem(here, item);
        }
      }
    }
    EXPECT_EQ(packs, 5);
    // The app shows 8 topics or 8 items on a page. The longest lists of these courses need a second page.
    // `items` also counts two "redirect" items, which the app doesn't show.
    EXPECT_GT(topics, 8u);
    EXPECT_GT(items, 10u);
    EXPECT_EQ(kinds.size(), 6u);
  });
}
