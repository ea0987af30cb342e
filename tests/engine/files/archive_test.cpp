#include <sys/stat.h>
#include <zip.h>

#include "tests/engine/engine_test.h"

using namespace engine;

class Archives : public EngineTest {
 protected:
  struct Member {
    std::string name, text;
    int kind = S_IFREG;
  };

  void make(const std::string& archive, const std::vector<Member>& members) {
    zip_t* zip = zip_open((root / "caches" / archive).c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    for (auto& member : members) {
      auto index = member.name.ends_with('/')
                       ? zip_dir_add(zip, member.name.c_str(), 0)
                       : zip_file_add(zip, member.name.c_str(),
                                      zip_source_buffer(zip, member.text.data(), member.text.size(), 0), 0);
      zip_file_set_external_attributes(zip, index, 0, ZIP_OPSYS_UNIX, (member.kind | 0644) << 16);
    }
    ASSERT_EQ(zip_close(zip), 0);
  }

  static bool unpack(const std::string& archive, const Path& folder, MemberTest allow = {},
                     UnpackLimits limits = {}) {
    std::optional<bool> ok;
    unzip(
        caches / archive, folder, [&](bool isError) { ok = !isError; }, allow, limits);
    EXPECT_FALSE(ok);
    finishWork();
    return ok.value();
  }

  static bool pack(const std::string& archive, const Path& file, const std::string& as) {
    std::optional<bool> ok;
    addToZip(caches / archive, file, as, [&](bool isError) { ok = !isError; });
    finishWork();
    return ok.value();
  }
};

TEST_F(Archives, UnpackingMergesIntoExistingFolders) {
  make("book.zip", {{"lion/", ""}, {"lion/pages/page0.jpg", "cover"}, {"lion/output.xml", "new"}});
  ASSERT_TRUE(writeFile(documents / "lion/output.xml", "old") && writeFile(documents / "lion/mine", "mine"));
  EXPECT_TRUE(unpack("book.zip", documents / ""));
  EXPECT_EQ(readFile(documents / "lion/pages/page0.jpg"), "cover");
  EXPECT_EQ(readFile(documents / "lion/output.xml"), "new");
  EXPECT_EQ(readFile(documents / "lion/mine"), "mine");
  EXPECT_TRUE(unpack("book.zip", documents / "a/new/folder"));
  EXPECT_EQ(readFile(documents / "a/new/folder/lion/output.xml"), "new");
  EXPECT_EQ(unfinished(), 0);
}

TEST_F(Archives, UnpackingSkipsMacMetadata) {
  make("book.zip", {{".DS_Store", "notes"},
                    {"lion/.DS_Store", "notes"},
                    {"lion/._output.xml", "notes"},
                    {"lion/output.xml", "new"},
                    {"__MACOSX/lion/._output.xml", "notes"}});
  EXPECT_TRUE(unpack("book.zip", documents / "", [](auto name) { return name.starts_with("lion/"); }));
  EXPECT_EQ(listFolder(documents / ""), std::vector{"lion"s});
  EXPECT_EQ(listFolder(documents / "lion"), std::vector{"output.xml"s});
}

TEST_F(Archives, UnpackingKeepsAFolderThatWasJustCreated) {
  make("book.zip", {{"lion/pages/page0.jpg", "cover"}});
  static std::string lion;
  static std::optional<unsigned long> created;
  lion = root / "documents/lion";
  created.reset();
  setFaultInjector([](std::string_view what, std::string_view path) {
    struct stat folder;
    if (what == "rename" && path == lion && !created && mkdir(lion.c_str(), 0777) == 0 &&
        stat(lion.c_str(), &folder) == 0)
      created = folder.st_ino;
    return Fault::none;
  });
  EXPECT_TRUE(unpack("book.zip", documents / ""));
  setFaultInjector(nullptr);
  struct stat folder;
  ASSERT_EQ(stat(lion.c_str(), &folder), 0);
  // The folder that was created during the unpacking still exists. If unpacking replaced this folder, files
  // that are being written to it would be lost.
  EXPECT_EQ(folder.st_ino, created);
  EXPECT_EQ(readFile(documents / "lion/pages/page0.jpg"), "cover");
}

TEST_F(Archives, UnpackingRefusesUnsafeMembers) {
  std::filesystem::create_directories(root / "outside");
  ASSERT_TRUE(makeFolder(documents / "books"));
  std::filesystem::create_directory_symlink(root / "outside", root / "documents/books/link");
  std::vector<Member> bad{{"../evil", "x"},   {"/evil", "x"},   {"a/../../evil", "x"},
                          {"..\\evil", "x"},  {"a//evil", "x"}, {"evil", "/etc", S_IFLNK},
                          {"link/evil", "x"}, {"refused", "x"}};
  for (auto& member : bad) {
    make("bad.zip", {{"good", "good"}, member});
    EXPECT_FALSE(unpack("bad.zip", documents / "books", [](auto name) { return name != "refused"; }))
        << member.name;
    EXPECT_EQ(listFolder(documents / "books"), std::vector{"link"s}) << member.name;
  }
  EXPECT_TRUE(std::filesystem::is_empty(root / "outside"));
  EXPECT_EQ(log.size(), bad.size());
  EXPECT_EQ(unfinished(), 0);
}

TEST_F(Archives, ADamagedArchiveLeavesNothing) {
  make("cut.zip", {{"page", std::string(1000, 'a')}, {"page2", "b"}});
  auto bytes = *readFile(caches / "cut.zip");
  bytes[40] ^= 1;  // inside the first member
  ASSERT_TRUE(writeFile(caches / "cut.zip", bytes) && writeFile(caches / "no.zip", "<html>Not found</html>"));
  for (auto name : {"cut.zip", "no.zip", "missing.zip"})
    EXPECT_FALSE(unpack(name, documents / "book")) << name;
  EXPECT_FALSE(folderExists(documents / "book"));
  EXPECT_EQ(log.size(), 3u);
}

TEST_F(Archives, UnpackingIsAtomic) {
  make("book.zip", {{"lion/page", "new"}, {"lion/output.xml", "new"}, {"top", "new"}});
  // A new folder appears in one step, even if the process dies.
  withEveryDiskFault([&] { removeTree(documents / "book"); },
                     [&] { return unpack("book.zip", documents / "book"); },
                     [&](std::optional<bool> done) {
                       auto page = fileExists(documents / "book/lion/page");
                       EXPECT_EQ(fileExists(documents / "book/top"), page);
                       EXPECT_EQ(folderExists(documents / "book"), page);
                       if (done) {
                         EXPECT_EQ(page, *done);
                       }
                     });
  // In an existing folder a failure restores the old files, and each file is complete at any time.
  withEveryDiskFault(
      [&] {
        removeTree(documents / "book");
        ASSERT_TRUE(writeFile(documents / "book/lion/output.xml", "old") &&
                    writeFile(documents / "book/top", "old"));
      },
      [&] { return unpack("book.zip", documents / "book"); },
      [&](std::optional<bool> done) {
        auto first = readFile(documents / "book/lion/output.xml"), last = readFile(documents / "book/top");
        ASSERT_TRUE((first == "new" || first == "old") && (last == "new" || last == "old"));
        if (!done) return;
        EXPECT_EQ(first, *done ? "new" : "old");
        EXPECT_EQ(last, first);
        EXPECT_EQ(fileExists(documents / "book/lion/page"), *done);
      });
}

TEST_F(Archives, PackingAddsAndReplacesFiles) {
  ASSERT_TRUE(writeFile(documents / "a.xml", "first") && writeFile(documents / "b.xml", "second"));
  int errors = 0;
  for (auto& [file, as] : {std::pair("a.xml", "lion/a.xml"), {"b.xml", "b.xml"}, {"b.xml", "lion/a.xml"}})
    addToZip(caches / "new.zip", documents / file, as, [&](bool isError) { errors += isError; });
  finishWork();
  EXPECT_EQ(errors, 0);
  EXPECT_TRUE(unpack("new.zip", documents / "out"));
  EXPECT_EQ(readFile(documents / "out/b.xml"), "second");
  EXPECT_EQ(listFolder(documents / "out/lion"), std::vector{"a.xml"s});

  auto before = readFile(caches / "new.zip");
  EXPECT_FALSE(pack("new.zip", documents / "missing", "c"));
  EXPECT_FALSE(pack("new.zip", documents / "a.xml", "../c"));
  EXPECT_EQ(readFile(caches / "new.zip"), before);
  EXPECT_EQ(unfinished(), 0);
}

TEST_F(Archives, PackingIsAtomic) {
  ASSERT_TRUE(writeFile(documents / "page", "page"));
  withEveryDiskFault(
      [&] {
        make("book.zip", {{"old", "old"}});
      },
      [&] { return pack("book.zip", documents / "page", "page"); },
      [&](std::optional<bool> done) {
        removeTree(documents / "out");
        ASSERT_TRUE(unpack("book.zip", documents / "out"));
        EXPECT_EQ(readFile(documents / "out/old"), "old");
        if (done) {
          EXPECT_EQ(fileExists(documents / "out/page"), *done);
        }
      });
}

TEST_F(Archives, PackingFailsIfTheArchiveCantBeRead) {
  ASSERT_TRUE(writeFile(documents / "page", "page"));
  std::filesystem::create_symlink("book.zip", root / "caches/book.zip");  // links to itself
  EXPECT_FALSE(pack("book.zip", documents / "page", "page")) << "a new archive would lose the other pages";
}

TEST_F(Archives, UnpackingStopsAtItsLimits) {
  make("large.zip", {{"zeros", std::string(1'000'000, '0')}});
  make("many.zip", {{"a", ""}, {"b", ""}, {"c", ""}});
  make("deep.zip", {{"1/2/3/4/5", ""}});
  struct {
    const char* archive;
    UnpackLimits enough, tooLittle;
  } cases[] = {{"large.zip", {.bytes = 1'000'000}, {.bytes = 999'999}},
               {"many.zip", {.members = 3}, {.members = 2}},
               {"deep.zip", {.depth = 5}, {.depth = 4}}};
  for (auto& [archive, enough, tooLittle] : cases) {
    EXPECT_FALSE(unpack(archive, documents / "into", {}, tooLittle)) << archive;
    EXPECT_FALSE(folderExists(documents / "into"));
    EXPECT_TRUE(unpack(archive, documents / "into", {}, enough)) << archive;
    removeTree(documents / "into");
  }
}
