// Closing a book: nothing stays on the screen, and the child's photos stay in the book.
#include "tests/app/reader/book.h"

using namespace engine;

namespace {

const Package onePage{{"coordinates.xml", oneSquareFrame}};

void addRecord(const std::string& isBookRated) {
  app::StorymintGlobalDb.run("INSERT INTO MyLibrary (objectId, isBookRated) VALUES ('tales', ?)",
                             {isBookRated});
}

}  // namespace

TEST(ClosingABook, AsksForARatingOnce) {
  Reading app(onePage, {.fromLibrary = true});
  app.run([] { app::registration = &app::readerDialogs; });
  app.run([] { addRecord("false"); });
  app.touch("Reader/assets/home.png");
  EXPECT_TRUE(app.shows("Reader/assets/registration/rate_page.png"));
  app.touch("Reader/assets/close_button.png");
  // The child hasn't rated the book, so it stays open, and she can turn its pages.
  app.turn();
  EXPECT_EQ(app.screen(), "Reader.simple_reader");

  app.touch("Reader/assets/home.png");
  app.touch("Reader/assets/registration/empty_star.png");
  app.touch("Reader/assets/registration/rate.png");
  EXPECT_EQ(app.screen(), "Reader.store_main");
  app.run([] { goTo("Reader.simple_reader"); });
  app.touch("Reader/assets/home.png");
  EXPECT_EQ(app.screen(), "Reader.store_main");
}

TEST(ClosingABook, PausesAutoPlayWhileAskingForARating) {
  Package book = onePage;
  book["coordinates.xml"] = R"(<b><p><f w="9" h="9"/><f w="9" h="9"/></p></b>)";
  book["output.xml"] =
      R"(<b><p><f><s><sound><e effectType="page" autoNextTimer="900"/></sound></s></f></p></b>)";
  Reading app(book, {.kind = "AutoPlayBooks", .fromLibrary = true});
  app.run([] { app::registration = &app::readerDialogs; });
  app.turn();
  app.touch("Reader/assets/home.png");
  app.advance(5s);
  app.touch("Reader/assets/close_button.png");
  EXPECT_EQ(app.page(), "Page:1");
  app.advance(600ms);
  EXPECT_EQ(app.page(), "Page:2");
}

TEST(ClosingABook, ByEscapeClosesTheRatingPageFirst) {
  Reading app(onePage, {.device = "Win32", .fromLibrary = true});
  app.run([] { app::registration = &app::readerDialogs; });
  app.advance(250ms);
  app.touch("Reader/assets/home.png");
  app.key("escape");
  EXPECT_EQ(app.screen(), "Reader.simple_reader");
  EXPECT_FALSE(app.find("Reader/assets/registration/rate_page.png"));
  app.key("escape");
  EXPECT_EQ(app.screen(), "Reader.store_main");
}

TEST(ClosingABook, AsksForNoRatingIfItDidNotOpen) {
  Reading app({{"coordinates.xml", "<b"}}, {.fromLibrary = true});
  app.run([] { app::registration = &app::readerDialogs; });
  app.run([] { addRecord("false"); });
  app.touch("Reader/assets/home.png");
  EXPECT_EQ(app.screen(), "Reader.store_main");
}

TEST(ClosingABook, ReturnsToTheCourse) {
  Reading app(onePage);
  const auto before = app.findAll().size();
  app.touch("Reader/assets/home.png");
  app.advance(30ms);
  app.touch("Reader/assets/home.png");  // a second tap
  EXPECT_EQ(app.screen(), "Reader.simple_reader");
  app.advance(30ms);
  EXPECT_EQ(app.screen(), "topic_contents_layout");
  EXPECT_LT(app.findAll().size(), before);
  app.run([] { goTo("Reader.simple_reader"); });
  app.advance(1s);
  EXPECT_EQ(app.screen(), "Reader.simple_reader");

  Reading desktop(onePage, {.device = "Win32"});
  // The reader starts to listen to keys after a short delay. Here it is closed before that, and must not
  // react to keys later.
  desktop.run([] { goTo("topic_contents_layout"); });
  desktop.advance(1s);
  desktop.run([] { goTo("menu"); });
  desktop.key("escape");
  EXPECT_EQ(desktop.screen(), "menu");
}

TEST(ClosingABook, KeepsUsedPhotosOnDiskErrors) {
  const std::string slot =
      R"(<i num="1" name="face" x="512.25" y="1" xScale="1" yScale="0.5" defaultImg="res/a&amp;b" )"
      R"(defaultX="1" defaultY="2" defaultScaleX="1" defaultScaleY="1"/>)";
  Package book{{"coordinates.xml", oneSquareFrame},
               {"output.xml", "<b><p><f/></p></b>"},
               {"image_data.xml", "<b><p><f>" + slot + slot + "</f></p></b>"}};
  for (auto name : {"face.png", "old.png", "new.png", "myImage.jpg", "p1_f1.wav"})
    book["recordings/"s + name] = "bytes";
  const std::string file = "caches/Tales/image_data.xml";
  auto names = [](App& app) {
    return app.run([](const Json&) -> Json { return listFolder(caches / "Tales/recordings"); });
  };

  for (int fault = 1, operations = 1; fault <= operations + 1; ++fault) {
    Reading app(book, {.kind = "MyFaceBooks"});
    // As if the child had chosen the photo new.png for the second slot.
    app.run([] { app::userImageData[0][0][1]["name"] = "new"; });
    app.settle();
    const int before = app.diskOperations();
    app.failDiskOperation(fault);
    app.run([] { goTo("topic_contents_layout"); });
    operations = app.diskOperations() - before;

    // Each photo that image_data.xml names exists.
    const auto left = names(app).get<Texts>();
    const auto xml = parseXml(app.read(file));
    ASSERT_TRUE(xml);
    for (auto& image : xml->child.at(0).child.at(0).child)
      EXPECT_TRUE(std::ranges::count(left, image["name"] + ".png"))
          << image["name"] << " after fault " << fault;
    if (fault <= operations) continue;
    EXPECT_EQ(left, (Texts{"face.png", "new.png", "p1_f1.wav"}));
    EXPECT_EQ(
        app.read(file),
        "<?xml version=\"1.0\" encoding=\"utf-8\" ?>\n<book>\n\t<page num=\"1\">\n\t\t<frame num=\"1\">\n"
        "\t\t\t<image num=\"1\" name=\"face\" x=\"512.25\" y=\"1\" xScale=\"1\" yScale=\"0.5\" "
        "defaultImg=\"res/a&#38;b\" "
        "defaultX=\"1\" defaultY=\"2\" defaultScaleX=\"1\" defaultScaleY=\"1\"/>\n"
        "\t\t\t<image num=\"1\" name=\"new\" x=\"512.25\" y=\"1\" xScale=\"1\" yScale=\"0.5\" "
        "defaultImg=\"res/a&#38;b\" "
        "defaultX=\"1\" defaultY=\"2\" defaultScaleX=\"1\" defaultScaleY=\"1\"/>\n"
        "\t\t</frame>\n\t</page>\n</book>");
  }

  for (auto noSlots : {"<b><p>", "<b/>"}) {
    book["image_data.xml"] = noSlots;
    Reading damaged(book, {.kind = "MyFaceBooks"});
    damaged.run([] { goTo("topic_contents_layout"); });
    EXPECT_EQ(names(damaged), (Texts{"face.png", "new.png", "old.png", "p1_f1.wav"})) << noSlots;
  }
}

TEST(ClosingABook, LeavesPagesOfTheOfflineEditionEncrypted) {
  Package book{{"coordinates.xml", "<b><p/><p/></b>"}};
  for (auto page : {"0", "1", "2"}) book["pages/page"s + page + ".jpge"] = "";
  Reading app(book, {.offline = true});
  auto decryptedPages = [&] {
    return app.run([](const Json&) -> Json {
      Texts names = listFolder(caches / "Tales/pages");
      std::erase_if(names, [](auto& name) { return name.ends_with("e"); });
      return names;
    });
  };
  app.run([] {
    for (auto page : {"0", "1", "2"})
      EXPECT_TRUE(
          writeFile(caches / ("Tales/pages/page"s + page + ".jpge"), encryptDes(dot(), setting("pageKey"))));
    goTo("topic_contents_layout");
  });
  app.run([] { goTo("Reader.simple_reader"); });
  EXPECT_EQ(decryptedPages(), Texts{"page0.jpg"});
  app.touch(1000, 600);
  app.advance(410ms);
  app.touch(1000, 600);
  app.advance(30ms);
  EXPECT_EQ(decryptedPages(), Texts{"page2.jpg"});
  app.run([] { goTo("topic_contents_layout"); });
  EXPECT_EQ(decryptedPages(), Texts{});
}
