// The screens of a course: its topics, their items, and how each item opens.
#include "app/course/grading.h"
#include "app/creator/files.h"
#include "app/databases.h"
#include "engine/paint/surface.h"
#include "tests/app/editor/project.h"
#include "tests/app/sign_in.h"
#include "tests/app/stub_screens.h"

using namespace engine;

namespace app {
namespace {

// Mia of the school sch001, who is in the class 7B, on a device without services.
struct ClassMember : App {
  explicit ClassMember(const std::string& role = "Student") {
    signIn(*this, "sch001.mia");
    settle();  // until the pictures that come with the app are unpacked
    run(
        [](std::string role) {
          usersessiondata["userrole"] = role;
          usersessiondata["isGlobalUser"] = false;
          classCode = "7B";
          userTable(GlobalDbTableName)
              .run("INSERT INTO Classrooms (classcode, fullname) VALUES ('7B', '7B')");
        },
        role);
  }
  void setTopics(const std::string& topics) {
    write("documents/sch001.mia_7B/content_org.xml",
          "<pack><class><subject>" + topics + "</subject></class></pack>");
  }
  void open(const std::string& screen) {
    run([](std::string screen) { goTo(screen); }, screen);
    advance(100ms);
  }
  // Touches the picture of an item, which is above its title.
  void touchItem(const std::string& title) {
    const Box words = find(title).bounds;
    touch((words.left + words.right) / 2, (words.top + words.bottom) / 2 - 95);
  }
};

std::string topics(int count) {
  std::string all;
  for (int i = 1; i <= count; ++i) {
    const std::string name = std::to_string(i);
    all += "<topic dir='t" + name + "' icon='i.png' name='Topic " + name + "'/>";
  }
  return all;
}

}  // namespace

TEST(Course, PagesThroughItsTopics) {
  const std::tuple<int, const char*, bool> cases[] = {
      {0, "Page : 1/0", false}, {8, "Page : 1/1", false}, {9, "Page : 1/2", true}};
  for (auto& [count, label, hasMore] : cases) {
    ClassMember mia;
    mia.setTopics(topics(count));
    mia.write("documents/sch001.mia_7B/Images/page2_contentlayout.png", pngOf({1, 1, {~0u}}));
    mia.open("topics_layout");
    EXPECT_TRUE(mia.shows(label)) << count;
    EXPECT_EQ(mia.shows("assets/next.png"), hasMore) << count;
    EXPECT_EQ(mia.shows("Topic 8"), count > 7) << count;
    if (!hasMore) continue;

    mia.touch("assets/next.png");
    mia.advance(700ms);
    mia.touch("assets/back.png");
    mia.touch("Topic 9");
    mia.advance(900ms);
    EXPECT_EQ(mia.screen(), "topics_layout") << "a sliding page ignores touches";
    EXPECT_TRUE(mia.shows("Page : 2/2"));
    EXPECT_TRUE(mia.shows("sch001.mia_7B/Images/page2_contentlayout.png")) << "its own background";
    mia.touch("Topic 9");
    EXPECT_EQ(mia.screen(), "topic_contents_layout");
    EXPECT_TRUE(mia.shows("Topic 9") && mia.shows("Page : 1/0"));
    mia.touch("assets/back.png");
    EXPECT_TRUE(mia.shows("Page : 2/2")) << "the page that was open before";

    mia.setTopics(topics(3));  // the course now has fewer topics
    mia.open("topic_contents_layout");
    mia.open("topics_layout");
    EXPECT_TRUE(mia.shows("Page : 1/1") && mia.shows("Topic 1"));
  }
}

TEST(Course, SaysWhenItsPackCanNotBeRead) {
  ClassMember mia;
  mia.run([] {
    EXPECT_TRUE(
        StorymintGlobalDb.run("INSERT INTO Assets (folderName, status) VALUES ('Assets/Sketch', 'none')"));
  });
  for (auto pack : {"", "<pack/>", "<pack><class></pack>"}) {
    if (*pack) mia.write("documents/sch001.mia_7B/content_org.xml", pack);
    mia.open("topics_layout");
    // The app now tries to download the pack again. This fails, because there are no services.
    mia.settle(200ms);
    EXPECT_EQ(mia.toasts(),
              Texts{"ERROR - Failed to get the course of the classroom \"7B\". Please try again."});
    EXPECT_FALSE(mia.shows("assets/download_all.png"));
    mia.touch("assets/back.png");
    EXPECT_EQ(mia.screen(), "classrooms");
    mia.advance(7s);
  }
}

TEST(Course, OpensEachItemAsThePackSays) {
  // The item, the role of the user, the screen that opens, and its parameters.
  struct Case {
    const char *item, *role, *screen;
    Json expected;
  };
  const Case cases[] = {
      {"<readbook dir='books/Fox.zip' type='Text'",
       "Student",
       "Reader.ReaderMain",
       {{"output", "books/Fox.zip"}, {"bookType", "Text"}}},
      {"<readbook", "Student", "Reader.ReaderMain", {{"output", "com.tallowin.MintOffline"}}},
      {"<createbook dir='Owl' type='Comic Book' isSubmit='true' assetsToShow='Farm' gradesXml='grades'",
       "Student",
       "creator.intermediate",
       {{"output", ""},
        {"root", "sch001.mia_7B/"},
        {"folderName", "Owl"},
        {"isSubmit", "true"},
        {"assetsToShow", "Farm"},
        {"isShowFrame", "false"},
        {"gradesValue", {4, nullptr}},
        {"canGiveFeedback", true}}},
      {"<createbook dir='Sent' isSubmit='true'", "Student", "creator.intermediate", {{"isSubmit", "false"}}},
      {"<createbook dir='Sent' isSubmit='true'",
       "Teacher",
       "creator.intermediate",
       {{"isSubmit", "true"}, {"canGiveFeedback", false}}},
      {"<createbook isSubmit='true' gradesXml='grades'",
       "Student",
       "creator.intermediate",
       {{"root", "Project/sch001.mia/"},
        {"folderName", ""},
        {"gradesValue", nullptr},
        {"assetsToShow", nullptr}}},
      {"<quiz dir='Animals/quiz.xml' path='q/Animals.zip'",
       "Student",
       "Quiz.quiz_main",
       {{"folderName", "Animals/quiz.xml"}, {"quizPath", "q/Animals.zip"}, {"bookType", "previous"}}},
      {"<song", "Student", "topic_contents_layout", {}},
      {"<createplotbook dir='Owl' type='Comic Book'",
       "Student",
       "launch_activity",
       {{"bookType", "Comic Book"}}}};
  for (auto& [item, role, screen, expected] : cases) {
    SCOPED_TRACE(item + " for a "s + role);
    ClassMember app(role);
    app.setTopics(
        "<topic dir='owls' icon='' name='Owls'><overview icon='' description='All of them.'/><redirect totopic='x'/>"s +
        item + " icon='' name='It'/></topic>");
    app.write("documents/sch001.mia_7B/grades.xml",
              "<t><grade><c name='Story'/><c name='Overall'/></grade></t>");
    app.write(
        "documents/sch001.mia_7B/Owl/Owl.xml",
        "<b><page><frame><obj type='EditorRating' textstr='{EditorRating:{Story:4;},}'/></frame></page></b>");
    app.run([] {
      stubScreens({"Reader.ReaderMain", "creator.intermediate", "Quiz.quiz_main"});
      topicName = "owls";
      bookType = "previous";
      canGiveFeedback = true;
      categoriesList = gradesValue = {"previous"};
      assetsToShow = "previous";
      userTable(ActivityTableName)
          .run(
              "INSERT INTO Activities (username, activityfile, classcode, status) VALUES ('sch001.mia', "
              "'Sent', "
              "'7B', 'Submitted')");
    });
    app.open("topic_contents_layout");
    app.touchItem("Overview");
    EXPECT_EQ(app.alerts(), Texts{"All of them."});
    app.pressAlert("OK");
    app.touchItem("It");
    app.advance(100ms);
    EXPECT_EQ(app.screen(), screen);
    const Json set = app.run([](const Json&) -> Json {
      return {{"output", course::output},   {"bookType", bookType},
              {"root", toplevelPath},       {"folderName", folderName},
              {"isSubmit", isSubmit},       {"isShowFrame", isShowFrame},
              {"quizPath", quizPath},       {"canGiveFeedback", canGiveFeedback},
              {"gradesValue", gradesValue}, {"assetsToShow", assetsToShow ? Json(*assetsToShow) : Json()}};
    });
    for (auto& [field, value] : expected.items()) EXPECT_EQ(set[field], value) << field;
  }
}

// The services may end a session at any time. The app must then still know whether the pupil has submitted a
// work.
TEST(Course, KnowsTheStatusOfAWorkWithoutASession) {
  const std::pair<const char*, const char*> cases[] = {{"", "creator.work_space_comic"},
                                                       {"Submitted", "creator.preview"}};
  for (auto& [status, screen] : cases) {
    ClassMember mia;
    mia.setTopics(
        "<topic dir='' icon='' name='Owls'><createbook dir='Owl' icon='' name='It' "
        "isSubmit='true'/></topic>");
    mia.run(
        [](std::string status) {
          sample::openEmptyProject(editor::comic, 1);
          toplevelPath = "sch001.mia_7B/";
          projectName = "Owl";
          creator::book.ActualProjectName = "My Owl";
          EXPECT_TRUE(creator::writeAllFiles());
          if (!status.empty()) writeActivityToDatabase({"sch001.mia", "Owl", "7B", status});
          usersessiondata["isLoggedIn"] = false;
        },
        status);
    mia.open("topic_contents_layout");
    mia.touchItem("It");
    mia.advance(2s);
    EXPECT_EQ(mia.screen(), screen);
    if (!mia.shows("creator/save_button.png")) continue;
    mia.touch("creator/save_button.png");  // marks the work as ready to be handed in
    EXPECT_EQ(mia.run([](const Json&) -> Json {
      return getGradeNFeedBackFromProject("sch001.mia_7B/Owl", "Owl")["isPublished"];
    }),
              "true");
  }
}

TEST(Course, StaysOpenIfTheStoryMachineHasNoPictures) {
  ClassMember mia;
  mia.setTopics("<topic dir='' icon='' name='Owls'><createplotbook dir='Owl' icon='' name='It'/></topic>");
  mia.run([] { EXPECT_TRUE(removeTree(documents / "Assets")); });
  mia.open("topic_contents_layout");
  mia.touchItem("It");
  mia.advance(300ms);
  EXPECT_EQ(mia.screen(), "topic_contents_layout");
  EXPECT_EQ(mia.toasts(), Texts{"You need to download the asset packs to use the Plot Generator."});
  EXPECT_TRUE(mia.shows("It"));
}

TEST(Course, OpensTheListsOfWorksOnlyInClasses) {
  const std::pair<const char*, const char*> cases[] = {{"Student", "assets/students_list__studentbg.png"},
                                                       {"Teacher", "assets/students_list_bg.png"}};
  for (auto& [role, panel] : cases) {
    ClassMember app(role);
    app.setTopics(
        "<topic dir='' icon='' name='Owls'><createbook dir='Owl' icon='' isSubmit='true'/><readbook "
        "icon=''/><createbook icon='' isSubmit='true'/></topic>");
    app.open("topic_contents_layout");
    EXPECT_EQ(app.findAll("assets/global_student_print.png").size(), 1u)
        << "the child's own books can't be submitted";
    app.touch("assets/global_student_print.png");
    app.settle();
    app.advance(1s);
    EXPECT_TRUE(app.shows(panel)) << role;

    // Without a class, the course is like a tutorial, which has no list of works.
    app.run([] { userTable(GlobalDbTableName).run("DELETE FROM Classrooms"); });
    app.open("topics_layout");
    app.open("topic_contents_layout");
    EXPECT_FALSE(app.find("assets/global_student_print.png"));
  }
}

}  // namespace app
