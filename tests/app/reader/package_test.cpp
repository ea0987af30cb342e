// The files of a book: parsing, protection against paths out of the book, and encryption.
#include "app/Reader/convertXml.h"
#include "app/Reader/decryptfile.h"
#include "app/creator/decryptfile.h"
#include "tests/app/reader/book.h"

using namespace app;

TEST(BookPackage, ListsPagesFramesAndSegments) {
  inApp([] {
    folderName = "Tales";
    ASSERT_TRUE(writeFile(caches / "Tales/output.xml", R"(<?xml version="1.0"?><b><p/><p><f>
      <s><w text="a &amp; b" start="1" x="2"><e pngName="1" delay="3"/><e pngName="2"><rect x="1"/></e></w>
         <snd sndname="1.mp3" snddelay="400"><e effectName="one"/><e effectName="two"/></snd></s>
      <s><snd/></s><s/></f></p></b>)"));
    auto pages = Reader::convertOutputXmlToArray("output");
    ASSERT_TRUE(pages && pages->size() == 3 && (*pages)[0].empty() && (*pages)[1].empty());
    auto& segments = (*pages)[2].at(0);
    ASSERT_EQ(segments.size(), 3u);
    auto& word = segments[0].words.at(0);
    EXPECT_EQ(word.text, "a & b");
    EXPECT_TRUE(word.start_at == 1 && !word.end_at && word.x == 2);
    EXPECT_TRUE(word.effect["pngName"] == "2" && word.effect.has("delay") &&
                word.effect.list("rectArr").size() == 1);
    EXPECT_TRUE(segments[0].sound.snddelay == 400ms && segments[0].sound.effects.size() == 2);
    EXPECT_TRUE(segments[1].words.empty() && segments[2].words.empty());
    EXPECT_FALSE(Reader::convertXmlToArray("coordinates"));
  });
}

TEST(BookPackage, RefusesPathsOutsideOfTheBook) {
  inApp([] {
    folderName = "Tales";
    for (auto [name, file] : {std::pair("sounds/a.mp3", "Tales/sounds/a.mp3"),
                              {"./a/../b.png", "Tales/b.png"},
                              {"/b.png", "Tales/b.png"},
                              {"../Other/a.mp3", ""},
                              {"a/../../a.mp3", ""},
                              {"..", ""},
                              {"", ""}})
      EXPECT_EQ(Reader::bookFile(name).name, file) << name;
  });
}

TEST(PageCipher, RestoresEveryByteOrChangesNothing) {
  inApp([] {
    using namespace creator::decryptfile;
    for (auto [size, encryptedSize] : {std::pair(0, 8), {7, 8}, {8, 16}, {9, 16}, {300'001, 300'008}}) {
      Bytes plain(size, 'x');
      ASSERT_TRUE(writeFile(documents / "a.png", plain) && encryptFile("a.png", "a.pnge"));
      EXPECT_EQ(readFile(documents / "a.pnge")->size(), std::size_t(encryptedSize));
      ASSERT_TRUE(decryptFile("a.pnge", "b.png"));
      EXPECT_EQ(readFile(documents / "b.png"), plain);
    }
    EXPECT_FALSE(decryptZip("a.png", "b.png"));  // it isn't encrypted
    EXPECT_TRUE(fileExists(documents / "a.png") && readFile(documents / "b.png")->size() == 300'001);
    EXPECT_FALSE(encryptZip("none", "c"));
    EXPECT_FALSE(fileExists(documents / "c"));
    EXPECT_TRUE(copyFile(documents / "a.pnge", documents / "same"));
    EXPECT_TRUE(decryptZip("same", "./same") && decryptZip("a.pnge", "c"));
    EXPECT_TRUE(fileExists(documents / "same") && !fileExists(documents / "a.pnge"));

    // These two functions use different base folders, so the second one doesn't find the encrypted file.
    ASSERT_TRUE(Reader::decryptfile::encryptFile("b.png", "b.pnge"));
    EXPECT_FALSE(Reader::decryptfile::decryptFile("b.pnge", "b.png"));
  });
}
