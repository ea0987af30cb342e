// Measures how long it takes to read and build a teacher's list of the works for one activity. The class has
// 35 pupils and 20 activities.
#include <sstream>

#include "app/course/grading.h"
#include "app/databases.h"
#include "app/list_handler.h"
#include "benchmarks/support.h"
#include "engine/window/window.h"

using namespace engine;

namespace {

constexpr int pupils = 35, activities = 20, rounds = 9;

// All pupils have submitted everything, and the works in the list are on this device already.
bool fillClass() {
  using namespace app;
  usersessiondata = {{"username", "sch001.lena"}, {"userrole", "Teacher"}, {"isLoggedIn", true}};
  classCode = "owls";
  topicName = "animals";
  course::index = 1;
  const Path pack = documents / "sch001.lena_owls";
  bool isWritten =
      writeFile(pack / contentorgfilename,
                R"(<pack><class><subject><topic dir="animals"><createbook dir="a0"/></topic></subject>
                              </class></pack>)");
  studentsOfSchool = Json::array();
  userTable(StudentsTableName);
  userTable(ActivityTableName);
  PBFGlobalDb.runTransaction([&] {
    for (int i = 0; i < pupils; ++i) {
      const std::string id = std::to_string(i), name = "sch001.pupil" + id;
      studentsOfSchool->push_back(
          {{"objectId", id}, {"username", name}, {"fullname", "Amelia Wilson " + id}});
      isWritten &=
          PBFGlobalDb.run("INSERT INTO Students (classcode, studentObjectId) VALUES ('owls', ?)", {id});
      isWritten &= writeFile(pack / ("a0/" + name + "/" + name + ".xml"), "<book/>");
      for (int activity = 0; activity < activities; ++activity)
        writeActivityToDatabase({name, "a" + std::to_string(activity), "owls", "Submitted", "3",
                                 "I would love to read what happens next.", "1a"});
    }
    return true;
  });
  return isWritten;
}

int visit() {
  return runApp({.title = "A class", .start = [] {
                   if (!startOnNewDevice()) return;
                   if (!fillClass()) return quit();
                   app::list_handler::init();
                   after(2s, [] {
                     std::printf("%f\n", medianTime(rounds, [] {
                                   app::list_handler::membersChanged();  // reads and builds the list again
                                   paintWindow();
                                 }));
                     quit();
                   });
                 }});
}

}  // namespace

int main(int argc, char** argv) {
  if (argc == 2) return visit();
  VirtualDisplay display;
  std::istringstream output(startProgram({argv[0], "visit"}).output());
  double list = 1e9;
  output >> list;
  return printTable("A class of 35 with 20 activities",
                    {{"until the teacher's list is shown", list, 100, "ms"}});
}
