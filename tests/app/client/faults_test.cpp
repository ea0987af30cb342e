// The services fail at any step, and what others have packed is made to harm.
#include <zip.h>

#include "app/aws/s3.h"
#include "tests/app/client/devices.h"

namespace app {

class Faults : public Devices {
 protected:
  void SetUp() override {
    Devices::SetUp();
    classCode = "owls";
    removeCreateClassUI = [&](auto, auto) { done = "Success"; };
    removeJoinClassUI = [&](auto, auto, auto) { done = "Success"; };
    onReviewModeEditorCallback = [&](bool, const std::string&, const Json& payload) {
      done = "Success";
      books = payload;
    };
  }
  void TearDown() override {
    removeCreateClassUI = nullptr;
    removeJoinClassUI = nullptr;
    onReviewModeEditorCallback = nullptr;
    Devices::TearDown();
  }

  // The first request fails, at the next try the second, and so on, until the operation gets through. Each
  // try has to end with one message, and to leave things so that the next one gets further.
  void getsThrough(const std::function<void(const std::string& round)>& operation,
                   const std::string& thanks = "") {
    const std::pair<std::string, std::string> faults[] = {
        {"web", "refused"}, {"web", "garbage"}, {"storage", "503"}};
    for (auto& [service, how] : faults) {
      int step = 1;
      for (bool isThrough = false; !isThrough && step < 12; ++step) {
        cloud->fail({{.service = service, .how = how, .first = step, .count = 1}});
        done = "";
        std::string message = ends([&] { operation(service + how); });
        if (message.starts_with(already)) message.erase(0, already.size());
        isThrough = message == thanks && (!thanks.empty() || done == "Success");
        const bool tells = message.find("ERROR") == 0 || message.find("ailed") != message.npos;
        EXPECT_TRUE(isThrough || (tells && done.empty() && message.find(" | ") == message.npos))
            << service << " " << how << " " << step << ": " << message << " " << done;
      }
      EXPECT_LT(step, 12);
      cloud->heal();
    }
  }

  // A student who joins again, because fetching the course had failed, hears this first.
  const std::string already = "You have already joined this classroom. Getting your classroom data...";
  std::string done;
  Json books;
};

TEST_F(Faults, EndASchoolsOperationsWithOneMessageAndTheNextTryWorks) {
  signIn("sch001.lena");
  const std::string pack = setting("webAddress") + "/VYP/tallowin/co/first_stories/content_org.zip";
  getsThrough([&](auto& round) {
    parseHandlerPBF->createClassroom(usersessiondata, round, "Owls", "", "course",
                                     textAt(usersessiondata, "userObjectId"), pack);
  });
  getsThrough([&](auto&) { parseHandlerPBF->getClassroomsCreatedByATeacher(usersessiondata); });

  signIn("sch001.noor");
  getsThrough([&](auto& round) { parseHandlerPBF->joinClassroomByClasscode(usersessiondata, round); });
  getsThrough([&](auto&) { parseHandlerPBF->getClassroomsJoinedByAStudent(usersessiondata); });

  const std::string handedIn =
      "You have submitted the activity successfully to teacher. Please close this My Activity page and open "
      "again "
      "to see the updated status.";
  getsThrough(
      [&](auto&) {
        ASSERT_TRUE(writeFile(documents / "sch001.noor.zip", "hers"));
        parseHandlerPBF->uploadActivityFile(usersessiondata, "owls", "My_Animal", "sch001.noor.zip",
                                            documents / "sch001.noor.zip");
      },
      handedIn);
}

TEST_F(Faults, EndAReviewsOperationsWithOneMessageAndTheNextTryWorks) {
  signIn("edith");
  getsThrough([&](auto&) { parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated"); });
  const std::string id = textAt(books[0], "objectId"),
                    folder = *getFolderNameFromUrl(textAt(books[0], "bookXml"), "/");
  ends([&] { parseHandlerPBF->createZipFile(folder); });

  std::string reset;  // each round needs the book as it was
  auto fresh = [&](const std::string& round) {
    if (std::exchange(reset, round) != round)
      cloud->desk({"set", "BooksCreated", id, "status=Reviewing", "reviewstatus=EdDld", "bpobjectId:=null"});
  };
  getsThrough([&](auto& round) {
    fresh(round);
    parseHandlerPBF->ReviewModeassignToReviewerByEditor(usersessiondata, "BooksCreated", id, "ravi");
  });
  getsThrough([&](auto& round) {
    fresh(round);
    parseHandlerPBF->ReviewModeRejectBookByEditor(usersessiondata, "BooksCreated", id, "Not yet.");
  });
  for (auto name : {"-bk.zip", "-ic.jpg"})
    ASSERT_TRUE(writeFile(documents / ("Review/" + folder + "/" + folder + name), name));
  getsThrough([&](auto& round) {
    fresh(round);
    parseHandlerPBF->ReviewModeApproveBookByEditor(usersessiondata,
                                                   {{"bookscreatorsclass", "BooksCreated"},
                                                    {"bookspublishedclass", "BooksPublished"},
                                                    {"objectId", id}});
  });
  EXPECT_EQ(Client(*cloud).get("query", {{"class", "BooksPublished"}}).size(),
            1);  // however often it was tried
}

TEST_F(Faults, NothingOfAHarmfulArchiveComesToTheDocuments) {
  signIn("sch001.mia");
  const Path archive = temporary / "made.zip";
  auto make = [&](const std::vector<std::string>& members, bool withLink) {
    removeFile(archive);
    makeFolder(temporary / "x");
    zip_t* zip = zip_open(onDisk(archive)->c_str(), ZIP_CREATE, nullptr);
    for (auto& name : members) {
      auto index = zip_file_add(zip, name.c_str(), zip_source_buffer(zip, "evil", 4, 0), 0);
      if (withLink) zip_file_set_external_attributes(zip, index, 0, ZIP_OPSYS_UNIX, 0120777u << 16);
    }
    zip_close(zip);
  };
  struct {
    std::vector<std::string> members;
    bool withLink, isTaken;
  } cases[] = {
      {{"arr.xml", "sch001.mia_userdata.cfg", "sch001.mia_global.db", "appglobal_online.cfg", "Assets/x.png"},
       false,
       true},
      {{"arr.xml", "../sch001.mia_userdata.cfg"}, false, false},
      {{"arr.xml", "/tmp/x"}, false, false},
      {{"arr.xml"}, true, false},
  };
  const auto before = listFolder(documents / "");
  const auto session = readFile(documents / "sch001.mia_userdata.cfg");
  for (auto& [members, withLink, isTaken] : cases) {
    make(members, withLink);
    s3::uploadFile({"sch001", setting("storageHost")}, "sch001/owls/My_Animal/", "sch001.mia.zip", archive);
    const std::string message = ends([&] {
      parseHandlerPBF->checkTeacherFeedbackForActivity(usersessiondata, "owls", "My_Animal", "sch001.mia.zip",
                                                       "none");
    });
    EXPECT_EQ(message == "ERROR - Failed to download the activity. Please try again.", !isTaken) << message;
    EXPECT_EQ(readFile(documents / "sch001.mia_userdata.cfg"), session);
    EXPECT_EQ(listFolder(documents / "sch001.mia_owls/My_Animal"),
              isTaken ? std::vector<std::string>{"arr.xml"} : std::vector<std::string>());
    removeTree(documents / "sch001.mia_owls");
    EXPECT_EQ(listFolder(documents / ""), before);
  }
}

}  // namespace app
