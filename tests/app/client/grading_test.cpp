#include "app/course/grading.h"

#include "app/creator/files.h"
#include "app/main.h"
#include "tests/engine/engine_test.h"

namespace app {

class Grading : public EngineTest {
 protected:
  void SetUp() override {
    usersessiondata = {{"username", "lena"}};
    classCode = "owls";
  }
  void TearDown() override {
    PBFGlobalDb = {};
    usersessiondata = categoriesList = criteriasList = feedbackList = nullptr;
    classCode = toplevelPath = projectName = "";
    creator::arr.clear();
    creator::frame.clear();
    creator::book = {};
  }
};

TEST_F(Grading, ReadsTemplatesAndGrades) {
  getGradesTemplateData("grades");
  EXPECT_TRUE(categoriesList.is_null());
  ASSERT_TRUE(writeFile(documents / "lena_owls/grades.xml", R"(<template>
      <feedback><text desc="Read it aloud."/></feedback>
      <grade><c name="Art"><s desc="A start" weight="1"/><s desc="Wonderful" weight="2"/></c>
             <c name="Smart Art"/><c name="Overall"/></grade></template>)"));
  getGradesTemplateData("grades");
  EXPECT_EQ(categoriesList, Json({"Art", "Smart Art", "Overall"}));
  EXPECT_EQ(criteriasList[0][1], Json({{"desc", "Wonderful"}, {"weight", "2"}}));
  EXPECT_EQ(feedbackList, Json({"Read it aloud."}));

  EXPECT_EQ(decodeGradesData("{EditorRating:{Art:2;},{Smart Art:1;},{Overall:3;},}"), Json({2, 1, 3}));
  EXPECT_EQ(decodeGradesData("{EditorRating:{Art:2;},{Overall:x;},}"), Json({2, nullptr, nullptr}));
  EXPECT_FALSE(decodeGradesData(std::nullopt));
  EXPECT_EQ(loadPlotData("{bgIndex:4; charIndex:1; situationIndex:12; objIndex:3;}"),
            Json({{"bgIndex", 4}, {"charIndex", 1}, {"situationIndex", 12}, {"objIndex", 3}}));
}

TEST_F(Grading, UsesTheLastObjectOfEachType) {
  EXPECT_EQ(getGradeNFeedBackFromProject("lena_owls", "none")["isPublished"], "true");
  ASSERT_TRUE(writeFile(documents / "lena_owls/book.xml", R"(<book published="false" isFree="no"><page><frame>
      <obj type="grade" textstr="1"/><obj type="grade" textstr="3"/><obj type="isFree" textstr="false"/>
      <obj type="EditorRating" textstr="{EditorRating:}"/></frame></page></book>)"));
  Json project = getGradeNFeedBackFromProject("lena_owls/", "book");
  EXPECT_EQ(project["grade"], "3");
  EXPECT_EQ(project["feedback"], "NA");
  EXPECT_EQ(project["isPublished"], "false");
  EXPECT_EQ(project["isFree"], "true");
  EXPECT_EQ(getGradesDataString("lena_owls", "book"), "{EditorRating:}");
}

TEST_F(Grading, KeepsOneRowForEachStudentAndActivity) {
  EXPECT_EQ(getActivityStatus("lion", "mia"), "");
  Activity activity{.username = "mia", .activityfile = "lion", .classcode = "owls", .status = "Submitted"};
  writeActivityToDatabase(activity);
  saveGradeNFeedBackToDB("lena_owls/lion/", "mia", "3", "It's good!");
  saveGradeNFeedBackToDB("Project/lena/", "mia", "1", "");
  activity.status = "Teacher Feedback";
  writeActivityToDatabase(activity);
  auto rows = PBFGlobalDb.rows("SELECT * FROM Activities");
  ASSERT_EQ(rows.size(), 1);
  EXPECT_EQ(rows[0]["status"] + rows[0]["grade"] + rows[0]["feedback"], "Teacher Feedback3It's good!");
}

// A grade is stored in a database row, which the teacher's list shows, and in the book file, which the pupil
// gets. They may differ only while the row has no feedback, because the app doesn't send a work without
// feedback to the pupil.
TEST_F(Grading, IsTheSameInRowAndBookAfterAnyFault) {
  auto grade = [](std::string stars, std::string words) {
    creator::book.grade = stars;
    creator::book.feedback = words;
    return creator::saveGradesNFeedback();
  };
  auto prepare = [&] {
    PBFGlobalDb = {};
    toplevelPath = "lena_owls/lion/";
    projectName = "mia";
    creator::arr.assign(1, {{}});
    creator::frame = {{{{5, 5, 1014, 674}}}};
    ASSERT_TRUE(creator::restoreAutosave());  // as when the book is opened
    creator::markUnmodified();
    writeActivityToDatabase(
        {.username = "mia", .activityfile = "lion", .classcode = "owls", .status = "Submitted"});
    ASSERT_TRUE(grade("2", "Nearly!"));
    PBFGlobalDb = {};
  };
  withEveryDiskFault(
      prepare, [&] { return grade("3", "Lovely!"); },
      [](std::optional<bool> isSaved) {
        const Activity row = gradedWork(toplevelPath, projectName);
        const Json book = getGradeNFeedBackFromProject("lena_owls/lion/mia", "mia");
        EXPECT_TRUE(row.feedback == "NA" || row.feedback == textAt(book, "feedback")) << row.feedback;
        EXPECT_TRUE(!isSaved || *isSaved == (row.feedback == "Lovely!"));
      });
}

TEST(Split, KeepsEmptyPieces) {
  using Pieces = std::vector<std::string>;
  EXPECT_EQ(split("Dear Anna,/nwell done/n", "/n"), (Pieces{"Dear Anna,", "well done", ""}));
  EXPECT_EQ(split("", "/n"), Pieces{""});
}

}  // namespace app
