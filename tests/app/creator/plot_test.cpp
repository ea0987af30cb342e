// The plot generator.
#include "app/PlotGenerator/plot_generator_handler.h"

#include "tests/app/sign_in.h"

namespace app {

TEST(PlotGenerator, CreatesAStoryForTheOpenBook) {
  App app;
  auto plot = [&] { return app.run([] { return previousPlotData; }); };
  app.settle();  // until the pictures are unpacked
  app.run([] { PlotGenerator::init("Creator"); });
  EXPECT_TRUE(app.shows("Assets/Ideas/Places/Forest.png"));
  EXPECT_EQ(plot(), firstPlot);
  // The machine spins for a second before it shows another place. Until then, "spin_all" and "next" do
  // nothing.
  app.touch(234, 274);
  for (auto tooEarly : {"spin_all", "next"}) app.touch("PlotGenerator/assets/"s + tooEarly + ".png");
  EXPECT_FALSE(app.find("PlotGenerator/assets/plot_result_bg.png"));
  app.advance(300ms);
  app.advance(1s);
  const std::string place = plot();
  EXPECT_NE(place, firstPlot);
  EXPECT_TRUE(place.ends_with("charIndex:1; situationIndex:1; objIndex:1;}"));
  app.touch("PlotGenerator/assets/spin_all.png");
  app.advance(1100ms);
  EXPECT_FALSE(plot().ends_with("charIndex:1; situationIndex:1; objIndex:1;}"));

  app.touch("PlotGenerator/assets/next.png");
  app.touch("PlotGenerator/assets/about_button.png");
  app.touch("PlotGenerator/assets/close.png");
  app.touch(512, 402);
  EXPECT_TRUE(app.shows("Home/Ideas/Places"));
  for (int i = 0; i < 3; ++i) app.touch("PlotGenerator/assets/close.png");
  EXPECT_FALSE(app.find("PlotGenerator/assets/bg.png"));

  app.run([] {
    EXPECT_TRUE(removeTree(documents / "Assets/Ideas/Heroes"));
    PlotGenerator::init("Creator");
  });
  app.advance(300ms);
  EXPECT_EQ(app.toasts(), Texts{"You need to download the asset packs to use the Plot Generator."});
}

TEST(PlotGenerator, GivesItsStoryToTheNextBook) {
  App app;
  signIn(app);
  app.settle();
  app.run([] {
    toplevelPath = "Project/anna/";
    previousPlotData = "";
    PlotGenerator::init("PlotGenerator");
  });
  app.touch("PlotGenerator/assets/spin_all.png");
  app.advance(1100ms);
  for (int i = 0; i < 2; ++i) app.touch("PlotGenerator/assets/next.png");
  app.advance(1s);
  const std::string plot = app.run([] { return previousPlotData; });
  EXPECT_NE(plot, firstPlot);
  for (auto title : {"Fox", "Owl"}) {
    app.touch("creator/new_button.png");
    app.advance(1100ms);
    app.fill("Enter Title", title);
    app.fill("Enter Name", "Anna");
    app.touch("creator/ok_button.png");
    app.advance(1s);
    app.run([] { goTo("creator.project_page"); });
    app.advance(1s);
  }
  EXPECT_NE(app.read("documents/Project/anna/Fox/Fox.xml").find(plot), std::string::npos);
  EXPECT_NE(app.read("documents/Project/anna/Owl/Owl.xml").find(firstPlot), std::string::npos);
}

TEST(PlotGenerator, KeepsItsStoryWhenAButtonIsTappedTwice) {
  App app;
  app.settle();
  app.run([] { PlotGenerator::init("PlotGenerator"); });
  for (int i = 0; i < 2; ++i) app.touch(980, 634), app.advance(200ms);
  EXPECT_TRUE(app.shows("PlotGenerator/assets/plot_result_bg.png"));
  app.advance(1s);
  for (int i = 0; i < 2; ++i) app.touch(984, 40), app.advance(200ms);
  EXPECT_TRUE(app.shows("PlotGenerator/assets/bg.png"));
}

}  // namespace app
