#include "app/parse/arrivals.h"

#include "app/parse/inside.h"
#include "tests/engine/lower.h"

namespace app {

using Arriving = Lower;

TEST_F(Arriving, AProjectIsTakenWholeOrNotAtAll) {
  const Path work = temporary / "work", own = documents / "mia_owls/lion";
  withEveryFault(
      [&] {
        removeTree(documents / "mia_owls");
        for (auto file : {"arr.xml", "frame.xml", "mia.xml", "photo.png", "mia_global.db"})
          ASSERT_TRUE(writeFile(work / file, "new"));
        for (auto file : {"arr.xml", "frame.xml", "lion.xml"}) ASSERT_TRUE(writeFile(own / file, "old"));
      },
      [&] {
        return takeProject(work, {"mia", "lion"}, own, "lion");
      },
      [&](std::optional<bool> done) {
        const auto arr = readFile(own / "arr.xml");
        EXPECT_EQ(arr, done.value_or(arr == "new") ? "new" : "old");
        for (auto file : {"frame.xml", "lion.xml"}) EXPECT_EQ(readFile(own / file), arr);
        EXPECT_EQ(fileExists(own / "photo.png"), arr == "new");
        EXPECT_FALSE(fileExists(own / "mia_global.db"));
      });
}

TEST_F(Arriving, APackWithoutItsFolderIsNone) {
  ASSERT_TRUE(writeFile(documents / "mia_owls/content_org.xml", "old"));
  EXPECT_FALSE(takePack(temporary / "content_org", documents / "mia_owls"));
  ASSERT_TRUE(writeFile(temporary / "content_org/content_org.xml", "new"));
  EXPECT_TRUE(takePack(temporary / "content_org", documents / "mia_owls"));
  EXPECT_EQ(readFile(documents / "mia_owls/content_org.xml"), "new");
}

TEST(ReviewedBook, IsCalledAsTheFileThatItsAddressNames) {
  const std::pair<std::string, std::string> addresses[] = {
      {"https://web/x1-Mine.zip", "x1-Mine"},
      {"https://web/x1-Mine.zip?/x2-Hers.zip", "x1-Mine"},
      {"https://web/x1-Mine.zip#/x2-Hers.zip", "x1-Mine"},
      {"https://web/...zip", ""},
  };
  for (auto& [address, folder] : addresses)
    EXPECT_EQ(ReviewedBook(with("bookXml", address)).folder, folder) << address;
}

}  // namespace app
