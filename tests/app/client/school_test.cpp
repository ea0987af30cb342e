// A class of the school sch001 works through an activity: lena teaches, mia, tim and zoe learn.
#include "app/grading.h"
#include "tests/app/client/devices.h"

namespace app {

class SchoolDay : public Devices {
 protected:
  void SetUp() override {
    Devices::SetUp();
    classCode = "owls";
    removeCreateClassUI = [&](auto result, auto objectId) { shown = result + " " + objectId; };
    removeJoinClassUI = [&](auto result, auto, auto title) { shown = result + " " + title; };
    updatelistofcourses = [&](const Json& list) {
      courses = list;
      stopProgressDialog("You can create the classroom now.");
    };
    updateListOfStudents = [&](const Json& list, auto&) { members = list; };
    checkClassActivityCallBack = [&] { ++checks; };
  }
  void TearDown() override {
    removeCreateClassUI = nullptr;
    removeJoinClassUI = nullptr;
    updatelistofcourses = nullptr;
    updateListOfStudents = nullptr;
    checkClassActivityCallBack = nullptr;
    Devices::TearDown();
  }

  void createClassroom() {
    signIn("sch001.lena");
    ends([] { parseHandlerPBF->getAvailableCourses(); });
    EXPECT_EQ(ends([&] {
                parseHandlerPBF->createClassroom(
                    usersessiondata, "owls", "The Owls", "We write.", textAt(courses[0], "objectId"),
                    textAt(usersessiondata, "userObjectId"), textAt(courses[0], "content_org_url"));
              }),
              "");
  }
  std::string join(const std::string& code) {
    return ends([&] { parseHandlerPBF->joinClassroomByClasscode(usersessiondata, code); });
  }

  // Packs a project as the screens do, flat and under the given name.
  static Path packed(const std::string& project, const std::string& name) {
    const Path archive = documents / (name + ".zip");
    for (auto& file : listFolder(documents / project)) {
      if (folderExists(documents / project / file)) continue;
      addToZip(archive, documents / project / file, file, [](bool isError) { EXPECT_FALSE(isError); });
      finishWork();
    }
    return archive;
  }
  static void edit(const std::string& file, const std::string& from, const std::string& to) {
    auto text = readFile(documents / file).value_or("");
    ASSERT_NE(text.find(from), text.npos) << text;
    ASSERT_TRUE(writeFile(documents / file, text.replace(text.find(from), from.size(), to)));
  }
  static std::string etagOf(const std::string& username) {
    auto rows = PBFGlobalDb.rows("SELECT etagvalue FROM Activities WHERE username = ?", {username});
    return rows.empty() ? "" : rows[0]["etagvalue"];
  }

  std::string shown;
  Json courses, members;
  int checks = 0;
};

TEST_F(SchoolDay, FromTheFirstSignUpToAGradedActivity) {
  createClassroom();
  EXPECT_EQ(shown.substr(0, 8), "Success ");
  EXPECT_TRUE(fileExists(documents / "sch001.lena_owls/content_org.xml"));
  EXPECT_TRUE(fileExists(documents / "sch001.png"));

  use("zoe");
  EXPECT_EQ(ends([] {
              parseHandlerPBF->createUser("sch001.zoe", "moonlight", "zoe@example.org", "Zoe Adler",
                                          "Student", "7-9", "", gAppGlobalData);
            }),
            "User creation and sign-in successful.");
  EXPECT_EQ(join("owls"), "");
  signIn("sch001.tim");
  EXPECT_EQ(join("Owls"),
            "ERROR - The classroom for this classcode does not exist. Please check the classcode");
  EXPECT_EQ(join("owls"), "");

  signIn("sch001.mia");
  EXPECT_EQ(join("owls"), "");
  EXPECT_EQ(shown, "Success The Owls");
  const std::string own = "sch001.mia_owls/My_Animal";
  edit(own + "/My_Animal.xml", "textstr=\"My Animal\"", "textstr=\"My Snail\"");
  ASSERT_TRUE(writeFile(documents / own / "photo.JPG", "a snail"));
  removeFile(documents / "sch001.mia_owls/content_org.xml");
  EXPECT_EQ(join("owls"), "You have already joined this classroom. Getting your classroom data...");
  EXPECT_TRUE(fileExists(documents / "sch001.mia_owls/content_org.xml"));
  EXPECT_EQ(textAt(getGradeNFeedBackFromProject(own, "My_Animal"), "title"), "My Snail");

  EXPECT_EQ(
      ends([&] {
        parseHandlerPBF->uploadActivityFile(usersessiondata, "owls", "My_Animal", "sch001.mia.zip",
                                            packed(own, "sch001.mia"));
      }),
      "You have submitted the activity successfully to teacher. Please close this My Activity page and open "
      "again to see the updated status.");
  EXPECT_EQ(getActivityStatus("My_Animal", "sch001.mia"), "Submitted");
  EXPECT_FALSE(fileExists(documents / "sch001.mia.zip"));
  EXPECT_EQ(ends([&] {
              parseHandlerPBF->checkTeacherFeedbackForActivity(usersessiondata, "owls", "My_Animal",
                                                               "sch001.mia.zip", etagOf("sch001.mia"));
            }),
            "Your teacher has not sent the feedback on this activity yet.");

  signIn("sch001.lena");
  const std::string hers = "sch001.lena_owls/My_Animal/sch001.mia";
  parseHandlerPBF->checkClassActivity(usersessiondata, "owls", "My_Animal", Json::array());
  finishWork();
  EXPECT_EQ(checks, 1);
  EXPECT_EQ(members.size(), 3);
  EXPECT_EQ(textAt(getGradeNFeedBackFromProject(hers, "sch001.mia"), "title"), "My Snail");
  EXPECT_EQ(readFile(documents / hers / "photo.JPG"), "a snail");
  EXPECT_EQ(getActivityStatus("My_Animal", "sch001.mia"), "Submitted");

  edit(hers + "/sch001.mia.xml", "type=\"grade\" textstr=\"NA\"", "type=\"grade\" textstr=\"3\"");
  edit(hers + "/sch001.mia.xml", "type=\"feedback\" textstr=\"NA\"",
       "type=\"feedback\" textstr=\"It&apos;s slow!\"");
  packed(hers, "sch001.mia");
  const Json files = Json::parse(R"([{"studentactivityfile": "sch001.mia.zip"}])");
  EXPECT_EQ(
      ends([&] {
        parseHandlerPBF->uploadTeacherFeedbackForActivity(usersessiondata, "owls", "My_Animal", files);
      }),
      "You have successfully submitted feedback to students. Please close this Students Activity page and "
      "open again to see the updated status.");
  EXPECT_EQ(getActivityStatus("My_Animal", "sch001.mia"), "Teacher Feedback");
  // The teacher's own version is no news to her.
  cloud->fail({{.service = "storage", .path = "sch001.mia.zip", .how = "503"}});
  parseHandlerPBF->checkClassActivity(usersessiondata, "owls", "My_Animal",
                                      {{{"studentactivityfile", "sch001/owls/My_Animal/sch001.mia.zip"},
                                        {"etagvalue", etagOf("sch001.mia")}}});
  finishWork();
  EXPECT_EQ(checks, 2);
  EXPECT_EQ(getActivityStatus("My_Animal", "sch001.mia"), "Teacher Feedback");
  cloud->heal();

  use("sch001.mia");
  EXPECT_EQ(
      ends([&] {
        parseHandlerPBF->checkTeacherFeedbackForActivity(usersessiondata, "owls", "My_Animal",
                                                         "sch001.mia.zip", etagOf("sch001.mia"));
      }),
      "You have received teacher feedback for this activity. Please close this My Activity page and open it "
      "again.");
  auto row = PBFGlobalDb.rows("SELECT * FROM Activities");
  ASSERT_EQ(row.size(), 1);
  EXPECT_EQ(row[0]["grade"] + row[0]["status"] + row[0]["feedback"], "3Teacher FeedbackIt's slow!");
  EXPECT_EQ(listFolder(documents / ""),
            (std::vector<std::string>{"appglobal_online.cfg", "sch001.mia_global.db", "sch001.mia_owls",
                                      "sch001.mia_userdata.cfg", "sch001.png"}));
}

}  // namespace app
