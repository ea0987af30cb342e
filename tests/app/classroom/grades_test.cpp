// Grades and feedback: how a teacher gives them, and how a pupil reads them.
#include "app/course/grading.h"
#include "app/creator/files.h"
#include "app/grades_handler.h"
#include "tests/app/editor/project.h"
#include "tests/app/sign_in.h"

namespace app {
namespace {

const std::string work = "documents/sch001.lena_owls/My_Animal/sch001.mia/sch001.mia.xml";

// lena opens the work of mia.
void openWork(App& lena) {
  signIn(lena, "sch001.lena", {{"userrole", "Teacher"}});
  lena.run([] {
    classCode = "owls";
    EXPECT_TRUE(writeFile(documents / "sch001.lena_owls/grades.xml", R"(<template><grade>
        <c name="Story"><s weight="1" desc="It has begun."/><s weight="2" desc="I can follow it./nNearly."/></c>
        <c name="Pictures and the many little things in them"><s weight="1" desc="There is a picture."/></c>
        <c name="Overall"><s weight="1" desc="Good start!"/><s weight="2" desc="Well done!"/>
          <s weight="3" desc="Wonderful!"/></c></grade>
        <feedback><t desc="I would love to read what happens next."/><t desc="Lovely!"/></feedback></template>)"));
    writeActivityToDatabase({"sch001.mia", "My_Animal", "owls", "Submitted"});
    sample::openEmptyProject(editor::comic, 1);
    toplevelPath = "sch001.lena_owls/My_Animal/";
    projectName = folderName = "sch001.mia";
    creator::book.ActualProjectName = "My Snail";
    gradesXmlName = "grades";
    gradesValue = {1, 1, 1};  // the stars of the work that was open before
    categoriesList = {"Story", "Pictures", "Overall"};
    canGiveFeedback = true;
    EXPECT_TRUE(creator::writeAllFiles());
    goTo("creator.work_space_comic");
  });
  lena.advance(1s);
}

void openFeedbackForm(App& lena) { lena.touch("creator/give_feedback.png"); }

// Touches a star in the row of a category.
void giveStars(App& lena, int category, int stars) {
  lena.touch(537 + 50 * stars, lena.findAll("assets/activity_info.png")[category].bounds.top + 16);
}

std::string storedGrade(App& lena) {
  return lena.run([] {
    auto row = worksOn("My_Animal").at(0);
    return row.grade + ", " + row.feedback;
  });
}

}  // namespace

TEST(Grades, AreSavedOnlyByTheDoneButton) {
  App lena;
  openWork(lena);
  openFeedbackForm(lena);
  EXPECT_FALSE(lena.shows("assets/star.png"));
  giveStars(lena, 0, 1);
  lena.touch("assets/close.png");
  EXPECT_EQ(lena.run([] { return gradesValue; }), Json({1, 1, 1}));

  openFeedbackForm(lena);
  giveStars(lena, 0, 1);
  lena.touch("assets/done.png");
  EXPECT_EQ(newestToast(lena).substr(0, 60), "Please give the grade for the category 'Pictures and the man");
  giveStars(lena, 1, 1);
  giveStars(lena, 2, 3);
  giveStars(lena, 2, 2);
  for (auto nothing : {"", "NA"}) {
    lena.fill("Feedback", nothing);
    lena.touch("assets/done.png");
    EXPECT_EQ(newestToast(lena), "Please enter some feedback or select from the dropdown list.");
  }
  lena.touch("assets/activity_info.png");
  lena.touch("assets/close.png");
  lena.touch("Select feedback");
  lena.touch("I would love to read what happens next.");
  // Waits until the app has unpacked its pictures. The next change to the disk is then the saving of the
  // grade, which has to fail.
  lena.settle();
  lena.failDiskOperation(1);
  lena.touch("assets/done.png");
  EXPECT_TRUE(lena.shows("assets/done.png")) << "the grade could not be saved";
  EXPECT_EQ(storedGrade(lena), "NA, NA");
  lena.touch("assets/done.png");
  EXPECT_FALSE(lena.shows("assets/done.png"));
  EXPECT_EQ(storedGrade(lena), "2, I would love to read what happens next.");
  EXPECT_NE(lena.read(work).find("{Overall:2;},}"), std::string::npos);

  // The selected feedback is offered again for the next work, until the teacher types other words.
  openFeedbackForm(lena);
  EXPECT_TRUE(lena.shows("I would love to read what happens next."));
  for (int category : {0, 1, 2}) giveStars(lena, category, 1);
  lena.fill("Feedback", "What a snail!");
  lena.touch("assets/done.png");
  EXPECT_EQ(storedGrade(lena), "1, What a snail!");
}

TEST(Grades, AreShownWithTheirDescriptions) {
  App tablet;
  openWork(tablet);
  tablet.run(
      [] { grades_handler::showGrade("{EditorRating:{Story:2;},{Pictures:1;},{Overall:3;},}", "grades"); });
  EXPECT_TRUE(tablet.shows("assets/stars/2.png"));
  EXPECT_FALSE(tablet.shows("assets/stars/1.png")) << "the template has no category \"Pictures\"";
  tablet.touch("Story");
  EXPECT_TRUE(tablet.shows("I can follow it.") && tablet.shows("Nearly."));
  tablet.touch("assets/close.png");
  tablet.touch("assets/stars/3.png");
  EXPECT_TRUE(tablet.shows("Wonderful!"));
  tablet.key("back");
  tablet.key("back");
  EXPECT_FALSE(tablet.shows("Overall"));
  tablet.run([] { grades_handler::showGrade({}, "grades"); });
  EXPECT_EQ(newestToast(tablet), "No grades data found");
}

}  // namespace app
