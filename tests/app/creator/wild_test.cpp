// Random input on the creator's home screen, with faults of the network and the disk.
#include "tests/app/wild.h"
#include "app/creator/books.h"
#include "app/creator/files.h"
#include "app/creator/shared.h"
#include "tests/app/client/person.h"

namespace app::creator {
namespace {

void touchAtRandom(int touches) {
  for (int i = 0; i < touches; ++i) {
    if (currentScreen() != "creator.project_page") {
      callingFromItermediate = random(0, 1) == 1;
      goTo("creator.project_page");
    }
    touchSomething();
    if (random(1, 5) == 1) inside::type(random(0, 1) ? "Fox" : "\"& <\u72d0");
  }
}

}  // namespace

TEST(ProjectPage, WithstandsAWildChild) {
  Cloud cloud;
  Person anna(cloud);
  anna.signIn("anna");
  anna.touch("assets/create.png");
  anna.settle(1s);
  const char* minutes = std::getenv("WILD_MINUTES");  // for a longer test
  for (int i = 0; i < (minutes ? 20 * std::atoi(minutes) : 10); ++i) {
    SCOPED_TRACE(i);
    static constexpr const char* troubles[] = {"", "503", "refused", "garbage", "cut"};
    const std::string how = troubles[i % std::size(troubles)];
    how.empty() ? cloud.heal() : cloud.fail({{.service = "web", .how = how}});
    if (i % 3 == 1) anna.failDiskOperation(10 + i);
    anna.App::run([](int round) { seedRandom(round), touchAtRandom(150); }, i);
  }
  cloud.heal();
  anna.settle(10s);
  anna.App::run([] {
    for (auto& known : booksIn("Project/anna/")) {
      if (listFolder(documents / ("Project/anna/" + known.folder)).empty()) continue;  // the disk was full
      EXPECT_FALSE(known.details.ActualProjectName.empty()) << known.folder;
      EXPECT_TRUE(loadProject("Project/anna/" + known.folder)) << known.folder;
    }
    goTo("menu");
  });
  anna.settle(10s);
  Texts left;
  for (auto& object : anna.findAll())
    if (object.onScreen) left.push_back(object.content);
  EXPECT_LT(left.size(), 12) << testing::PrintToString(left);  // no objects are leaked
}

}  // namespace app::creator
