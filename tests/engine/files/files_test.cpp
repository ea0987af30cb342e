#include <fcntl.h>
#include <unistd.h>

#include <future>

#include "engine/files/disk.h"
#include "tests/engine/engine_test.h"

using namespace engine;

// Simulates a memory card, which has no hard links.
static bool isMemoryCard = false;
extern "C" int link(const char* from, const char* to) noexcept {
  if (!isMemoryCard) return linkat(AT_FDCWD, from, AT_FDCWD, to, 0);
  errno = EPERM;
  return -1;
}

class Files : public EngineTest {};

TEST_F(Files, WritesReadsListsCopiesAndRemoves) {
  Bytes bytes = "a\0b\r\n\xff"s;
  ASSERT_TRUE(writeFile(documents / "Project/anna/book.xml", bytes));
  EXPECT_EQ(readFile(documents / "Project/anna/book.xml"), bytes);
  EXPECT_TRUE(copyFile(documents / "Project/anna/book.xml", caches / "Z"));
  EXPECT_TRUE(writeFile(caches / "a", ""));
  EXPECT_TRUE(makeFolder(caches / "\xc3\xa4"));
  EXPECT_EQ(listFolder(caches / ""), (std::vector<std::string>{"Z", "a", "\xc3\xa4"}));
  EXPECT_EQ(readFile(caches / "Z"), bytes);
  EXPECT_EQ(fileInfo(caches / "Z")->size, 6u);
  EXPECT_TRUE(folderExists(caches / "\xc3\xa4") && !fileExists(caches / "\xc3\xa4") &&
              fileExists(caches / "a"));
  EXPECT_TRUE(log.empty());

  EXPECT_FALSE(removeFile(caches / "missing"));
  EXPECT_TRUE(log.empty());
  EXPECT_FALSE(removeFolder(documents / "Project"));
  EXPECT_FALSE(removeFile(documents / "Project"));
  EXPECT_FALSE(readFile(caches / "missing"));
  EXPECT_EQ(log, (std::vector<std::string>{"Can't remove documents/Project: Directory not empty",
                                           "Can't remove documents/Project: Is a directory",
                                           "Can't read caches/missing: No such file or directory"}));
  EXPECT_TRUE(removeTree(documents / "Project"));
  EXPECT_TRUE(listFolder(documents / "").empty());
}

TEST_F(Files, ARenameReplacesAFileOrAnEmptyFolderOnly) {
  ASSERT_TRUE(writeFile(documents / "new/page", "new") && writeFile(documents / "full/page", "old"));
  ASSERT_TRUE(makeFolder(documents / "empty") && writeFile(documents / "file", "file"));
  EXPECT_FALSE(renamePath(documents / "new", documents / "full"));
  EXPECT_EQ(readFile(documents / "full/page"), "old");
  EXPECT_TRUE(renamePath(documents / "new", documents / "empty"));
  EXPECT_TRUE(renamePath(documents / "file", documents / "empty/page"));
  EXPECT_EQ(readFile(documents / "empty/page"), "file");
}

TEST_F(Files, APathStaysInItsBaseFolder) {
  ASSERT_TRUE(writeFile(documents / "a/b", "b"));
  EXPECT_EQ(readFile(documents / "./a//b"), "b");
  for (auto& name : {"../caches/x"s, "a/../../x"s, "a/.."s, "/tmp/x"s, "a\0b"s}) {
    log.clear();
    EXPECT_FALSE(writeFile(documents / name, "x"));
    EXPECT_FALSE(fullPath(documents / name));
    EXPECT_EQ(log.size(), 2u) << name;
  }
  EXPECT_FALSE(writeFile("assets/x.png", "x"));  // the resources are read only
  EXPECT_FALSE(removeTree(documents / ""));      // an empty name doesn't delete the base folder
  EXPECT_EQ(readFile(documents / "a/b"), "b");
  EXPECT_TRUE(isPathPart("My book.v2") && isPathPart("..."));
  for (auto part : {"", ".", "..", "a/b", "a\\b", "a\nb"}) EXPECT_FALSE(isPathPart(part)) << part;
}

TEST_F(Files, RemovingATreeDoesNotFollowLinks) {
  ASSERT_TRUE(writeFile(documents / "kept/page", "kept") && makeFolder(documents / "tree"));
  std::filesystem::create_symlink(root / "documents/kept", root / "documents/tree/link");
  EXPECT_TRUE(removeTree(documents / "tree"));
  EXPECT_EQ(readFile(documents / "kept/page"), "kept");
}

TEST_F(Files, WritesAreAtomic) {
  auto file = documents / "Project/anna/book.xml";
  for (std::optional<Bytes> old : {std::optional("old"s), std::optional<Bytes>()}) {
    withEveryDiskFault(
        [&] {
          removeTree(documents / "Project");
          ASSERT_TRUE(!old || writeFile(file, *old));
        },
        [&] { return writeFile(file, "the new book"); },
        [&](std::optional<bool> done) {
          auto left = readFileIfExists(file);
          if (done) {
            EXPECT_EQ(left, *done ? std::optional("the new book"s) : old);
          } else {
            EXPECT_TRUE(left == old || left == "the new book");
          }
        });
  }
}

TEST_F(Files, TheAppsFoldersFollowTheDesktop) {
  EXPECT_EQ(inChild([] {
              unsetenv("XDG_DATA_HOME");
              setenv("XDG_CONFIG_HOME", "/settings", 1);
              setenv("HOME", "/home/anna", 1);
              return dataHome() == "/home/anna/.local/share/storymint" &&
                     settingsHome() == "/settings/storymint";
            }),
            1);
}

// Another process may be using the same folders, also on another computer.
TEST_F(Files, AStartKeepsUnfinishedFilesOfRunningProcesses) {
  std::filesystem::path others;
  for (auto& folder : std::filesystem::directory_iterator(root / "documents/.unfinished"))
    others = folder.path();
  const auto elsewhere = root / "documents/.unfinished/another computer@abcdef";
  std::filesystem::create_directory(elsewhere);
  int code = inChild([&] {
    setFolders({.documents = root / "documents"});
    return 0;
  });
  EXPECT_EQ(code, 0);
  EXPECT_TRUE(std::filesystem::exists(others) && std::filesystem::exists(elsewhere));
}

TEST_F(Files, AHardLinkNeverReplacesAFile) {
  ASSERT_TRUE(writeFile(documents / "fox", "fox") && writeFile(documents / "owl", "owl"));
  EXPECT_FALSE(disk::link(fullPath(documents / "fox").value(), fullPath(documents / "owl").value()));
  EXPECT_EQ(readFile(documents / "owl"), "owl");
}

TEST_F(Files, SeveralFilesChangeAtomically) {
  auto book = [](const char* file) { return readFile(documents / ("book/"s + file)).value_or("none"); };
  for (bool isCard : {false, true}) {
    isMemoryCard = isCard;
    withEveryDiskFault(
        [&] {
          removeTree(documents / "book");
          ASSERT_TRUE(writeFile(documents / "book/arr", "old") &&
                      writeFile(documents / "book/picture", "old"));
          ASSERT_TRUE(writeFile(documents / "arrived", "new"));
        },
        [] {
          return replaceFiles({{.file = documents / "book/arr", .bytes = "new"},
                               {.file = documents / "book/pages/frame", .from = documents / "arrived"},
                               {.file = documents / "book/picture"}});
        },
        [&](std::optional<bool> done) {
          std::string state = book("arr") + " " + book("pages/frame") + " " + book("picture");
          EXPECT_TRUE(state == "new new none" || state == "old none old") << state;
          EXPECT_EQ(state == "new new none", done.value_or(state.starts_with("new")));
          EXPECT_EQ(readFile(documents / "arrived"), "new");
        });
  }
  isMemoryCard = false;
  EXPECT_FALSE(
      replaceFiles({{.file = documents / "a", .bytes = "a"}, {.file = documents / "../b", .bytes = "b"}}));
  EXPECT_FALSE(fileExists(documents / "a"));
}

// On a network disk, another computer that starts at the same moment doesn't see that this one is at work.
TEST_F(Files, TwoComputersMayCompleteTheSameChange) {
  ASSERT_TRUE(writeFile(documents / "old", "old"));
  setFaultInjector([](std::string_view, std::string_view path) {
    const std::string base = fullPath(documents / "").value(), unfinished = base + "/.unfinished";
    if (path != base + "/old") return Fault::none;
    setFaultInjector(nullptr);
    for (auto& name : disk::list(unfinished))
      if (name.starts_with("finish-")) disk::recoverReplacement(unfinished + "/" + name, base);
    return Fault::none;
  });
  EXPECT_TRUE(replaceFiles({{.file = documents / "old"}, {.file = documents / "new", .bytes = "new"}}));
  EXPECT_EQ(listFolder(documents / ""), std::vector{"new"s});
}

TEST_F(Files, AnAppWaitsForItsDisk) {
  const auto folder = root / "home";
  std::filesystem::create_symlink(folder, folder);  // fails with an error of its own, as a network disk does
  auto back = std::async(std::launch::async, [&] {
    std::this_thread::sleep_for(300ms);
    std::filesystem::remove(folder);
  });
  waitForDisk({root, folder});
  EXPECT_EQ(back.wait_for(0s), std::future_status::ready);
  waitForDisk({folder});  // a folder that doesn't exist yet
}
