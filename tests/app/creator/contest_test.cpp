// The contest, from its poster to the winners.
#include "app/creator/contest.h"

#include <fstream>

#include "engine/paint/surface.h"
#include "tests/app/client/person.h"

namespace app {

TEST(Contest, OffersATemplateAndLaterShowsTheWinners) {
  Cloud cloud;
  Person anna(cloud);
  anna.signIn("anna");
  auto enter = [&] {
    anna.touch("assets/create.png");
    anna.settle(1s);
    anna.touch("creator/competition_button.png");
    anna.touch("creator/competition_button.png");
    anna.settle();
  };
  enter();
  EXPECT_EQ(anna.findAll("contest.png").size(), 1);
  anna.touch("contest.png");
  anna.settle();
  const std::string book = "documents/Project/anna/Contest_2027_Fox_LetterBook/";
  EXPECT_TRUE(anna.has(book + "Contest_2027_Fox_LetterBook.xml"));
  anna.touch("creator/competition_button.png");
  anna.settle();
  anna.touch("contest.png");
  EXPECT_TRUE(anna.shows("contest.png"));
  anna.touch("creator/close.png");

  // The contest is over.
  const std::string web = textAt(cloud.settings(), "webAddress") + "/VYPCompete/";
  std::ofstream(cloud.folder() + "/web/VYPCompete/winners.html") << "<h1>The winners</h1>";
  cloud.adminCommand({"set", "Competition", "contestFoxLetter", "endDate=2024-03-05T09:00",
                      "resultimgUrl=" + web + "poster.png", "resultwebUrl=" + web + "winners.html"});
  anna.touch("assets/back.png");
  enter();
  anna.touch("contest.png");
  anna.settle();
  anna.touch("creator/close.png");
  EXPECT_TRUE(anna.shows("contest.png"));
  anna.touch("creator/close.png");

  for (auto nothing : {"endDate=", "isActive:=false"}) {
    cloud.adminCommand({"set", "Competition", "contestFoxLetter", nothing});
    anna.touch("assets/back.png");
    enter();
    EXPECT_TRUE(anna.shows("creator/no_competition.png")) << nothing;
    anna.touch("creator/close.png");
  }
}

TEST(Contest, CanBeClosedWithALargePoster) {
  Cloud cloud;
  Person anna(cloud);
  anna.signIn("anna");
  std::ofstream(cloud.folder() + "/web/VYPCompete/large.png")
      << pngOf({1560, 1200, std::vector<std::uint32_t>(1560 * 1200)});
  cloud.adminCommand({"set", "Competition", "contestFoxLetter", "compimgUrl=large.png"});
  anna.touch("assets/create.png");
  anna.settle(1s);
  anna.touch("creator/competition_button.png");
  anna.settle();
  const Box close = anna.find("creator/close.png").bounds;
  EXPECT_TRUE(close.top >= 0 && close.right <= canvasWidth);
}

TEST(WebPage, StaysOnTheMakersServer) {
  Cloud cloud;
  Person anna(cloud);
  const std::string web = cloud.folder() + "/web/VYPCompete/";
  std::ofstream(web + "one.html")
      << "<h1><a href='https://example.org'>Away</a></h1><h1><a href='two.html'>Next</a></h1>"
         "<img src='file:///etc/hostname' width='9' height='9'>";
  std::ofstream(web + "two.html") << "<h1><a href='gone.html'>Here</a></h1>";
  anna.run([](std::string address) { creator::webDisplay(address); },
           cloud.settings()["webAddress"].get<std::string>() + "/VYPCompete/one.html");
  anna.settle();
  auto page = [&] {
    for (auto& object : anna.findAll())
      for (auto part : {"Away", "Here"})
        if (object.content.starts_with(part)) return std::string(part);
    return std::string();
  };
  anna.touch(90, 125);
  anna.settle();
  EXPECT_EQ(page(), "Away");
  anna.touch(90, 210);
  anna.settle();
  EXPECT_EQ(page(), "Here");
  anna.touch(90, 125);
  anna.settle();
  EXPECT_EQ(anna.alerts(), Texts{"Check your internet connection."});
}

}  // namespace app
