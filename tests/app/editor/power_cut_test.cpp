// What a child has not saved yet when the battery runs out.
#include "app/creator/files.h"
#include "app/creator/project_page/parts.h"
#include "app/editor/editor.h"
#include "app/editor/leaving.h"
#include "app/editor/pages.h"
#include "tests/app/editor/project.h"
#include "tests/support/app.h"

using namespace engine;
using app::creator::arr, app::creator::frame;

namespace {

struct OpenBook : App {
  OpenBook() {
    run([] {
      sample::open(app::editor::comic, 1);
      EXPECT_TRUE(app::creator::writeAllFiles());
      EXPECT_TRUE(writeFile(app::creator::projectFolder() / "p1_f1.wav", "a voice"));
      goTo("creator.work_space_comic");
    });
    pass(1s);
  }

  void write(const std::string& words) {
    App::run([](std::string words) { arr[0][0].push_back(sample::textOf(words, 100, 100, frame[0][0][0])); },
             words);
  }

  // The words on each page, and the voices, when the child comes back to its book.
  std::string afterPowerCut() {
    kill();
    start();
    return run([] {
      app::toplevelPath = "Project/anna/";
      app::projectName = "Sample";
      EXPECT_TRUE(app::creator::readAsSaved());
      app::creator::takeVoicesBack();
      std::string all;
      for (auto& page : arr) {
        for (auto& row : page)
          for (auto& element : row) all += element.textstr + " ";
        all += "| ";
      }
      for (auto& file : listFolder(app::creator::projectFolder()))
        if (!file.ends_with(".xml")) all += file + " ";
      return all;
    });
  }
};

}  // namespace

TEST(PowerCut, LeavesWhatAChildHasMade) {
  OpenBook app;
  app.write("Once");
  app.pass(31s);
  app.write("upon");
  app.pass(31s);
  EXPECT_EQ(app.afterPowerCut(), "Once upon | p1_f1.wav ");
}

TEST(PowerCut, LeavesNewPagesWithTheirVoices) {
  OpenBook app;
  app.write("Once");
  app.run([] {
    app::editor::insertPage();
    app::editor::currentPage = 0;
    app::editor::deletePage();
    app::editor::insertPage();
  });
  EXPECT_EQ(app.afterPowerCut(), "| | ");
}

TEST(PowerCut, LeavesAsSavedWhatAChildDidNotWantToKeep) {
  OpenBook app;
  app.write("Once");
  app.run([] { EXPECT_TRUE(app::creator::globalSaveProject()); });
  app.write("oops");
  app.pass(31s);
  app.run([] { app::editor::insertPage(), app::editor::leaveWorkspace(); });
  EXPECT_EQ(app.afterPowerCut(), "Once | p1_f1.wav ");
}
