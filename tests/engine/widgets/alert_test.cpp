#include "engine/screens/alert.h"

#include "engine/text/typing.h"
#include "engine/time/time.h"

using namespace engine;

TEST(Alert, SeveralAreShownOneAfterAnother) {
  int touched = 0;
  std::string answers;
  Object below = rectangle(canvasWidth, canvasHeight).at(centreX, centreY);
  below.onPress([&] { ++touched; });
  auto listener = onKey([&](const Key&) { return ++touched, true; });

  alert("EXIT", "ARE YOU SURE?", {"NO", "YES"}, [&](int i) { answers += "first" + std::to_string(i); });
  alert("Alert", std::string(3000, 'x'), {"OK"}, [&](int i) { answers += " second" + std::to_string(i); });
  ASSERT_EQ(shownAlerts().size(), 2u);
  EXPECT_EQ(shownAlerts()[0].buttons[1], "YES");
  Object later = rectangle(canvasWidth, canvasHeight).at(centreX, centreY).floating();
  later.onPress([&] { ++touched; });
  for (int i = 0; i < 20; ++i) runFrame(16ms);
  auto touch = [](double x, double y) {
    touchEvent(1, Phase::began, x, y);
    touchEvent(1, Phase::ended, x, y);
  };
  touch(20, 20);
  typeKey({.name = "escape"});  // ignored, since there are two buttons
  EXPECT_EQ(touched, 0);
  EXPECT_EQ(answers, "");
  touch(640, 395);
  EXPECT_EQ(answers, "first1");
  typeKey({.name = "enter"});
  typeKey({.name = "enter", .down = false});  // the release still belongs to the alert
  EXPECT_EQ(answers, "first1 second0");
  EXPECT_TRUE(shownAlerts().empty());
  touch(20, 20);
  typeKey({.name = "escape"});
  EXPECT_EQ(touched, 2);
  listener.remove();
  later.remove();
  below.remove();
}
