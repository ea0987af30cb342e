#include "app/Reader/iBookEffects.h"
#include "tests/support/app.h"

using namespace app;
using Reader::Effect;

namespace {

// A book in whose folder of effects stand squares of the given sizes.
void openBook(const std::map<std::string, std::pair<double, double>>& pictures) {
  folderName = "Owl";
  for (auto& [name, size] : pictures) {
    Group square = group();
    rectangle(size.first, size.second).at(size.first / 2, size.second / 2).into(square);
    ASSERT_TRUE(savePicture(square, caches / ("Owl/effects/" + name + ".png")));
    square.remove();
  }
}

Effect effect(const std::string& element) { return Reader::frameEffect(*parseXml(element)); }

}  // namespace

TEST(PageEffects, LeavesFallAndStop) {
  inApp([] {
    openBook({{"leaf1", {20, 10}}});
    Effect leaves = effect(
        R"(<e effectName="leafFall" pngName="leaf" pngNum="1" xMin="100" xMax="900" yMin="50" yMax="600"/>)");
    Reader::initialize(leaves);
    Reader::initialize(leaves);  // one swarm all the same
    inside::pass(450ms);
    auto fallen = inside::look();
    ASSERT_EQ(fallen.size(), 2u);
    EXPECT_TRUE(fallen[0].x >= 100 && fallen[0].x <= 900 && fallen[0].y > 50);
    inside::pass(10s);
    EXPECT_LE(inside::look().size(), 11u);  // each lives two seconds at the most
    Reader::stop("leafFall");
    inside::pass(1s);
    EXPECT_TRUE(inside::look().empty());
  });
}
