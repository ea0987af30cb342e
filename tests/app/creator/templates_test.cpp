// Templates: books that come with a course. Children copy them, and change the copies.
#include "app/course/grading.h"
#include "app/creator/files.h"
#include "app/databases.h"
#include "app/main.h"
#include "tests/app/sign_in.h"

namespace app::creator {

TEST(Templates, AreCopiedAndStayUnchanged) {
  App app;
  signIn(app);
  app.run([] {
    toplevelPath = "anna_owls/";
    projectName = "My_Animal";
    book = {.ActualProjectName = "My Animal",
            .penName = "Omar",
            .bookDescription = "At home",
            .bookCategory = "Others",
            .grade = "3",
            .feedback = "Well done"};
    frame = {{{{5, 5, 502, 502}}}};
    arr = {{{{.object = "Project/p1.jpg", .frame = {5, 5, 502, 502}}}}};
    previousPlotData = "{bgIndex:3; charIndex:1; situationIndex:1; objIndex:1;}";
    EXPECT_TRUE(globalSaveProject());
    EXPECT_TRUE(writeFile(projectFolder() / "p1.jpg", "a picture"));
    projectName = "Looked_At_Before";
    folderName = "My_Animal";
    EXPECT_EQ(getPlotDataString(), previousPlotData);
    previousPlotData = "{bgIndex:2; charIndex:1; situationIndex:1; objIndex:1;}";
    isSubmit = "true";
    goTo("creator.intermediate");
  });
  app.advance(2s);
  app.touch("creator/copy_button.png");
  app.advance(1100ms);
  app.fill("Enter Title", "Bella the cow");
  app.fill("Enter Name", "Anna");
  app.touch("creator/ok_button.png");
  app.advance(1s);
  const std::string copy = "documents/anna_owls/My_Animal/Bellathecow/",
                    cover = app.read(copy + "Bellathecow.xml");
  EXPECT_EQ(app.read(copy + "p1.jpg"), "a picture");
  for (auto part : {"Bella the cow", "At home", "\"grade\" textstr=\"NA\"", "bgIndex:2"})
    EXPECT_NE(cover.find(part), std::string::npos) << part;
  EXPECT_NE(app.read("documents/anna_owls/My_Animal/My_Animal.xml").find("Omar"), std::string::npos);

  app.advance(5s);
  app.touch("Bella the cow");
  app.advance(2s);
  EXPECT_EQ(app.screen(), "creator.work_space_small_panel");
  app.run([] {
    EXPECT_EQ(toplevelPath + projectName, "anna_owls/My_Animal/Bellathecow");
    toplevelPath = "anna_owls/";
    goTo("creator.intermediate");
  });
  app.advance(10s);
  app.touch("creator/delete_button.png");
  app.touch("creator/yes_final.png");
  app.advance(300ms);
  EXPECT_EQ(app.toasts(), Texts{"Deleted Current Book - \"Bellathecow\""});
  EXPECT_FALSE(app.has(copy + "arr.xml"));
  EXPECT_FALSE(app.find("Bella the cow"));
  EXPECT_TRUE(app.shows("Template"));
}

// In a class, pupils change the template itself instead of a copy. They hand it in, and the teacher adds her
// feedback to it.
TEST(Templates, AreEditedDirectlyInAClass) {
  App app;
  signIn(app, "sch001.mia");
  app.run([] {
    classCode = "7B";
    usersessiondata["isGlobalUser"] = false;
    userTable(GlobalDbTableName).run("INSERT INTO Classrooms (classcode) VALUES ('7B')");
    toplevelPath = "sch001.mia_7B/";
    projectName = folderName = "My_Animal";
    book = {.ActualProjectName = "My Animal", .penName = "Omar"};
    frame = {{{{5, 5, 502, 502}}}};
    // This text isn't really 9 x 9 units large. When the template is opened, the app measures the text and
    // corrects the size. This must not count as a change that has to be saved.
    arr = {{{{.textstr = "Who?", .width = 9, .height = 9, .isText = true, .frame = {5, 5, 502, 502}}}}};
    usersessiondata["fullname"] = "Omar Ali";
    EXPECT_TRUE(writeAllFiles());
    usersessiondata["fullname"] = "Mia Lee";
  });
  const std::string file = "documents/sch001.mia_7B/My_Animal/My_Animal.xml";
  auto open = [&](const std::string& role) {
    app.run(
        [](std::string role) {
          usersessiondata["userrole"] = role;
          folderName = "My_Animal";
          isSubmit = "true";
          canGiveFeedback = true;
          goTo("creator.intermediate");
        },
        role);
    app.settle(3s);
    EXPECT_EQ(app.screen(), "creator.work_space_small_panel") << role;
  };
  auto says = [&](const char* part) { return app.read(file).find(part) != std::string::npos; };

  const std::string untouched = app.read(file);
  for (auto role : {"Student", "Teacher"}) {
    open(role);
    app.touch("creator/home_button.png");
    app.advance(300ms);
    EXPECT_EQ(app.screen(), "topic_contents_layout") << "there is nothing to save";
    EXPECT_EQ(app.read(file), untouched) << role;
  }

  open("Student");
  app.touch("creator/save_button.png");
  EXPECT_TRUE(says("published=\"true\"") && says("Created By: Mia Lee") &&
              says("\"penName\" textstr=\"Mia Lee"));
  app.run([] { goTo("topic_contents_layout"); });
  app.run([] { usersessiondata["fullname"] = "Lena Sommer"; });
  open("Teacher");
  app.touch("creator/save_button.png");
  EXPECT_TRUE(says("published=\"false\"") && says("Created By: Mia Lee"));
}

}  // namespace app::creator
