// Failures of the services at any step, and malicious archives.
#include <zip.h>

#include "app/aws/s3.h"
#include "app/ftp.h"
#include "app/parse/tasks.h"
#include "tests/app/client/person.h"

namespace app {

using namespace cloud;

namespace {

// The first message for a student who joins again because the download of the course has failed.
const std::string alreadyJoined = "You have already joined this classroom. Getting your classroom data...";

// For each kind of fault in `faults`, calls `prepare` and then repeats an operation until it succeeds. In the
// first attempt the first request fails, in the second attempt the second one, and so on. Each failed attempt
// has to end with one error message, and must not block the next.
void retryUntilDone(
    Cloud& cloud, Person& person, const std::string& done, Person::Act act, const Json& in = {},
    const std::function<void()>& prepare = [] {}) {
  const std::pair<std::string, std::string> faults[] = {
      {"web", "refused"}, {"web", "garbage"}, {"web", "cut"}, {"storage", "503"}};
  for (auto& [service, how] : faults) {
    prepare();
    int step = 1;
    for (bool isDone = false; !isDone && step < 12; ++step) {
      cloud.fail({{.service = service, .how = how, .first = step, .count = 1}});
      std::string said = person.resultOf(act, {service + how, in});
      for (auto& text : {alreadyJoined + " | ", " | " + alreadyJoined})
        if (auto found = said.find(text); found != said.npos) said.erase(found, text.size());
      isDone = said == done;
      const bool reportsError = said.find("ERROR") == 0 || said.find("ailed") != said.npos;
      EXPECT_TRUE(isDone || (reportsError && said.find(" | ") == said.npos))
          << done << ": " << service << " " << how << " " << step << ": " << said;
    }
    EXPECT_LT(step, 12) << done;
    cloud.heal();
  }
}

}  // namespace

TEST(Faults, EndASchoolsOperationsWithOneMessageAndTheNextTryWorks) {
  Cloud cloud;
  Person lena(cloud), noor(cloud), edith(cloud);
  lena.signIn("sch001.lena");
  noor.signIn("sch001.noor");
  edith.signIn("edith");
  edith.messagesOf([](auto&) {  // uploads a small course to the web server
    if (!writeFile(temporary / "x", "<content/>")) return;
    addToZip(temporary / "pack.zip", temporary / "x", "content_org/content_org.xml", [](bool) {
      FtpConnection({setting("ftpHost"), std::stoi(setting("ftpPort")), setting("ftpUser"),
                     setting("ftpPassword"), backend::sessionToken()})
          .upload(temporary / "pack.zip", "/VYP/tallowin/pack-bk.zip");
    });
  });

  retryUntilDone(cloud, lena, "created", [](const Json& in) {
    parseHandlerPBF->createClassroom(usersessiondata, in[0], "Owls", "", "course",
                                     textAt(usersessiondata, "userObjectId"),
                                     setting("webAddress") + "/VYP/tallowin/pack-bk.zip");
  });
  retryUntilDone(cloud, noor, "joined",
                 [](const Json& in) { parseHandlerPBF->joinClassroomByClasscode(usersessiondata, in[0]); });
  retryUntilDone(cloud, noor, "classrooms | joined",
                 [](auto&) { parseHandlerPBF->getClassroomsJoinedByAStudent(usersessiondata); });
  retryUntilDone(
      cloud, noor,
      "Thank you for submitting the activity for printing to Tallowin Jubra N Grow Store. You can check the "
      "order status by clicking on Order Status button in the user information page.",
      [](auto&) {
        const Path archive = documents / "sch001.noor_print.zip";
        if (writeFile(archive, "hers"))
          parseHandlerPBF->uploadActivityFile(usersessiondata, "owls", "lion", archive.name, archive);
      });
}

TEST(Faults, EndAReviewsOperationsWithOneMessageAndTheNextTryWorks) {
  Cloud cloud;
  Person edith(cloud);
  edith.signIn("edith");
  retryUntilDone(cloud, edith, "ReviewModequeryNewUploadedBooksByEditor", [](auto&) {
    parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated");
  });
  const std::string id = edith.lastPayload()[0]["objectId"],
                    folder = *getFolderNameFromUrl(textAt(edith.lastPayload()[0], "bookXml"), "/");
  edith.resultOf([](const Json& folder) { parseHandlerPBF->createZipFile(folder); }, folder);
  for (auto ending : {"-bk.zip", "-ic.jpg"})
    edith.write("documents/Review/" + folder + "/" + folder + ending, "x");

  auto resetBook = [&] {
    cloud.adminCommand(
        {"set", "BooksCreated", id, "status=Reviewing", "reviewstatus=EdDld", "bpobjectId:=null"});
  };
  retryUntilDone(
      cloud, edith, "ReviewModeassignToReviewerByEditor",
      [](const Json& in) {
        parseHandlerPBF->ReviewModeassignToReviewerByEditor(usersessiondata, "BooksCreated", in[1], "ravi");
      },
      id, resetBook);
  retryUntilDone(
      cloud, edith, "ReviewModeRejectBookByEditor",
      [](const Json& in) {
        parseHandlerPBF->ReviewModeRejectBookByEditor(usersessiondata, "BooksCreated", in[1], "Not yet.");
      },
      id, resetBook);
  Person::Act approve = [](const Json& in) {
    parseHandlerPBF->ReviewModeApproveBookByEditor(usersessiondata,
                                                   {{"bookscreatorsclass", "BooksCreated"},
                                                    {"bookspublishedclass", "BooksPublished"},
                                                    {"objectId", in[1]}});
  };
  retryUntilDone(cloud, edith, "ReviewModeApproveBookByEditor", approve, id, resetBook);
  const std::string store = cloud.adminCommand({"list", "BooksPublished", "username=anna"});
  EXPECT_EQ(std::ranges::count(store, '\n'), 1) << store;  // all attempts together add one book

  // The editor's approval of the book's next version fails twice: the reply of the store is lost, and then
  // the book's status can't be updated. Before the editor tries again, the author submits a newer version. In
  // the end, readers find only the newest version.
  auto submitVersion = [&](const std::string& name) {
    resetBook();
    cloud.adminCommand({"set", "BooksCreated", id, "bookXml=https://somewhere/" + name + ".zip"});
    for (auto ending : {"-bk.zip", "-ic.jpg"})
      edith.write("documents/Review/" + name + "/" + name + ending, "x");
  };
  submitVersion("x8-Next");
  cloud.fail({{.service = "web", .path = "/create", .how = "cut"}});
  EXPECT_EQ(edith.resultOf(approve, {"", id}).substr(0, 12), "onCreateBook");
  cloud.fail({{.service = "web", .path = "/update", .how = "503", .first = 3}});
  EXPECT_EQ(edith.resultOf(approve, {"", id}).substr(0, 15), "Updating status");
  cloud.heal();
  submitVersion("x9-Next");
  EXPECT_EQ(edith.resultOf(approve, {"", id}), "ReviewModeApproveBookByEditor");
  const auto inStore = [&] {
    return cloud.adminCommand({"list", "BooksPublished", "username=anna", "status=Published"});
  };
  const std::string newest = inStore();
  EXPECT_EQ(std::ranges::count(newest, '\n'), 1) << newest;
  EXPECT_NE(newest.find("anna/x9-Next-bk.zip"), newest.npos) << newest;

  resetBook();
  cloud.fail({{.service = "ftp", .path = "STOR", .how = "550"}});
  submitVersion("x10-Last");
  EXPECT_EQ(edith.resultOf(approve, {"", id}).substr(0, 43), "ERROR: Book zip file could not be uploaded:");
  EXPECT_EQ(inStore(), newest);  // the store gets no book without its files
  cloud.heal();
  EXPECT_EQ(edith.resultOf(approve, {"", id}), "ReviewModeApproveBookByEditor");

  // The services do all that the next approval requests. Only the reply to its last request is lost, so the
  // app reports an error, and the editor tries again.
  submitVersion("x11-Late");
  cloud.fail({{.service = "web", .path = "/update", .how = "cut", .first = 2, .count = 1}});
  EXPECT_EQ(edith.resultOf(approve, {"", id}).substr(0, 15), "Updating status");
  EXPECT_EQ(edith.resultOf(approve, {"", id}), "ReviewModeApproveBookByEditor");
}

// A sync changes the record of each new book. If that fails, it tries again later, and gives up when about 50
// of these retries have failed. Here the first attempt fails for 53 books, but no retry does, so the sync
// succeeds. The list of books is also too long for one reply of the service.
TEST(Faults, AFewErrorsDoNotEndALongSync) {
  Cloud cloud;
  addRecords(cloud,
             "WITH RECURSIVE n(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM n WHERE n < 52) "
             "SELECT class, json_set(fields, '$.objectId', 'id' || n, "
             "'$.description', hex(zeroblob(30000))) FROM objects, n WHERE class = 'BooksCreated'");

  Person edith(cloud);
  edith.signIn("edith");
  cloud.fail({{.service = "web", .path = "/update", .how = "503", .count = 53}});
  EXPECT_EQ(edith.resultOf(
                [](auto&) { parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated"); }),
            "ReviewModequeryNewUploadedBooksByEditor");
  EXPECT_EQ(edith.lastPayload().size(), 53);
}

TEST(Faults, UnreadableBooksAreLeftOutOfASync) {
  Cloud cloud;
  const std::string web = textAt(cloud.settings(), "webAddress");
  for (auto& address : {"https://somewhere/x1-Bad.zip"s, web + "/x1-None.zip", web + "/:///x1-Bad.zip",
                        web + "/VYP/books/icons/A_Day_at_School.jpg", ""s})
    cloud.adminCommand({"set", "BooksCreated", "new", "username=anna", "title=Bad", "status=Uploaded",
                        "createdAt:=1", "bookXml=" + address});
  const Json good = Json::parse(cloud.adminCommand({"list", "BooksCreated", "title=The Red Balloon"}));
  cloud.adminCommand({"set", "BooksCreated", "new", "username=anna", "title=Full", "status=Uploaded",
                      "bookXml=" + textAt(good, "bookXml"), "description=" + std::string(63'700, 'x')});
  Person edith(cloud);
  edith.signIn("edith");
  EXPECT_EQ(edith.resultOf(
                [](auto&) { parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated"); }),
            "ReviewModequeryNewUploadedBooksByEditor | ERROR - Books that can't be opened were left out: 6");
  ASSERT_EQ(edith.lastPayload().size(), 1);
  EXPECT_EQ(edith.lastPayload()[0]["title"], "The Red Balloon");
}

TEST(Faults, AFullDiskDoesNotEndASync) {
  Cloud cloud;
  Person edith(cloud);
  edith.signIn("edith");
  Person::Act sync = [](auto&) {
    parseHandlerPBF->ReviewModequerySyncByEditor(usersessiondata, "BooksCreated");
  };
  EXPECT_EQ(edith.resultOf(sync), "ReviewModequeryNewUploadedBooksByEditor");
  const Json book = edith.lastPayload()[0];
  cloud.adminCommand({"set", "BooksCreated", "new", "username=anna", "title=Next", "status=Uploaded",
                      "bookXml=" + textAt(book, "bookXml")});
  edith.run([] {  // downloads can't be saved
    removeTree(temporary / computerName());
    EXPECT_TRUE(writeFile(temporary / computerName(), ""));
  });
  EXPECT_EQ(edith.resultOf(sync),
            "ReviewModequeryNewUploadedBooksByEditor | Not all books could be saved. Please free some space "
            "on this device and try again.");
  ASSERT_EQ(edith.lastPayload().size(), 1);
  EXPECT_EQ(edith.lastPayload()[0]["title"], book["title"]);
}

TEST(Faults, ASilentStorageDoesNotBlockTheApp) {
  Cloud cloud;
  cloud.adminCommand({"set", "BooksCreated", "new", "title=Fox", "reviewer=ravi", "reviewstatus=Assgn2Revwr",
                      "bookXml=https://somewhere/x1-Fox.zip"});
  Person ravi(cloud);
  ravi.signIn("ravi");
  cloud.fail({{.service = "storage", .how = "silent"}});
  ravi.run([] {
    const auto begun = std::chrono::steady_clock::now();
    parseHandlerPBF->ReviewModequerySyncByReviewer(usersessiondata, "BooksCreated");
    const Json lena{{"username", "sch001.lena"}, {"folder", "sch001"}, {"folderurl", setting("storageHost")}};
    parseHandlerPBF->checkClassActivity(lena, "owls", "lion", Json::array());
    parseHandlerPBF->checkTeacherFeedbackForActivity(lena, "owls", "lion", "sch001.mia.zip", "x");
    auto passed = [&] { return std::chrono::steady_clock::now() - begun; };
    while (passed() < 1s)
      if (waitForPosted(100ms)) runPosted();
    EXPECT_LT(passed(), 7s);  // a blocking request to the storage would take 8 s
  });
  ravi.kill();  // ends the app while its requests are still pending
}

TEST(Faults, AnExceptionInATaskClosesTheBusyDialog) {
  Cloud cloud;
  Person anna(cloud);
  anna.resultOf([](auto&) {
    [](std::string what) -> DetachedTask {
      co_await run("getusers", with("username", what));
      throw std::runtime_error(what);
    }("a mistake");
  });
  EXPECT_EQ(anna.errors().at(0).substr(0, 9), "a mistake");
}

TEST(Faults, AMaliciousArchiveReplacesNoDocuments) {
  Cloud cloud;
  Person mia(cloud);
  mia.signIn("sch001.mia");
  struct {
    Json members;
    bool withLink, isTaken;
  } cases[] = {
      {{"arr.xml", "sch001.mia_userdata.cfg", "sch001.mia_global.db", "appglobal_online.cfg", "Assets/x.png"},
       false,
       true},
      {{"arr.xml", "../sch001.mia_userdata.cfg"}, false, false},
      {{"arr.xml", "/tmp/x"}, false, false},
      {{"arr.xml"}, true, false},
  };
  auto session = mia.read("documents/sch001.mia_userdata.cfg");
  for (auto& [members, withLink, isTaken] : cases) {
    const std::string said = mia.resultOf(
        [](const Json& in) {
          const Path archive = temporary / "made.zip";
          makeFolder(temporary / "x");
          removeFile(archive);
          zip_t* zip = zip_open(fullPath(archive)->c_str(), ZIP_CREATE, nullptr);
          for (const std::string name : in[0]) {
            auto index = zip_file_add(zip, name.c_str(), zip_source_buffer(zip, "evil", 4, 0), 0);
            if (in[1]) zip_file_set_external_attributes(zip, index, 0, ZIP_OPSYS_UNIX, 0120777u << 16);
          }
          zip_close(zip);
          s3::uploadFile({"sch001", setting("storageHost"), backend::sessionToken()}, "sch001/owls/lion/",
                         "sch001.mia.zip", archive);
          parseHandlerPBF->checkTeacherFeedbackForActivity(usersessiondata, "owls", "lion", "sch001.mia.zip",
                                                           "none");
        },
        {members, withLink});
    EXPECT_EQ(said == "ERROR - Failed to download the activity. Please try again.", !isTaken) << said;
    EXPECT_EQ(mia.read("documents/sch001.mia_userdata.cfg"), session);
    EXPECT_EQ(mia.run([](const Json&) -> Json {
      Json all = {listFolder(documents / "sch001.mia_owls/lion"),
                  listFolder(temporary / computerName() / "arrivals")};
      removeTree(documents / "sch001.mia_owls");
      return all;
    }),
              Json({isTaken ? Json::array({"answered.txt", "arr.xml"}) : Json::array(), Json::array()}));
  }
}

}  // namespace app
