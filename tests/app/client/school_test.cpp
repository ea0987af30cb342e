// A class of the school sch001 and its activity. lena is the teacher; mia, tim and zoe are students.
#include <future>

#include "app/aws/s3.h"
#include "app/course/grading.h"
#include "tests/app/client/person.h"
#include "tests/cloud/client.h"

namespace app {
namespace {

// ---- The calls of the classroom screens ----

Json classroomOf(Person& teacher, const std::string& code) {
  teacher.resultOf([](auto&) { parseHandlerPBF->getAvailableCourses(); });
  const Json course = teacher.lastPayload()[0];
  return {code, course["objectId"], course["content_org_url"]};
}

void createClass(const Json& in) {
  parseHandlerPBF->createClassroom(usersessiondata, in[0], "The Owls", "We write.", in[1],
                                   textAt(usersessiondata, "userObjectId"), in[2]);
}
void joinClass(const Json& code) { parseHandlerPBF->joinClassroomByClasscode(usersessiondata, code); }

// Packs a project without its subfolders. `handIn` uploads it as a student, `handBack` as the teacher.
Path pack(const std::string& project, const std::string& name) {
  const Path archive = documents / (name + ".zip");
  for (auto& file : listFolder(documents / project)) {
    if (folderExists(documents / project / file)) continue;
    addToZip(archive, documents / project / file, file, [](bool isError) {
      if (isError) print("not packed");
    });
    while (pendingWork() > 0)
      if (waitForPosted(10s)) runPosted();
  }
  return archive;
}
void handIn(const Json& name) {
  parseHandlerPBF->uploadActivityFile(usersessiondata, "owls", "My_Animal", name.get<std::string>() + ".zip",
                                      pack(textAt(usersessiondata, "username") + "_owls/My_Animal", name));
}
void handBack(const Json& student) {
  pack("sch001.lena_owls/My_Animal/" + student.get<std::string>(), student);
  parseHandlerPBF->uploadTeacherFeedbackForActivity(
      usersessiondata, "owls", "My_Animal",
      Json::array({{{"studentactivityfile", student.get<std::string>() + ".zip"}}}));
}

std::string etagOf(const std::string& student) {
  return PBFGlobalDb.rows("SELECT etagvalue FROM Activities WHERE username = ?", {student})[0]["etagvalue"];
}
void askForFeedback(const Json&) {
  const std::string own = textAt(usersessiondata, "username");
  parseHandlerPBF->checkTeacherFeedbackForActivity(usersessiondata, "owls", "My_Animal", own + ".zip",
                                                   etagOf(own));
}
void collectWorks(const Json& knownStudents) {
  Json known = Json::array();
  for (auto& student : knownStudents)
    known.push_back({{"studentactivityfile", "sch001/owls/My_Animal/" + student.get<std::string>() + ".zip"},
                     {"etagvalue", etagOf(student)}});
  parseHandlerPBF->checkClassActivity(usersessiondata, "owls", "My_Animal", known);
}

Json rowOf(Person& person, const std::string& student) {
  return person.run(
      [](const Json& student) -> Json {
        auto row =
            PBFGlobalDb.rows("SELECT * FROM Activities WHERE username = ?", {student.get<std::string>()});
        return row[0]["status"] + ", " + row[0]["grade"] + ", " + row[0]["feedback"];
      },
      student);
}

void replaceInFile(Person& person, const std::string& file, const std::string& from, const std::string& to) {
  std::string text = person.read("documents/" + file);
  ASSERT_NE(text.find(from), text.npos) << text;
  person.write("documents/" + file, text.replace(text.find(from), from.size(), to));
}

}  // namespace

class SchoolWithEachClient : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(App, SchoolWithEachClient, testing::Values("", "parsehandler_Kmt"));

TEST_P(SchoolWithEachClient, FromTheFirstSignUpToAGradedActivity) {
  Cloud cloud(Cloud::full, "127.0.0.2");  // like a school's server, which other devices can reach
  Person lena(cloud, GetParam()), mia(cloud, GetParam()), tim(cloud, GetParam()), zoe(cloud, GetParam());
  for (Person* person : {&lena, &mia, &tim, &zoe}) person->run([] { classCode = "owls"; });

  lena.signIn("sch001.lena", "Teacher");
  EXPECT_EQ(lena.resultOf(createClass, classroomOf(lena, "owls")), "created");
  EXPECT_EQ(lena.resultOf(createClass, classroomOf(lena, "owls")),
            "ERROR - Please give a different classcode.");
  EXPECT_TRUE(lena.has("documents/sch001.lena_owls/content_org.xml"));
  EXPECT_TRUE(lena.has("documents/sch001.png"));

  EXPECT_EQ(zoe.resultOf([](auto&) {
    parseHandlerPBF->createUser("sch001.zoe", "moonlight", "zoe@example.org", "Zoe Adler", "Student", "7-9",
                                "", gAppGlobalData);
  }),
            (*GetParam() ? "" : "User creation and sign-in successful. "s) +
                "Your school first has to confirm that you are a pupil.");
  EXPECT_EQ(zoe.resultOf(joinClass, "owls"),
            "ERROR - Failed to join the classroom. Your school first has to confirm that you are a pupil.");
  cloud.adminCommand({"set", "Students1", "sch001.zoe", "confirmed:=true"});
  tim.signIn("sch001.tim");
  mia.signIn("sch001.mia");
  EXPECT_EQ(mia.resultOf(joinClass, "eagles"),
            "ERROR - The classroom for this classcode does not exist. Please check the classcode");
  for (Person* student : {&mia, &tim, &zoe}) EXPECT_EQ(student->resultOf(joinClass, "owls"), "joined");
  EXPECT_EQ(mia.lastPayload(), "The Owls");

  // An archive whose name ends in "_print" is an order for a printed copy. The teacher doesn't get it.
  EXPECT_EQ(tim.resultOf(handIn, "sch001.tim_print").substr(0, 52),
            "Thank you for submitting the activity for printing t");
  tim.resultOf([](auto&) { parseHandlerPBF->getSalesStatus(usersessiondata); });
  EXPECT_TRUE(tim.shows("My_Animal") && tim.shows("NewRequest"));
  const Json order = Json::parse(cloud.adminCommand({"list", "Sales"}));
  zoe.resultOf(handIn, "sch001.zoe_print");  // her own order, which isn't printed with tim's
  const std::string printer = cloud.folder() + "/printer";
  EXPECT_EQ(cloud.adminCommand({"order", order["objectId"], printer}), printer + "/sch001.tim_print.zip\n");
  EXPECT_NE(cloud.adminCommand({"list", "Sales"}).find("InProgress"), std::string::npos);

  // The pupil's work is kept when the course is downloaded again.
  const std::string own = "sch001.mia_owls/My_Animal";
  replaceInFile(mia, own + "/My_Animal.xml", "textstr=\"My animal\"", "textstr=\"My Snail\"");
  mia.write("documents/" + own + "/photo.JPG", "a snail");
  EXPECT_EQ(mia.resultOf([](auto&) { parseHandlerPBF->getClassroomsJoinedByAStudent(usersessiondata); }),
            "classrooms | joined");

  EXPECT_EQ(
      mia.resultOf(handIn, "sch001.mia"),
      "You have submitted the activity successfully to teacher. Please close this My Activity page and open "
      "again to see the updated status.");
  EXPECT_EQ(rowOf(mia, "sch001.mia"), "Submitted, NA, NA");
  EXPECT_FALSE(mia.has("documents/sch001.mia.zip"));
  EXPECT_EQ(mia.resultOf(askForFeedback), "Your teacher has not sent the feedback on this activity yet.");
  cloud.fail({{.service = "storage", .how = "503"}});  // the work can't be looked up
  EXPECT_EQ(mia.resultOf(askForFeedback), "ERROR - Failed to ask for the feedback. Please try again.");
  EXPECT_EQ(lena.messagesOf(collectWorks, Json::array()),
            "checked | ERROR - Failed to fetch all activities of your students. Please try again.");
  cloud.heal();

  // The first work in the storage is an archive that can't be read. The teacher still gets the other works.
  lena.run([] {
    if (writeFile(temporary / "x", "no archive"))
      s3::uploadFile({"sch001", setting("storageHost"), backend::sessionToken()}, "sch001/owls/My_Animal/",
                     "sch001.aaa.zip", temporary / "x");
  });
  const std::string hers = "sch001.lena_owls/My_Animal/sch001.mia";
  EXPECT_EQ(lena.messagesOf(collectWorks, Json::array()), "checked");
  EXPECT_EQ(lena.lastPayload().size(), 3);  // the members, for the teacher's list
  EXPECT_EQ(rowOf(lena, "sch001.mia"), "Submitted, NA, NA");
  EXPECT_NE(lena.read("documents/" + hers + "/sch001.mia.xml").find("My Snail"), std::string::npos);
  EXPECT_EQ(lena.read("documents/" + hers + "/photo.JPG"), "a snail");

  replaceInFile(lena, hers + "/sch001.mia.xml", "type=\"grade\" textstr=\"NA\"",
                "type=\"grade\" textstr=\"3\"");
  replaceInFile(lena, hers + "/sch001.mia.xml", "type=\"feedback\" textstr=\"NA\"",
                "type=\"feedback\" textstr=\"It's slow!\"");
  EXPECT_EQ(
      lena.resultOf(handBack, "sch001.mia"),
      "You have successfully submitted feedback to students. Please close this Students Activity page and "
      "open again to see the updated status.");
  EXPECT_FALSE(lena.has("documents/sch001.mia.zip"));
  // The storage now has mia's work with lena's grade. lena's app knows this version, and doesn't download it.
  EXPECT_EQ(lena.messagesOf(collectWorks, {"sch001.mia"}), "checked");
  EXPECT_EQ(rowOf(lena, "sch001.mia"), "Teacher Feedback, NA, NA");

  EXPECT_EQ(
      mia.resultOf(askForFeedback),
      "You have received teacher feedback for this activity. Please close this My Activity page and open it "
      "again.");
  EXPECT_EQ(rowOf(mia, "sch001.mia"), "Teacher Feedback, 3, It's slow!");
  for (auto left : {"arr.xml", "frame.xml", "photo.JPG", "sch001.mia.xml", "sch001.mia.zip"})
    EXPECT_FALSE(mia.has("documents/"s + left)) << left;
}

// If only the reply was lost, a retry finds the existing object, and creates no second one.
TEST(School, CreatesNothingTwiceWhenAReplyIsLost) {
  Cloud cloud;
  Person lena(cloud);
  lena.signIn("sch001.lena");
  const Json owls = classroomOf(lena, "owls");
  auto order = [](const Json&) {
    if (writeFile(documents / "Fox_print.zip", "the pages"))
      parseHandlerPBF->uploadCreatorProjectFile(usersessiondata, "Fox_print.zip",
                                                documents / "Fox_print.zip");
  };
  auto loseReply = [&] { cloud.fail({{.service = "web", .path = "create", .how = "cut", .count = 1}}); };
  loseReply();
  EXPECT_EQ(lena.resultOf(createClass, owls),
            "ERROR - Failed to create the classroom. Please check your Internet connection.");
  EXPECT_EQ(lena.resultOf(createClass, owls), "created");
  EXPECT_EQ(lena.resultOf(createClass, owls), "ERROR - Please give a different classcode.");

  // The teacher creates the same class again on her other tablet. This succeeds only if the title, the
  // description and the course are those of the existing class.
  Person other(cloud);
  other.signIn("sch001.lena");
  Json comics = owls;
  comics[1] = "another course";
  EXPECT_EQ(other.resultOf(createClass, comics), "ERROR - Please give a different classcode.");
  EXPECT_EQ(other.resultOf(createClass, owls), "created");
  EXPECT_TRUE(other.has("documents/sch001.lena_owls/content_org.xml"));

  loseReply();
  EXPECT_EQ(lena.resultOf(order).substr(0, 5), "ERROR");
  for (int orders : {1, 2}) {  // the retry adds no second order, but a new order does
    EXPECT_EQ(lena.resultOf(order).substr(0, 9), "Thank you");
    EXPECT_EQ(std::ranges::count(cloud.adminCommand({"list", "Sales", "username=sch001.lena"}), '\n'),
              orders);
  }
}

TEST(School, WorksAfterItsServicesHaveMoved) {
  Cloud cloud(Cloud::full, "127.0.0.2");
  Person lena(cloud);
  lena.signIn("sch001.lena");
  lena.end();
  for (auto host : {"127.0.0.3", "127.0.0.4"}) cloud.move(host);
  lena.start();
  lena.settle();
  EXPECT_EQ(lena.messagesOf([](const Json&) {
                  EXPECT_TRUE(writeFile(documents / "Fox_print.zip", "the pages"));
                  parseHandlerPBF->uploadCreatorProjectFile(usersessiondata, "Fox_print.zip",
                                                            documents / "Fox_print.zip");
                })
                .substr(0, 9),
            "Thank you");
  EXPECT_EQ(Json::parse(cloud.adminCommand({"list", "Sales"}))["activityname"], "Fox");
}

TEST(School, OpensItsClassroomsEvenIfACourseIsMissing) {
  Cloud cloud;
  Person lena(cloud), mia(cloud);
  lena.signIn("sch001.lena");
  mia.signIn("sch001.mia");
  for (auto code : {"bees", "owls"}) {
    EXPECT_EQ(lena.resultOf(createClass, classroomOf(lena, code)), "created");
    EXPECT_EQ(mia.resultOf(joinClass, code), "joined");
  }
  lena.run([] {
    s3::deleteFile({"sch001", setting("storageHost"), backend::sessionToken()},
                   "sch001/bees/content_org.zip");
  });
  auto list = [](const Json&) { parseHandlerPBF->getClassroomsJoinedByAStudent(usersessiondata); };
  EXPECT_EQ(mia.resultOf(list), "classrooms | joined");  // the course is still on this device
  Person tablet(cloud);
  tablet.signIn("sch001.mia");
  EXPECT_EQ(
      tablet.resultOf(list),
      "classrooms | joined | ERROR - Failed to get the course of the classroom \"The Owls\". Please try "
      "again.");
  EXPECT_TRUE(tablet.has("documents/sch001.mia_owls/content_org.xml"));
}

// When a pupil joins a class again, no busy dialog is open during the download. So she can sign out.
TEST(School, AddsNoClassForTheNextUser) {
  Cloud cloud;
  Person lena(cloud), mia(cloud);
  lena.signIn("sch001.lena", "Teacher");
  lena.resultOf(createClass, classroomOf(lena, "owls"));
  auto rejoinAndSignOut = [](const Json& code) {
    parseHandlerPBF->downloadClassroomInitialData(usersessiondata, {{{"classcode", code}}}, 1, false);
    parseHandlerPBF->logoutUser(usersessiondata);
  };
  for (auto code : {"owls", "class without a course"}) {
    mia.signIn("sch001.mia");
    EXPECT_EQ(mia.resultOf(rejoinAndSignOut, code), "");
  }
}

// The archive that should contain the course of a class can be unpacked, but contains another file.
TEST(School, DoesNotReportAWrongCourseAsAFullDisk) {
  Cloud cloud;
  Person lena(cloud), mia(cloud);
  lena.signIn("sch001.lena");
  mia.signIn("sch001.mia");
  EXPECT_EQ(lena.resultOf(createClass, classroomOf(lena, "owls")), "created");
  lena.write("documents/Fox/Fox.xml", "a fox");
  lena.run([] {
    s3::uploadFile({"sch001", setting("storageHost"), backend::sessionToken()}, "sch001/owls/",
                   "content_org.zip", pack("Fox", "Fox"));
  });
  EXPECT_EQ(mia.resultOf(joinClass, "owls"),
            "ERROR - Failed to get the course of the classroom \"The Owls\". Please try again.");
}

TEST(School, FindsTheNewestOfAThousandClassrooms) {
  Cloud cloud;
  Person lena(cloud), mia(cloud), tablet(cloud);
  lena.signIn("sch001.lena");
  for (auto* who : {&mia, &tablet}) who->signIn("sch001.mia");
  runSql(cloud,
         "WITH RECURSIVE old(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM old WHERE n < 1000) INSERT INTO "
         "objects (class, owner, fields) SELECT 'Classroom1', '', json_object('objectId', '0' || n, "
         "'schoolname', 'sch001', 'classcode', 'old' || n, 'createdAt', n, 'updatedAt', n) FROM old");
  EXPECT_EQ(lena.resultOf(createClass, classroomOf(lena, "owls")), "created");
  EXPECT_EQ(mia.resultOf(joinClass, "OWLS"), "joined");
  EXPECT_EQ(tablet.resultOf([](auto&) { parseHandlerPBF->getClassroomsJoinedByAStudent(usersessiondata); }),
            "classrooms | joined");
}

// While a teacher creates a class, another tablet uploads another course for the same class code. The class
// must get the course that the teacher has chosen.
TEST(School, OpensAClassWithTheCourseThatItsTeacherHasChosen) {
  Cloud cloud;
  Person lena(cloud), other(cloud), mia(cloud);
  for (Person* teacher : {&lena, &other}) teacher->signIn("sch001.lena");
  mia.signIn("sch001.mia");
  const Json owls = classroomOf(lena, "owls");
  cloud.fail({{.service = "web", .path = "/create", .how = "wait", .count = 1}});
  auto said = std::async(std::launch::async, [&] { return lena.resultOf(createClass, owls); });
  EXPECT_TRUE(waitUntil([&] { return cloud.hasHeldRequest(); }));
  other.run([] {
    EXPECT_TRUE(writeFile(temporary / "x", "another course"));
    s3::uploadFile({"sch001", setting("storageHost"), backend::sessionToken()}, "sch001/owls/",
                   "content_org.zip", temporary / "x");
  });
  cloud.heal();
  EXPECT_EQ(said.get(), "created");
  EXPECT_EQ(mia.resultOf(joinClass, "owls"), "joined");
}

// While the members of a class are queried, its teacher may be waiting for another request. The query must
// not close the busy dialog of that request.
TEST(School, QueriesMembersInTheBackground) {
  Cloud cloud;
  Person lena(cloud);
  lena.signIn("sch001.lena");
  EXPECT_EQ(lena.resultOf(createClass, classroomOf(lena, "owls")), "created");
  auto ask = [](const Json& code) { parseHandlerPBF->getClassroomObjectId(usersessiondata, code); };
  lena.run([] { startProgressDialog("Please wait"); });
  EXPECT_EQ(lena.messagesOf(ask, "owls"), "");
  EXPECT_EQ(lena.lastPayload(), Json::array());  // no members yet, and the screen gets the empty list
  EXPECT_EQ(lena.messagesOf(ask, "bees"), "");
  cloud.fail({{.service = "web", .how = "503"}});
  EXPECT_EQ(lena.messagesOf(ask, "owls"), "");
  EXPECT_TRUE(lena.run([](const Json&) -> Json { return progressDialogShown(); }));
}

TEST(School, HasAnyNumberOfStudents) {
  Cloud cloud;
  addRecords(cloud,
             "WITH RECURSIVE n(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM n WHERE n < 1995) "
             "SELECT 'Students1', json_object('objectId', 'id' || n, "
             "'username', 'sch001.s' || n, 'fullname', 'Student ' || n) FROM n");

  Person lena(cloud);
  lena.signIn("sch001.lena");  // also queries the students
  auto students = [](const Json&) -> Json {
    return {studentsOfSchool->size(), PBFGlobalDb.rows("SELECT * FROM StudentsOfSchool").size()};
  };
  // A reply has up to 999 students. So the app gets two full replies, and then an empty one.
  EXPECT_EQ(lena.run(students), Json({1998, 1998}));
}

TEST(School, TellsANewTeacherThatItHasToConfirm) {
  Cloud cloud;
  Person omar(cloud);
  const std::string confirmed = "Your school first has to confirm that you are a teacher.";
  EXPECT_EQ(omar.resultOf([](auto&) {
    parseHandlerPBF->createUser("sch001.omar", "moonlight", "omar@example.org", "Omar Diaz", "Teacher", "",
                                "", gAppGlobalData);
  }),
            "User creation and sign-in successful. " + confirmed);
  EXPECT_EQ(omar.resultOf(createClass, classroomOf(omar, "owls")),
            "ERROR - Failed to create the classroom. " + confirmed);
}

TEST(School, LetsPupilsLeaveAndTeachersDeleteAClass) {
  Cloud cloud;
  Person lena(cloud), mia(cloud), anna(cloud);
  lena.signIn("sch001.lena");
  mia.signIn("sch001.mia");
  for (Person* person : {&lena, &mia})
    person->run([] {
      classroomLeft = [](auto& code, bool isGone) { print(code + (isGone ? " is gone" : " stays")); };
    });
  auto leave = [](const Json& code) { parseHandlerPBF->leaveClassroomByClasscode(usersessiondata, code); };
  auto close = [](const Json& code) { parseHandlerPBF->deleteClassroom(usersessiondata, code); };
  EXPECT_EQ(lena.resultOf(createClass, classroomOf(lena, "owls")), "created");
  EXPECT_EQ(mia.resultOf(leave, "owls"),
            "ERROR - Failed to leave the classroom. The student has not joined this classroom.");
  EXPECT_EQ(mia.resultOf(joinClass, "owls"), "joined");
  EXPECT_EQ(mia.resultOf(close, "owls"),
            "ERROR - Failed to delete the classroom. You are not allowed to do this.");
  EXPECT_EQ(mia.resultOf(leave, "owls"), "You have successfully left the classroom.");
  EXPECT_FALSE(mia.has("documents/sch001.mia_owls/content_org.xml"));
  EXPECT_EQ(mia.resultOf(joinClass, "owls"), "joined");
  cloud.fail({{.service = "storage", .how = "503"}});
  EXPECT_EQ(lena.resultOf(close, "owls"), "ERROR - Failed to delete the classroom. Please try again.");
  EXPECT_TRUE(lena.printed("owls stays"));
  EXPECT_FALSE(lena.printed("owls is gone"));
  cloud.heal();
  EXPECT_EQ(lena.resultOf(close, "owls"), "You have successfully deleted the classroom.");
  EXPECT_FALSE(lena.has("documents/sch001.lena_owls/content_org.xml"));
  EXPECT_TRUE(lena.printed("owls is gone"));
  EXPECT_EQ(lena.resultOf(close, "owls"),
            "ERROR - Failed to delete the classroom. This classroom does not exist.");
  EXPECT_EQ(mia.resultOf(leave, "owls"),
            "ERROR - Failed to leave the classroom. The classroom for this classcode does not exist.");
  EXPECT_EQ(mia.resultOf([](auto&) { parseHandlerPBF->getClassroomsJoinedByAStudent(usersessiondata); }),
            "You have not joined any classroom yet. Please join a classroom.");

  // Users without a school join the open courses.
  anna.signIn("anna");
  EXPECT_EQ(anna.resultOf([](auto&) { parseHandlerPBF->getGlobalClassrooms(); }),
            "open courses | Courses fetched succesfully.");
  EXPECT_EQ(anna.resultOf(joinClass, anna.lastPayload()[0]["classcode"]), "joined");
  EXPECT_TRUE(anna.has("documents/anna_first_stories/content_org.xml"));
  anna.write("documents/Fox_print.zip", "the pages");
  EXPECT_EQ(anna.resultOf([](auto&) {
    parseHandlerPBF->uploadCreatorProjectFile(usersessiondata, "Fox_print.zip", documents / "Fox_print.zip");
  }),
            "ERROR - Copies can only be ordered from a school account.");
  EXPECT_FALSE(anna.has("documents/Fox_print.zip"));
  EXPECT_EQ(anna.resultOf([](auto&) {
    parseHandlerPBF->createClassroom(usersessiondata, "owls", "Owls", "", "", "", "");
  }),
            "ERROR - Only a teacher of a school can create a classroom.");
}

}  // namespace app
