// A teacher's list of an activity shows the works of all pupils, a pupil's list only the pupil's own work.
// The apps in these tests run without the services.
#include "app/course/grading.h"
#include "app/databases.h"
#include "app/list_handler.h"
#include "app/list_handler_student.h"
#include "app/user.h"
#include "tests/app/sign_in.h"

namespace app {
namespace {

void openTopic(App& app, const std::string& name, const std::string& role) {
  signIn(app, name, {{"userrole", role}, {"isGlobalUser", false}});
  app.run([] {
    classCode = "owls";
    topicName = "animals";
    course::index = 2;
    const Path pack = documents / (textAt(usersessiondata, "username") + "_owls");
    EXPECT_TRUE(writeFile(pack / "content_org.xml", R"(<content><class><subject><topic dir="animals">
            <overview/><createbook dir="My_Animal" isSubmit="true" gradesXml="grades"/>
            </topic></subject></class></content>)"));
    EXPECT_TRUE(writeFile(pack / "grades.xml", R"(<template><grade><c name="Overall"><s desc="Good start!"/>
            </c></grade></template>)"));
  });
}

// Adds a pupil to lena's list. If `status` isn't empty, also adds a work of this pupil, with this status.
void addPupil(App& lena, const std::string& name, const std::string& status) {
  lena.run(
      [](std::string name, std::string status) {
        const std::string id = "id of " + name, username = "sch001." + name;
        if (!studentsOfSchool) studentsOfSchool = Json::array();
        studentsOfSchool->push_back(
            {{"username", username}, {"fullname", name + " Adler"}, {"objectId", id}});
        for (int twice : {1, 2})
          EXPECT_TRUE(userTable(StudentsTableName)
                          .run("INSERT INTO Students (classcode, studentObjectId) VALUES ('owls', ?)", {id}))
              << twice;
        if (status.empty()) return;
        writeActivityToDatabase({username, "My_Animal", "owls", status, "3", "Lovely!", "1a"});
        EXPECT_TRUE(
            writeFile(documents / ("sch001.lena_owls/My_Animal/" + username + "/" + username + ".xml"),
                      R"(<book published="false"/>)"));
      },
      name, status);
}

void openList(App& app) {
  app.run([] { user().isTeacher() ? list_handler::init() : list_handler_student::init(); });
  app.settle(1s);
}

// Returns the positions of the checked boxes.
std::string checkedBoxes(App& lena) {
  std::string rows;
  for (auto& tick : lena.findAll("assets/right.png"))
    rows += tick.onScreen ? std::to_string(int(tick.bounds.top)) + " " : "";
  return rows;
}

}  // namespace

TEST(TeachersList, OpensSubmittedWorks) {
  App lena;
  openTopic(lena, "sch001.lena", "Teacher");
  openList(lena);
  EXPECT_TRUE(lena.shows("The list of students has not been loaded yet."));
  addPupil(lena, "Mia", "Submitted");
  openList(lena);
  EXPECT_EQ(lena.findAll("Mia Adler").size(), 1);

  addPupil(lena, "Tim", "Teacher Feedback");
  addPupil(lena, "Zoe", "");
  // Adds a new pupil, whose name the app doesn't know yet. The list leaves this pupil out.
  lena.run([] {
    userTable(StudentsTableName)
        .run("INSERT INTO Students (classcode, studentObjectId) VALUES ('owls', 'new')");
  });
  lena.run([] { list_handler::membersChanged(); });
  lena.settle(3s);
  EXPECT_TRUE(lena.shows("Not Submitted"));
  EXPECT_EQ(lena.findAll("assets/to_send_back.png").size(), 1) << "only Mia's feedback hasn't been sent";
  lena.touch(102, 309);  // Zoe's checkbox
  EXPECT_EQ(newestToast(lena), "This student has not submitted the activity yet.");
  lena.touch("selectall");
  lena.run([] { list_handler::membersChanged(); });
  EXPECT_EQ(checkedBoxes(lena), "143 196 256 ");

  lena.touch("Zoe Adler");
  lena.advance(1s);
  EXPECT_EQ(lena.screen(), "menu");
  lena.touch("Tim Adler");
  lena.advance(100ms);
  EXPECT_EQ(lena.run([] { return toplevelPath + folderName + isSubmit + (canGiveFeedback ? "!" : ""); }),
            "sch001.lena_owls/My_Animal/sch001.Timfalse");
  EXPECT_EQ(lena.screen(), "creator.intermediate");
  EXPECT_FALSE(lena.find("list"));
}

TEST(Lists, ShowAnUnknownStatusIfTheirTableCannotBeRead) {
  for (auto [name, role] : {std::pair("lena", "Teacher"), {"mia", "Student"}}) {
    App app;
    openTopic(app, "sch001."s + name, role);
    if (name == "lena"s) addPupil(app, "Zoe", "");
    app.run([] {
      EXPECT_TRUE(userTable(ActivityTableName).run("ALTER TABLE Activities RENAME COLUMN status TO lost"));
    });
    openList(app);
    app.settle(2s);
    EXPECT_TRUE(app.shows("Not known")) << name;
    EXPECT_FALSE(app.shows("Not Submitted")) << name;
  }
}

TEST(TeachersList, OpensAtTheWorkThatWasOpenedLast) {
  App lena;
  openTopic(lena, "sch001.lena", "Teacher");
  for (char initial = 'A'; initial <= 'N'; ++initial) addPupil(lena, std::string(1, initial), "Submitted");
  openList(lena);
  lena.drag({{500, 500}, {500, 200}});
  lena.settle(2s);
  EXPECT_FALSE(lena.shows("A Adler"));
  lena.touch("M Adler");
  lena.advance(1s);
  openList(lena);
  EXPECT_FALSE(lena.shows("A Adler"));
  EXPECT_TRUE(lena.shows("M Adler"));
}

TEST(TeachersList, SendsBackOnlyGradedWorks) {
  App lena;
  openTopic(lena, "sch001.lena", "Teacher");
  addPupil(lena, "Mia", "Submitted");
  auto submit = [&] {
    lena.touch("submit");
    lena.touch("assets/yes.png");
    lena.settle(500ms);
    return newestToast(lena).substr(0, 31);
  };
  auto send = [&](const std::string& grade, const std::string& feedback) {
    lena.run(
        [](std::string grade, std::string feedback) {
          saveGradeNFeedBackToDB("sch001.lena_owls/My_Animal/", "sch001.Mia", grade, feedback);
        },
        grade, feedback);
    openList(lena);
    lena.advance(8s);
    lena.touch("submit");
    EXPECT_EQ(newestToast(lena).substr(0, 28), "Please select the student(s)");
    lena.touch("selectall");
    return submit();
  };
  EXPECT_EQ(send("NA", "Lovely!"), "Submit Feedback Failed - You ha");
  EXPECT_TRUE(newestToast(lena).ends_with("Not graded yet: Mia Adler.")) << newestToast(lena);
  EXPECT_EQ(send("3", "NA"), "Submit Feedback Failed - You ha");
  EXPECT_EQ(send("3", "Lovely!"), "ERROR - Failed to send the feed");
  addPupil(lena, "Tim", "Teacher Feedback");
  openList(lena);
  lena.advance(8s);
  lena.touch("submit");
  lena.touch(102, 256);  // selects only Tim, who has his feedback already
  EXPECT_EQ(submit(), "Submit Feedback Failed - You ha");
  const std::string pack = "documents/sch001.lena_owls/content_org.xml";
  std::string ungraded = lena.read(pack);
  lena.write(pack, ungraded.replace(ungraded.find("gradesXml"), 9, "x"));
  EXPECT_EQ(send("NA", "Lovely!"), "ERROR - Failed to send the feed")
      << "the activity isn't graded with stars";
}

TEST(PupilsList, ShowsTheStatusOfTheWork) {
  App mia;
  openTopic(mia, "sch001.mia", "Student");
  auto write = [&](const std::string& status, const std::string& book) {
    mia.run(
        [](std::string status, std::string book) {
          if (!status.empty())
            writeActivityToDatabase({"sch001.mia", "My_Animal", "owls", status, "1", "Lovely!", "1a"});
          EXPECT_TRUE(writeFile(documents / "sch001.mia_owls/My_Animal/My_Animal.xml", book));
        },
        status, book);
    openList(mia);
  };
  auto answer = [&](const std::string& control) {
    mia.touch(control);
    if (mia.shows("assets/yes.png")) mia.touch("assets/yes.png");
    const std::string words = newestToast(mia);
    mia.advance(8s);
    return words.substr(0, 40);
  };

  write("", R"(<book published="true"/>)");
  const double secondStep = mia.find("assets/next_step.png").x;
  write("", R"(<book published="false"/>)");
  EXPECT_LT(mia.find("assets/next_step.png").x, secondStep);
  mia.touch("submitActivity");
  mia.touch("assets/no.png");
  EXPECT_EQ(answer("submitActivity"), "You need to edit this exercise before su");
  EXPECT_EQ(answer("getTeacherFeedBack"), "You have not submitted this version of t");
  mia.touch("Not Submitted");
  mia.advance(1s);
  EXPECT_EQ(mia.run([] { return toplevelPath + folderName + isSubmit; }), "sch001.mia_owls/My_Animaltrue");

  write("Submitted", "<book/>");
  EXPECT_EQ(answer("submitActivity"), "You have already submitted this activity");
  EXPECT_EQ(answer("1"), "Feedback from teacher is not available. ");
  mia.touch("Submitted");
  mia.advance(1s);
  EXPECT_EQ(mia.run([] { return isSubmit; }), "false");

  write("Teacher Feedback",
        R"(<book><page><frame><obj type="title" textstr="Snail"/></frame></page></book>)");
  EXPECT_EQ(answer("1"), "Grade and feedback data is unavailable.");
  mia.touch("list");
  write("Teacher Feedback", R"(<book><page><frame><obj type="EditorRating"
      textstr="{EditorRating:{Overall:1;},}"/></frame></page></book>)");
  mia.touch("1");
  EXPECT_TRUE(mia.shows("assets/stars/1.png"));
}

TEST(PupilsList, ShowsTheHintAboutTheStarsWithLongFeedback) {
  App mia;
  openTopic(mia, "sch001.mia", "Student");
  mia.run([] {
    std::string words;
    for (int i = 0; i < 40; ++i) words += "Lovely! ";
    writeActivityToDatabase({"sch001.mia", "My_Animal", "owls", "Teacher Feedback", "1", words, "1a"});
  });
  openList(mia);
  EXPECT_LT(mia.find("Teacher Feedback").bounds.bottom, mia.find("assets/to_your_stars.png").bounds.top);
  mia.touch("assets/to_your_stars.png");
  EXPECT_EQ(newestToast(mia), "Grade and feedback data is unavailable.") << "there is no book in this test";
}

// A work with thousands of texts was created by a program: nobody puts so many on a page by hand.
TEST(Lists, RejectWorksWithTooManyElements) {
  App lena, mia;
  openTopic(lena, "sch001.lena", "Teacher");
  addPupil(lena, "Mia", "Submitted");
  openTopic(mia, "sch001.mia", "Student");
  for (int elements : {2'001, 2'000}) {
    std::string pages = "<arr><page><panel>";
    for (int i = 0; i < elements; ++i) pages += R"(<object textstr="Hi"/>)";
    pages += "</panel></page></arr>";
    const bool isTooMuch = elements > 2'000;
    lena.write("documents/sch001.lena_owls/My_Animal/sch001.Mia/arr.xml", pages);
    mia.write("documents/sch001.mia_owls/My_Animal/arr.xml", pages);
    openList(mia);
    mia.touch("submitActivity");
    mia.touch("assets/yes.png");
    mia.settle(500ms);
    EXPECT_EQ(newestToast(mia).starts_with("This work has too many"), isTooMuch) << newestToast(mia);
    openList(lena);
    lena.touch("Mia Adler");
    lena.advance(1s);
    EXPECT_EQ(lena.screen() == "menu", isTooMuch) << newestToast(lena);
  }
}

TEST(PupilsList, RejectsOrdersWithoutASchool) {
  App anna;
  openTopic(anna, "anna", "");
  anna.run([] { usersessiondata["isGlobalUser"] = true; });
  openList(anna);
  EXPECT_FALSE(anna.find("list"));
  anna.touch("assets/yes.png");
  EXPECT_EQ(newestToast(anna), "ERROR - Copies can only be ordered from a school account.");
}

}  // namespace app
