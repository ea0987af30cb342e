// When pages move, their voice recordings move with them. If the child doesn't keep these changes, the
// recordings move back with their pages.
#include "app/creator/files.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;

namespace {

// Returns a project's recordings by file name, each with its content.
std::string voices(App& app) {
  return app.run([] {
    std::string all;
    for (auto& file : listFolder(app::creator::projectFolder()))
      if (file.ends_with(".wav"))
        all += file.substr(0, file.size() - 4) + "=" + *readFile(app::creator::projectFolder() / file) + " ";
    return all;
  });
}

void move(App& app, const std::vector<int>& order) {
  EXPECT_TRUE(app.run([](std::vector<int> order) { return app::creator::moveVoices(order); }, order));
}

void record(App& app, const std::string& file, const std::string& voice) {
  app.write("documents/Project/anna/Sample/" + file, voice);
}

using app::creator::newPage;

}  // namespace

TEST(Voices, FollowTheirPagesAndAreRestoredWithThem) {
  App app;
  app.run([] { sample::openEmptyProject(app::editor::comic, 3); });
  record(app, "p2_fox.xml", "a book");
  record(app, "p1_f1.wav", "one");
  record(app, "p2_f4.wav", "two");
  record(app, "p3_f6.wav", "three");

  move(app, {0, newPage, 1, 2});
  EXPECT_EQ(voices(app), "p1_f1=one p3_f4=two p4_f6=three ");
  record(app, "p2_f1.wav", "new");
  record(app, "p4_f6.wav", "better");
  move(app, {1, 2, 3});  // deletes the first page
  EXPECT_EQ(voices(app), "gone_p1_f1=one p1_f1=new p2_f4=two p3_f6=better ");
  // The book hasn't been saved since its pages moved. `savedVoice` finds the recordings by the page numbers
  // in the saved book.
  const auto saved = [](int page, int slot) { return *readFile(app::creator::savedVoice(page, slot)); };
  EXPECT_EQ(app.run(saved, 0, 1), "one");
  EXPECT_EQ(app.run(saved, 1, 4), "two");

  app.kill();
  app.start();
  app.run([] {
    sample::openEmptyProject(app::editor::comic, 3);
    app::creator::restoreVoices();
  });
  EXPECT_EQ(voices(app), "p1_f1=one p2_f4=two p3_f6=better ");

  move(app, {0, 2});
  app.run([] { EXPECT_TRUE(app::creator::globalSaveProject()); });
  EXPECT_EQ(voices(app), "p1_f1=one p2_f6=better ");
  app.run([] { app::creator::restoreVoices(); });
  EXPECT_EQ(voices(app), "p1_f1=one p2_f6=better ");
  EXPECT_TRUE(app.has("documents/Project/anna/Sample/p2_fox.xml"));
}
