#include "app/parse/incoming.h"

#include "app/EncryptionNDecryptionHandler.h"
#include "app/parse/copies.h"
#include "app/parse/parts.h"
#include "tests/engine/engine_test.h"

namespace app {

using Incoming = EngineTest;

TEST_F(Incoming, AProjectIsInstalledCompletelyOrNotAtAll) {
  const Path work = temporary / "work", own = documents / "mia_owls/lion";
  withEveryDiskFault(
      [&] {
        removeTree(documents / "mia_owls");
        for (auto file : {"arr.xml", "frame.xml", "mia.xml", "photo.png", "mia_global.db"})
          ASSERT_TRUE(writeFile(work / file, "new"));
        for (auto file : {"arr.xml", "frame.xml", "lion.xml", "unsaved_arr.xml"})
          ASSERT_TRUE(writeFile(own / file, "old"));
      },
      [&] {
        return installProject(work, {"mia", "lion"}, own, "lion");
      },
      [&](std::optional<bool> done) {
        const auto arr = readFile(own / "arr.xml");
        EXPECT_EQ(arr, done.value_or(arr == "new") ? "new" : "old");
        for (auto file : {"frame.xml", "lion.xml"}) EXPECT_EQ(readFile(own / file), arr);
        EXPECT_EQ(fileExists(own / "photo.png"), arr == "new");
        EXPECT_EQ(fileExists(own / "unsaved_arr.xml"), arr == "old");
        EXPECT_FALSE(fileExists(own / "mia_global.db"));
      });
}

TEST_F(Incoming, APackReplacesAllButTheChildsOwnWork) {
  const Path pack = temporary / "content_org", own = documents / "mia_owls";
  const std::pair<const char*, const char*> files[] = {
      {"content_org.xml", "new"}, {"icons/owl.png", "new"}, {"lion/arr.xml", "old"}};
  for (auto& [file, _] : files) ASSERT_TRUE(writeFile(own / file, "old"));
  EXPECT_FALSE(installPack(pack, own)) << "it has no folder";
  for (auto& [file, _] : files) ASSERT_TRUE(writeFile(pack / file, "new"));
  EXPECT_TRUE(installPack(pack, own));
  for (auto& [file, left] : files) EXPECT_EQ(readFile(own / file), left) << file;

  // The new version of a course replaces a pupil's project, unless the book file lion.xml says that she has
  // worked on it.
  usersessiondata = {{"userrole", "Student"}};
  for (auto& [begun, left] : {std::pair("true", "old"), {"false", "newer"}}) {
    ASSERT_TRUE(writeFile(own / "lion/lion.xml", "<book published=\""s + begun + "\"/>"));
    ASSERT_TRUE(writeFile(own / "lion/revision.txt", "from changes that she has discarded"));
    for (auto file : {"lion/arr.xml", "lion/lion.xml"}) ASSERT_TRUE(writeFile(pack / file, "newer"));
    EXPECT_TRUE(installPack(pack, own));
    EXPECT_EQ(readFile(own / "lion/arr.xml"), left);
  }
  usersessiondata = nullptr;
}

TEST_F(Incoming, AProjectIsPackedWithoutFolders) {
  const Path project = documents / "lion", archive = documents / "mia.zip";
  for (auto file : {"arr.xml", "photo.png", "voice.wav"}) ASSERT_TRUE(writeFile(project / file, file));
  auto packs = [&](const Path& folder) {
    std::optional<bool> told;
    [](Path folder, Path archive, std::optional<bool>& told) -> DetachedTask {
      Task<bool> packing = packProject(folder, archive, [](auto& file) { return file != "voice.wav"; });
      told = co_await packing;
    }(folder, archive, told);
    while (!told && waitForPosted(10s)) runPosted();
    return told;
  };
  ENDHandler = &desktopCipher;
  ASSERT_TRUE(writeFile(project / "arr.xml", ENDHandler->encryptedXml("<arr/>")));
  EXPECT_EQ(packs(project), true);
  ENDHandler = nullptr;
  unzip(archive, documents / "there", [](bool isError) { EXPECT_FALSE(isError); });
  while (pendingWork() > 0)
    if (waitForPosted(10s)) runPosted();
  EXPECT_EQ(listFolder(documents / "there").size(), 2);
  EXPECT_EQ(readFile(documents / "there/photo.png"), "photo.png");
  EXPECT_EQ(readFile(documents / "there/arr.xml"), "<arr/>");
  // If nothing can be packed, the older archive is deleted. Otherwise it would be mistaken for the new one.
  EXPECT_EQ(packs(documents / "nothing"), false);
  EXPECT_FALSE(fileExists(archive));
}

// An exception would end the sync, so that one such book would block the review of all others.
TEST_F(Incoming, ASubmittedBookMayContainInvalidText) {
  const Path unpacked = temporary / "book";
  ASSERT_TRUE(
      writeFile(unpacked / "Fox.xml",
                "<book><page><frame><obj type=\"feedback\" textstr=\"caf\xe9\"/></frame></page></book>"));
  const Json submitted = with("objectId", "fox", "bookXml", "https://web/x1-Fox.zip");
  EXPECT_EQ(ReviewCopy(submitted).replaceWith(unpacked, "", {"edith", "BooksCreated"}), ReviewCopy::taken);
  EXPECT_FALSE(ReviewCopy(submitted).hasUnsentCorrections());
}

TEST(ReviewedBook, HasTheNameOfTheFileInItsUrl) {
  const std::pair<std::string, std::string> addresses[] = {
      {"https://web/x1-Mine.zip", "x1-Mine"},
      {"https://web/x1-Mine.zip?/x2-Hers.zip", "x1-Mine"},
      {"https://web/x1-Mine.zip#/x2-Hers.zip", "x1-Mine"},
      {"https://web/...zip", ""},
      {"https://web/x1-\u00e9abc", ""},  // without the last four bytes, it isn't valid UTF-8
  };
  for (auto& [address, folder] : addresses)
    EXPECT_EQ(ReviewedBook(with("bookXml", address)).folder, folder) << address;
}

}  // namespace app
