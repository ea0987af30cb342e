#include "engine/data/settings.h"

#include <sys/stat.h>

#include <fstream>
#include <future>

#include "engine/net/services.h"
#include "tests/engine/engine_test.h"

using namespace engine;

class Settings : public EngineTest {
 protected:
  std::string file = root / "config/storymint/settings.json";

  int mode(const std::string& path) {
    struct stat info;
    return stat(path.c_str(), &info) == 0 ? info.st_mode & 0777 : 0;
  }
};

TEST_F(Settings, TheFirstStartCreatesTheDevicesKeys) {
  ASSERT_TRUE(openSettings(file));
  EXPECT_EQ(setting("sessionFileKey").size(), 14u);
  EXPECT_EQ(setting("desktopXmlKey").size(), 19u);
  EXPECT_EQ(setting("librarySessionKey").size(), 13u);
  EXPECT_EQ(mode(file), 0600);
  EXPECT_EQ(mode(root / "config/storymint"), 0700);

  auto key = setting("desktopXmlKey");
  ASSERT_TRUE(changeSettings({{"pageKey", "1234567890123"}, {"ftpPort", 2121}}));
  ASSERT_TRUE(openSettings(file));
  EXPECT_EQ(setting("desktopXmlKey"), key);
  EXPECT_EQ(setting("pageKey"), "1234567890123");
  EXPECT_EQ(setting("ftpPort"), "2121");
  EXPECT_EQ(setting("unknown"), "");
  EXPECT_TRUE(log.empty());
}

TEST_F(Settings, ADamagedFileIsRenamed) {
  for (auto& [damaged, aside] : {std::pair("{\"pageKey\": \"12", ".damaged"), {"", ".damaged2"}}) {
    std::filesystem::create_directories(root / "config/storymint");
    std::ofstream(file) << damaged;
    ASSERT_TRUE(openSettings(file));
    EXPECT_EQ(setting("sessionFileKey").size(), 14u);
    EXPECT_EQ(log.back(), "The settings file is damaged. It is kept as " + file + aside);
    EXPECT_EQ(std::filesystem::file_size(file + aside), std::string(damaged).size());
  }
}

TEST_F(Settings, AnUnreadableFileIsRenamed) {
  std::filesystem::create_directories(root / "config/storymint");
  std::filesystem::create_symlink("/proc/self/mem", file);  // fails like a bad block on the disk
  ASSERT_TRUE(openSettings(file));
  EXPECT_EQ(setting("sessionFileKey").size(), 14u);
  EXPECT_TRUE(std::filesystem::is_symlink(file + ".damaged"));
}

TEST_F(Settings, AReadOnlyFileIsUsedAsItIs) {
  std::filesystem::create_directories(root / "config/storymint");
  for (
      const char* own :
      {R"({"applicationId": "lion:443", "sessionFileKey": "a", "desktopXmlKey": "b", "librarySessionKey": "c"})",
       R"({"applicationId": "lion:443"})"}) {
    std::ofstream(file) << own;
    for (auto& folder : {root, root / "config", root / "config/storymint"})
      std::filesystem::permissions(folder, std::filesystem::perms(0555));
    EXPECT_EQ(inChild([&] {
                if (getuid() == 0 && setuid(65534) != 0) return 1;
                return openSettings(file) && setting("applicationId") == "lion:443" ? 0 : 2;
              }),
              0)
        << own;
    for (auto& folder : {root, root / "config", root / "config/storymint"})
      std::filesystem::permissions(folder, std::filesystem::perms(0755));
  }
}

TEST_F(Settings, TheSchoolsSettingsHavePrecedence) {
  ASSERT_TRUE(openSettings(file));
  ASSERT_TRUE(changeSettings({{"applicationId", "127.0.0.1:1"}, {"localServices", "true"}}));
  const std::string school = root / "config/storymint/school.json", key = setting("sessionFileKey");
  for (std::string host : {"lion:443", "tiger:443"}) {  // the second school.json has a new address
    std::ofstream(school) << Json{{"applicationId", host}, {"localServices", "false"}};
    ASSERT_TRUE(openSettings(file));
    EXPECT_EQ(setting("applicationId"), host);
    EXPECT_EQ(setting("localServices"), "false");
    EXPECT_EQ(setting("sessionFileKey"), key);
    ASSERT_TRUE(changeSettings({{"pageKey", host}}));
  }
  std::ofstream(school) << "{\"applicationId\": ";
  ASSERT_TRUE(openSettings(file));
  EXPECT_EQ(log.back(), school + " can't be read. Copy it there again.");
  const std::string folder = root / "config/storymint";
  EXPECT_EQ(setting("unreadableSettings"), folder);
  EXPECT_FALSE(findServices({})) << "starts no local services instead of the school's";
  std::filesystem::remove(school);
  ASSERT_TRUE(openSettings(file));
  EXPECT_EQ(setting("unreadableSettings"), "");
  EXPECT_EQ(setting("applicationId"), "127.0.0.1:1");
  EXPECT_EQ(setting("pageKey"), "tiger:443");

  std::filesystem::remove_all(folder);
  // If the settings folder is missing, copying school.json to it creates a file with the folder's name.
  std::ofstream(folder.c_str()) << "{}";
  EXPECT_FALSE(openSettings(file));
  EXPECT_EQ(setting("unreadableSettings"), folder);
}

TEST_F(Settings, ChangesAreAtomic) {
  withEveryDiskFault(
      [&] {
        ASSERT_TRUE(openSettings(file) && changeSettings({{"pageKey", "old"}}));
      },
      [&] {
        bool done = changeSettings({{"pageKey", "new"}});
        return done && setting("pageKey") == "new";
      },
      [&](std::optional<bool> done) {
        ASSERT_TRUE(openSettings(file));
        auto left = setting("pageKey");
        if (done) {
          EXPECT_EQ(left, *done ? "new" : "old");
        } else {
          EXPECT_TRUE(left == "old" || left == "new");
        }
      });
}

// If the app is started twice, both windows store the services' settings at the same moment.
TEST_F(Settings, CanBeChangedByTwoAppsAtOnce) {
  ASSERT_TRUE(openSettings(file));
  const auto change = [&] {
    return inChild([] {
      for (int i = 0; i < 50; ++i)
        if (!changeSettings({{"pageKey", i}})) return 1;
      return 0;
    });
  };
  auto other = std::async(std::launch::async, change);
  EXPECT_EQ(change(), 0);
  EXPECT_EQ(other.get(), 0);
}
