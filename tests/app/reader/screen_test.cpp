// Turning pages, opening frames, and the controls.
#include "engine/paint/surface.h"
#include "tests/app/reader/book.h"

using namespace engine;

namespace {

const Package threePages{{"coordinates.xml", R"(<b>
  <p><f x="10" y="10" w="497" h="497"/><f x="517" y="10" w="497" h="497"/></p>
  <p/>
  <p><f x="10" y="10" w="1004" h="497"/><f x="10" y="517" w="0" h="497"/><f x="100" y="700" w="300" h="200"/></p></b>)"}};

std::string arrows(App& app) { return (app.shows("prev") ? "<"s : ""s) + (app.shows("next") ? ">" : ""); }

}  // namespace

TEST(ReadingScreen, ZoomsIntoAFrame) {
  Reading app(threePages);
  app.openFrame(250, 100);
  app.advance(400ms);
  auto scale = [&] { return app.run([](const Json&) -> Json { return app::pageScale; }).get<double>(); };
  const double first = scale();
  EXPECT_DOUBLE_EQ(first, 684 / 497.0);
  ObjectSnapshot page = app.find("page");
  EXPECT_NEAR(page.x, 154.92, 0.01);
  EXPECT_NEAR(page.y, -15.08, 0.01);
  EXPECT_EQ(page.xScale, first);
  EXPECT_EQ(app.opening(), std::pair(170, 854));

  app.doubleTap(250, 100);
  app.advance(400ms);
  EXPECT_EQ(app.page(), "closed");
  app.doubleTap(250, 100);
  app.advance(400ms);
  EXPECT_NE(scale(), first);
  EXPECT_NEAR(scale(), first, 0.00001);

  // A small frame is enlarged by 2.5 at most. It isn't centred, because the reader positions frames with
  // offsets that only fit the usual sizes.
  app.doubleTap(250, 100);
  app.turn(2);
  app.doubleTap(170 + (100 + 150) * 0.668, (700 + 100) * 0.668);
  app.advance(400ms);
  EXPECT_NEAR(scale(), 2.5, 0.0001);
  page = app.find("page");
  EXPECT_NEAR(page.x + (100 + 150) * scale(), 895, 0.5);
  EXPECT_NEAR(page.y + (700 + 100) * scale(), 725, 0.5);
}

TEST(ReadingScreen, ShowsTheStillPictureWhileNoFrameIsOpen) {
  Package book = threePages;
  book["output.xml"] = "<b><p><f/><f/></p><p/><p/></b>";
  for (auto page : {"page0", "page1", "page1_still"}) book["pages/"s + page + ".jpg"] = dot();
  Reading app(book);
  auto shown = [&] {
    const std::string file = app.find("page").content;
    return file.substr(file.rfind('/') + 1);
  };
  app.turn();
  EXPECT_EQ(shown(), "page1_still.jpg");
  for (auto expected : {"page1.jpg", "page1_still.jpg"}) {
    app.doubleTap(700, 500);
    app.advance(400ms);
    EXPECT_EQ(shown(), expected);
  }
}

// Returns a book whose pages are photos of this size, as schools can make it.
static Package photos(int width, int height, const std::string& frame) {
  Package book{{"coordinates.xml", "<b><p>" + frame + "</p><p>" + frame + "</p></b>"}};
  for (auto page : {"0", "1", "2"})
    book["pages/page"s + page + ".png"] =
        pngOf({width, height, std::vector<std::uint32_t>(std::size_t(width) * height)});
  return book;
}

TEST(ReadingScreen, FitsAPhotoBetweenTheArrows) {
  Reading app(photos(1600, 900, R"(<f x="0" y="0" w="1600" h="900"/>)"));
  app.turn();
  const Box whole = app.find("page").bounds;
  EXPECT_NEAR(whole.left, 50, 0.1);
  EXPECT_NEAR(whole.top + whole.bottom, canvasHeight, 0.1) << "the curtains need a centred page";
  app.doubleTap();
  app.advance(400ms);
  const Box open = app.find("page").bounds;
  EXPECT_NEAR(open.left + open.right, canvasWidth, 0.1);
  EXPECT_NEAR(open.top + open.bottom, canvasHeight, 0.1);
  app.turn();
  EXPECT_EQ(app.page(), "Page:2");
}

TEST(ReadingScreen, IgnoresARestingThumbOnAFrameLargerThanItsPhoto) {
  Reading app(photos(800, 600, R"(<f x="10" y="10" w="1004" h="1004"/>)"));
  app.turn();
  for (auto [time, next] : {std::pair(2000ms, "page1.png"), {100ms, "page2.png"}}) {
    app.finger(7, Phase::began, 1000, 500);
    app.advance(time);
    app.finger(7, Phase::ended, 1000, 500);
    app.advance(600ms);
    EXPECT_TRUE(app.find("page").content.ends_with(next)) << app.find("page").content;
  }
}

TEST(ReadingScreen, StepsThroughFramesAndPages) {
  Reading app(threePages);
  app.openFrame(250, 100);
  app.drag({{600, 400}, {300, 400}}, 50ms);  // a swipe on the frame itself
  app.advance(1s);
  EXPECT_EQ(app.page(), "Page:2");
  app.turn();  // the second page has no frames
  EXPECT_EQ(app.page(), "closed");
  app.turn();
  app.doubleTap(512, 100);
  EXPECT_EQ(app.page(), "Page:3");
  app.turn();  // a frame without a size is skipped
  EXPECT_EQ(app.page(), "Page:5");
  EXPECT_EQ(arrows(app), "<");
  app.turn();  // does nothing at the end of the book
  EXPECT_EQ(app.page(), "Page:5");
  app.turn(-2);
  EXPECT_EQ(app.page(), "closed");
  app.turn(-2);
  EXPECT_EQ(arrows(app), ">");  // on the cover

  struct {
    const char* way;
    double from, to;
    bool turns;
  } fingers[] = {{"too short a swipe", 150, 100, false},
                 {"a swipe", 151, 100, true},
                 {"beside the edge", 974, 974, false},
                 {"at the edge", 975, 975, true}};
  for (auto& finger : fingers) {
    app.drag({{finger.from, 600}, {finger.to, 600}}, 50ms);
    app.advance(200ms);
    EXPECT_EQ(arrows(app), finger.turns ? "<>" : ">") << finger.way;
    if (finger.turns) app.turn(-1);
  }
}

TEST(ReadingScreen, GoesBackToTheLastFrameOfAPage) {
  const std::string frame = R"(<f x="10" y="10" w="497" h="497"/>)";
  Reading app({{"coordinates.xml", "<b><p>" + frame + frame + "</p><p>" + frame + "</p></b>"}});
  app.openFrame(250, 100);
  for (auto [pages, page] : {std::pair(2, "Page:3"), {-1, "Page:2"}}) {
    app.turn(pages);
    EXPECT_EQ(app.page(), page);
  }
}

TEST(ReadingScreen, TurnsPagesWhileAThumbRestsOnTheScreen) {
  Reading app(threePages);
  app.finger(7, Phase::began, 300, 400);
  app.advance(1s);
  app.turn();
  EXPECT_EQ(arrows(app), "<>");
  app.doubleTap(600, 100);
  app.advance(600ms);
  EXPECT_EQ(app.page(), "Page:2");
  app.finger(7, Phase::ended, 300, 400);
  app.advance(600ms);
  EXPECT_EQ(app.page(), "Page:2");
  // A thumb that has rested on the edge of the screen (at y = 400) turns no page when it is lifted. If it has
  // rested on the arrow (at y = 117), it turns the page.
  for (auto [y, page] : {std::pair(400, "Page:2"), {117, "closed"}}) {
    app.finger(7, Phase::began, 1000, y);
    app.advance(2s);
    app.finger(7, Phase::ended, 1000, y);
    app.advance(600ms);
    EXPECT_EQ(app.page(), page);
  }
}

TEST(ReadingScreen, ShowsArrowsAndOpensFramesByTheTypeOfBook) {
  const std::string page = R"(<p><f x="10" y="10" w="1004" h="1004"/></p>)",
                    story = R"(<p><f><s><sound/></s></f></p>)";
  struct {
    const char* kind;
    int pages;
    std::string cover, first, firstArrows, second;
  } cases[] = {{"Text", 0, "<", "closed", "<", "closed"},
               {"Text", 1, "<>", "closed", "<", "closed"},
               {"Text", 2, ">", "closed", "<>", "closed"},
               {"Toddler", 2, ">", "Page:1", "<>", "Page:2"},
               {"AutoPlayBooks", 2, ">", "Page:1", "", "Page:2"}};
  for (auto& [kind, pages, cover, first, firstArrows, second] : cases) {
    std::string frames, narration;
    for (int i = 0; i < pages; ++i) frames += page, narration += story;
    Reading app({{"coordinates.xml", "<b>" + frames + "</b>"}, {"output.xml", "<b>" + narration + "</b>"}},
                {.kind = kind});
    EXPECT_EQ(arrows(app), cover) << kind << pages;
    app.turn();
    EXPECT_EQ(app.page(), first) << kind << pages;
    EXPECT_EQ(arrows(app), firstArrows) << kind << pages;
    app.doubleTap();
    EXPECT_EQ(app.page(), kind == "Text"s && pages ? "Page:1" : first) << "these frames stay open: " << kind;
    app.turn();
    EXPECT_EQ(app.page(), kind == "Text"s && pages == 2 ? "Page:2"
                          : kind == "Text"s && pages    ? "Page:1"
                                                        : second)
        << kind << pages;
  }
  Reading damaged({{"coordinates.xml", "<b>" + page + page + "</b>"}, {"output.xml", "<b><p"}},
                  {.kind = "AutoPlayBooks"});
  damaged.turn();
  EXPECT_EQ(arrows(damaged), "<>");  // without narration, the child has to turn the pages
}

TEST(ReadingScreen, TurnsOnePageOnADoubleTap) {
  Package book = threePages;
  for (auto page : {"page0", "page1", "page2", "page3"}) book["pages/"s + page + ".jpg"] = dot();
  Reading app(book);
  for (auto [edge, page] : {std::pair(1000, "page1.jpg"), {1000, "page2.jpg"}, {20, "page1.jpg"}}) {
    for (int tap = 0; tap < 2; ++tap) app.touch(edge, 600), app.advance(150ms);
    app.advance(300ms);
    EXPECT_TRUE(app.find("page").content.ends_with(page)) << app.find("page").content;
  }
}

TEST(ReadingScreen, JumpsToAPage) {
  Reading app({{"coordinates.xml", threePages.at("coordinates.xml")}, {"output.xml", "<b><p/></b>"}});
  app.openFrame(250, 100);
  app.advance(400ms);
  app.touch("drawBtn");
  app.advance(150ms);
  app.touch(40, 40);  // a second tap on the same place, which must not turn the page
  app.advance(450ms);
  EXPECT_EQ(app.page(), "Page:1");
  EXPECT_TRUE(app.shows("Page:         / 5"));
  for (auto wrong : {"0", "6", "1.5", "-1", ""}) {
    app.fill("1", wrong);
    app.touch("Reader/assets/ok.png");
    EXPECT_EQ(app.shownToasts(), Texts{"Please enter a valid page number"}) << wrong;
    app.advance(3s);
  }
  app.fill("1", "5");
  app.touch("Reader/assets/ok.png");
  app.advance(600ms);
  EXPECT_EQ(app.page(), "Page:5");
  EXPECT_FALSE(app.shows("Reader/assets/ok.png"));
  app.touch("drawBtn");
  app.advance(600ms);
  // The drawer shows the number of the open frame, so it closes when another frame is opened.
  app.turn(-1);
  app.advance(600ms);
  EXPECT_FALSE(app.shows("Reader/assets/ok.png"));
  app.turn();

  // The fourth frame has no size, so the jump to it opens the next frame instead.
  app.touch("drawBtn");
  app.advance(600ms);
  app.fill("5", "4");
  app.touch("Reader/assets/ok.png");
  app.advance(600ms);
  EXPECT_EQ(app.page(), "Page:5");
  EXPECT_NEAR(app.find("page").xScale, 2.5, 0.0001);

  app.touch("drawBtn");
  app.advance(600ms);
  app.touch("drawCloseBtn");
  app.advance(600ms);
  app.touch(984, 48);  // the home button is there now, but ignores this tap
  app.advance(100ms);
  EXPECT_EQ(app.screen(), "Reader.simple_reader");
}

TEST(ReadingScreen, ListensToKeysOnTheDesktop) {
  Reading app(threePages, {.device = "Win32"});
  app.key("right");  // the reader listens to keys after 200 ms
  EXPECT_EQ(arrows(app), ">");
  app.advance(250ms);
  app.key("right");
  app.key("right");  // too soon after the first
  app.advance(200ms);
  for (int i = 0; i < 2; ++i) app.key("right"), app.advance(200ms);
  EXPECT_EQ(app.shownToasts(), Texts{});
  app.key("right");
  EXPECT_EQ(app.shownToasts(),
            Texts{"This is the last page of the book. Please touch home button to goto main menu"});
  app.key("escape");
  EXPECT_EQ(app.screen(), "topic_contents_layout");
  app.key("escape");
  EXPECT_EQ(app.screen(), "topic_contents_layout");

  Reading broken({{"coordinates.xml", "<b"}}, {.device = "Win32"});
  broken.advance(250ms);
  broken.key("right");
  EXPECT_FALSE(broken.find("page"));
}
