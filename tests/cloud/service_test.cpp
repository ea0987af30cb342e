// The services as a process: crashes, full disks, damaged files, start and end.
#include <netinet/in.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "engine/base/events.h"
#include "engine/data/database.h"
#include "engine/data/xml.h"
#include "engine/net/ftp.h"
#include "engine/net/services.h"
#include "tests/cloud/client.h"
#include "tests/support/folder.h"
#include "tests/support/shell.h"

namespace engine {

using Service = CloudTest;

TEST_F(Service, StartsWithCompleteContent) {
  setFolders({.resources = "", .documents = cloud->folder() + "/app", .caches = "", .temporary = ""});
  auto fetch = [](const std::string& url, const Path& folder) {
    EXPECT_TRUE(httpBlocking({.url = url, .into = documents / "fetched.zip"}).ok()) << url;
    std::optional<bool> failed;
    unzip(documents / "fetched.zip", folder, [&](bool isError) { failed = isError; });
    while (!failed)
      if (waitForPosted(10s)) runPosted();
    EXPECT_EQ(failed, false) << url;
  };
  auto xml = [](const Path& file) {
    auto tree = parseXml(readFile(file).value_or(""));
    EXPECT_TRUE(tree) << file.name;
    return tree.value_or(xmlNode());
  };

  Client editor(*cloud);
  editor.logIn("edith@storymint.example", cloud->password("edith"));
  for (std::string cls : {"BooksCreated", "ComicsCreated"}) {
    auto books = editor.get("query", {{"class", cls}, {"where", {{"status", "Uploaded"}}}});
    ASSERT_EQ(books.size(), 1);
    std::string url = books[0]["bookXml"], name = url.substr(url.rfind('-') + 1);
    fetch(url, documents / cls);
    auto book = xml(documents / cls / (name.substr(0, name.size() - 4) + ".xml"));
    auto frames = xml(documents / cls / "frame.xml"), elements = xml(documents / cls / "arr.xml");
    EXPECT_EQ(book.child.size(), elements.child.size() + 1);  // plus the cover
    EXPECT_EQ(frames.child.size(), elements.child.size());
    auto picture = elements.child[0].child[0].child[0]["name"];
    EXPECT_TRUE(fileExists(documents / cls / picture.substr(picture.rfind('/') + 1))) << picture;
  }

  auto course = Client(*cloud).get("query", {{"class", "Course"}, {"where", {{"status", "Published"}}}})[0];
  fetch(textAt(course, "content_org_url"), documents / "");
  auto pack = documents / "content_org";
  auto content = xml(pack / "content_org.xml");
  std::vector<std::string> books;
  for (auto& topic : content.child.at(0).child.at(0).child) {
    EXPECT_TRUE(fileExists(pack / topic["icon"])) << topic["icon"];
    for (auto& item : topic.child) {
      EXPECT_TRUE(fileExists(pack / item["icon"])) << item["icon"];
      if (item.name == "createbook") xml(pack / item["dir"] / (item["dir"] + ".xml"));
      if (item.name == "readbook") books.push_back(editor["webAddress"] + "/VYP/" + item["dir"]);
    }
  }
  for (auto& book : books) EXPECT_TRUE(httpBlocking({.url = book}).ok()) << book;
  for (auto [cls, field] : {std::pair{"Assets", "assetFUrl"}, {"BooksPublished", "bookIcon"}})
    for (auto& thing : editor.get("query", {{"class", cls}}))
      EXPECT_TRUE(httpBlocking({.url = textAt(thing, field)}).ok()) << thing;
  auto texts = editor.get("get", {{"class", "Assets"}, {"objectId", editor["textPackId"]}});
  EXPECT_EQ(texts["assetPath"], "Assets/Abc");
  setFolders({});
}

TEST_F(Service, ServesThirtyAppsAtOnce) {
  Bytes book(200'000, 'b');
  Client editor(*cloud);
  editor.logInAsEditor(*cloud);
  atOnce(30, [&](int number) {
    Client app(*cloud);
    auto name = "app" + std::to_string(number);
    app.signUp(name);
    app.logIn(name + "@example.org", "secret");
    EXPECT_EQ(app.get("getusers", {{"username", name}})[0]["fullname"], Json());
    auto mine = book + name;
    EXPECT_EQ(httpBlocking(editor.storageRequest("PUT", "thirty/" + name, mine)).status, 200);
    EXPECT_EQ(httpBlocking(editor.storageRequest("GET", "thirty/" + name)).body, mine);
    EXPECT_EQ(httpBlocking(editor.storageRequest("GET", "thirty/", "", "?max-keys=1")).status, 200);
  });
}

// Kills the services at each disk operation of three requests: a new record, a new file, and a replaced file.
TEST_F(Service, LosesNothingThatWasConfirmed) {
  Cloud mortal(Cloud::empty);
  trust(mortal);
  Client app(mortal);
  app.signUp("first");
  mortal.adminCommand({"set", "_User", "first", "reviewrole=Editor"});
  httpBlocking(app.storageRequest("PUT", "bucket/same", "first"));
  bool died = true;
  for (int change = 1; died; ++change) {
    SCOPED_TRACE("dies at change " + std::to_string(change));
    mortal.fail({{.service = "disk", .path = "", .how = "die", .first = change}});
    auto name = std::to_string(change), fresh = "fresh " + name;
    auto made = app.post(
        "create", Json({{"class", "Sales"}, {"fields", {{"username", "first"}, {"n", change}}}}).dump());
    auto put = httpBlocking(app.storageRequest("PUT", "bucket/new" + name, fresh));
    auto again = httpBlocking(app.storageRequest("PUT", "bucket/same", fresh));
    died = again.status != 200;

    mortal.kill();
    mortal.start();
    auto found = app.get("query", {{"class", "Sales"}, {"where", {{"n", change}}}}).size();
    EXPECT_TRUE(found == 1 || (found == 0 && made.status != 200));
    auto got = httpBlocking(app.storageRequest("GET", "bucket/new" + name));
    EXPECT_TRUE(got.body == fresh || (got.status == 404 && put.status != 200)) << got.status << got.body;
    auto same = httpBlocking(app.storageRequest("GET", "bucket/same"));
    EXPECT_TRUE(same.body == fresh || again.status != 200);
    EXPECT_EQ(same.status, 200);
    // No incomplete or orphaned files remain on the disk.
    auto keys = httpBlocking(app.storageRequest("GET", "bucket/")).body;
    std::size_t files = 0, listed = 0;
    for (auto& file : std::filesystem::directory_iterator(mortal.folder() + "/files"))
      files += file.is_regular_file();
    for (auto at = keys.find("<Key>"); at != keys.npos; at = keys.find("<Key>", at + 1)) ++listed;
    EXPECT_EQ(files, listed);
    ASSERT_LT(change, 200);
  }
  trust(*cloud);
}

TEST_F(Service, WorksWithTheDataOfANewerVersion) {
  for (auto& table :
       runSql(*cloud, "SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite%'"))
    runSql(*cloud, "ALTER TABLE " + table["name"] + " ADD COLUMN newer");

  Client nina(*cloud), lena(*cloud);
  nina.signUp("nina");
  nina.create("Sales", {{"username", "nina"}});
  EXPECT_EQ(httpBlocking({.url = nina["webAddress"] + "/api/upload?name=Book.zip",
                          .method = "POST",
                          .headers = {{"X-Api-Key", nina["apiKey"]}, {"X-Session-Token", nina.token}},
                          .body = "a book"})
                .status,
            200);
  lena.logInAtSchool(*cloud, "sch001.lena");
  EXPECT_EQ(
      httpBlocking(lena.storageRequest("PUT", "sch001/sch001/newer/content_org.zip", "a course")).status,
      200);
  cloud->stop();
  cloud->start();
  EXPECT_EQ(httpBlocking(lena.storageRequest("GET", "sch001/sch001/newer/content_org.zip")).body, "a course");
}

TEST_F(Service, ReportsAFullDisk) {
  Client app(*cloud);
  app.signUp("fay");
  cloud->adminCommand({"set", "_User", "fay", "reviewrole=Editor"});
  cloud->fail({{.service = "disk", .how = "fail"}});
  EXPECT_EQ(app.call("create", {{"class", "Sales"}, {"fields", {{"username", "fay"}, {"full", true}}}}), 500);
  EXPECT_EQ(httpBlocking(app.storageRequest("PUT", "full/a", "one")).status, 500);
  EXPECT_EQ(app.get("query", {{"class", "Sales"}, {"where", {{"full", true}}}}).size(), 0);
  // If the disk had room for a file, but not for its row in the database, the file is deleted.
  const auto files = [&] {
    std::set<std::string> names;
    for (auto folder : {"/files", "/web"})
      for (auto& file : std::filesystem::directory_iterator(cloud->folder() + folder))
        names.insert(file.path().filename());
    return names;
  };
  const auto before = files();
  cloud->fail({{.service = "disk", .path = "write " + cloud->folder() + "/cloud.db-wal", .how = "fail"}});
  EXPECT_EQ(httpBlocking(app.storageRequest("PUT", "full/a", "one")).status, 500);
  EXPECT_EQ(app.post("upload?name=Fox.zip", "one").status, 500);
  EXPECT_EQ(files(), before);
  // A new record that isn't synced to the disk would be lost in a power failure. So if syncing fails, the
  // service has to report an error.
  cloud->fail({{.service = "disk", .path = "sync " + cloud->folder() + "/cloud.db-wal", .how = "fail"}});
  EXPECT_EQ(app.call("create", {{"class", "Sales"}, {"fields", {{"username", "fay"}, {"safe", false}}}}),
            500);
  cloud->heal();
  EXPECT_EQ(httpBlocking(app.storageRequest("GET", "full/a")).status, 404);
  app.create("Sales", {{"username", "fay"}, {"full", true}});
}

TEST_F(Service, ServesASchoolUnderItsOwnAddress) {
  Cloud school(Cloud::full, "127.0.0.2");
  trust(school);
  Client tablet(school);
  auto icon = textAt(tablet.get("query", {{"class", "Course"}})[0], "icon_url");
  EXPECT_TRUE(icon.starts_with("https://127.0.0.2:")) << icon;
  EXPECT_TRUE(httpBlocking({.url = icon}).ok());
  tablet.logInAtSchool(school, "sch001.mia");
  EXPECT_EQ(httpBlocking(tablet.storageRequest("GET", "sch001/sch001/schoollogo.png")).status, 200);
  for (std::string slip : {"https://lion.example", "192.168.1", "lion:443", "0.0.0.0"})
    EXPECT_NE(school.adminCommand({"settings", "--host", slip}).find("Give it without"), std::string::npos)
        << slip;
  EXPECT_NE(
      school.adminCommand({"settings", "--host", "lion.example"}).find("storymint-cloud move lion.example"),
      std::string::npos);

  // The services wait a moment for a port that is still in use.
  school.stop();
  int guest = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), on = 1;
  setsockopt(guest, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  sockaddr_in port{};
  port.sin_family = AF_INET;
  port.sin_port = htons(std::uint16_t(std::stoi(tablet["ftpPort"])));
  ASSERT_EQ(bind(guest, reinterpret_cast<sockaddr*>(&port), sizeof port), 0);
  ASSERT_EQ(listen(guest, 1), 0);
  std::thread leaves([&] {
    std::this_thread::sleep_for(500ms);
    close(guest);
  });
  school.start();
  leaves.join();
  EXPECT_TRUE(httpBlocking({.url = icon}).ok());
  trust(*cloud);
}

TEST_F(Service, MovesToAnotherAddressWithAllItsRecords) {
  Cloud school(Cloud::full, "127.0.0.2");
  trust(school);
  const auto before = Client(school).get("query", {{"class", "Course"}})[0];
  EXPECT_NE(school.adminCommand({"move", "127.0.0.3"}).find("Stop them first"), std::string::npos);
  school.stop();
  school.fail({{.service = "disk", .path = "settings.json", .how = "fail"}});
  EXPECT_EQ(school.adminCommand({"move", "127.0.0.3"}).find("is now"), std::string::npos);
  school.heal();
  school.move("127.0.0.3");  // repeating the command completes the move

  trust(school);
  Client tablet(school);
  const auto course = tablet.get("query", {{"class", "Course"}})[0];
  const auto icon = textAt(course, "icon_url");
  EXPECT_TRUE(icon.starts_with("https://127.0.0.3:")) << icon;
  EXPECT_TRUE(httpBlocking({.url = icon}).ok());
  EXPECT_EQ(course["objectId"], before["objectId"]);
  EXPECT_GE(course["updatedAt"], before["updatedAt"]);
  tablet.logInAtSchool(school, "sch001.mia");
  EXPECT_EQ(httpBlocking(tablet.storageRequest("GET", "sch001/sch001/schoollogo.png")).status, 200);
  EXPECT_EQ(school.adminCommand({"list", "Schools"}).find("127.0.0.2"), std::string::npos);
  trust(*cloud);
}

TEST_F(Service, ReportsWhyItCannotStart) {
  EXPECT_EQ(cloud->log().find("is not an address of this machine"), std::string::npos);
  EXPECT_NE(Cloud(Cloud::empty, "240.0.0.1").log().find("240.0.0.1 is not an address of this machine"),
            std::string::npos);
  const auto program = builtFolder() / "storymint-cloud";
  const int status =
      std::system((shellQuoted(program) + " run --data " + shellQuoted(cloud->folder())).c_str());
  EXPECT_EQ(WEXITSTATUS(status), 1) << "so that systemd tries again";

  Cloud open(Cloud::empty);
  open.stop();
  for (auto key : {"apiKey", "storageSecretKey", "ftpPassword"}) {
    Json settings = open.settings();
    settings[key] = "";
    std::ofstream(open.folder() + "/settings.json") << settings;
    EXPECT_NE(open.adminCommand({"settings"}).find("has no "s + key), std::string::npos)
        << "anybody would get in";
  }
}

TEST_F(Service, NeverReplacesADamagedDatabase) {
  Cloud school;
  school.stop();
  const auto file = school.folder() + "/cloud.db", backup = school.folder() + "/backup";
  std::filesystem::copy_file(file, backup);

  // If the table of files has lost rows, the files themselves are not deleted.
  setFolders({.resources = "", .documents = school.folder(), .caches = "", .temporary = ""});
  auto database = openDatabase(documents / "cloud.db");
  const auto page = database.rows("SELECT rootpage FROM sqlite_schema WHERE name = 'files'")[0]["rootpage"];
  database.close();
  setFolders({});
  std::fstream(file, std::ios::in | std::ios::out).seekp((std::stol(page) - 1) * 4096 + 3) << "\0\0"s;
  EXPECT_NE(school.adminCommand({"list", "Schools"}).find("replace their data folder with a backup"),
            std::string::npos);
  school.start();
  school.stop();
  EXPECT_FALSE(std::filesystem::is_empty(school.folder() + "/files"));

  std::ofstream(file) << "no database";
  for (int start = 0; start < 2; ++start)
    EXPECT_NE(school.adminCommand({"list", "Schools"}).find("can't start"), std::string::npos);
  std::filesystem::remove(school.folder() + "/cloud.db.damaged");
  const std::string files = school.folder() + "/files";
  std::filesystem::rename(files, files + ".aside");
  std::filesystem::create_directory(files);  // as if nobody had handed in anything yet
  const auto starts = [&] {
    return school.adminCommand({"list", "Schools"}).find("can't start") == std::string::npos;
  };
  EXPECT_FALSE(starts()) << "the disk has lost it";
  std::ofstream(file, std::ios::trunc);
  EXPECT_FALSE(starts()) << "or emptied it";
  std::filesystem::remove(files);
  EXPECT_TRUE(starts()) << "a first start that has ended early";
  std::filesystem::rename(files + ".aside", files);
  std::filesystem::remove(file);
  std::filesystem::copy_file(backup, file);
  EXPECT_NE(school.adminCommand({"list", "Schools"}).find("sch001"), std::string::npos);
  EXPECT_NE(school.adminCommand({"list", "Schools", "--data", "/tmp/mistyped"})
                .find("No services have been set up"),
            std::string::npos);
  EXPECT_FALSE(std::filesystem::exists("/tmp/mistyped"));
}

// Until the services are stopped for the first time, the write-ahead log may contain all data of a school.
TEST_F(Service, DoesNotStartWithoutItsLogOrSettings) {
  Cloud school(Cloud::full, "127.0.0.2");
  school.kill();
  const auto program = builtFolder() / "storymint-cloud";
  for (auto lost : {"/cloud.db-wal", "/settings.json"}) {
    std::filesystem::rename(school.folder() + lost, school.folder() + "/aside");
    for (auto who : {"", " --with-apps"}) {  // --with-apps: started by the app on this machine
      const std::string run =
          shellQuoted(program) + " run --faults --data " + shellQuoted(school.folder()) + who;
      EXPECT_EQ(WEXITSTATUS(std::system(("timeout 20 " + run).c_str())), 1) << lost << who;
    }
    std::filesystem::rename(school.folder() + "/aside", school.folder() + lost);
  }
  EXPECT_NE(school.adminCommand({"list", "Schools"}).find("sch001"), std::string::npos);
}

// The damage is a block of zeros in the table that describes the bundled content.
TEST_F(Service, StartsWithADamagedTableOfBundledContent) {
  Cloud school;
  school.stop();
  setFolders({.resources = "", .documents = school.folder(), .caches = "", .temporary = ""});
  auto database = openDatabase(documents / "cloud.db");
  const auto page = database.rows("SELECT rootpage FROM sqlite_schema WHERE name = 'world'")[0]["rootpage"];
  database.close();
  setFolders({});
  std::fstream(school.folder() + "/cloud.db", std::ios::in | std::ios::out)
          .seekp((std::stol(page) - 1) * 4096)
      << std::string(4096, 0);
  school.start();
  EXPECT_NE(school.adminCommand({"list", "Schools"}).find("sch001"), std::string::npos);
}

TEST_F(Service, EndsWithTheLastAppThatUsesIt) {
  prctl(PR_SET_CHILD_SUBREAPER, 1);  // so that this test can wait for services that an app has started
  char made[] = "/tmp/storymint-service-XXXXXX";
  std::string folder = mkdtemp(made);
  LocalServices services{builtFolder() / "storymint-cloud", folder, {"--empty"}};
  // Two apps start at the same moment, each in its own process, and report where they found the services.
  auto app = [&](int& toParent) {
    int line[2];
    EXPECT_EQ(pipe(line), 0);
    pid_t child = fork();
    if (child == 0) {
      auto found = startServices(services);
      auto address = found ? textAt(*found, "applicationId") : "none";
      if (write(line[1], address.data(), address.size()) < 0) _exit(1);
      pause();
    }
    close(line[1]);
    toParent = line[0];
    return child;
  };
  auto read = [](int line) {
    char text[100];
    auto size = ::read(line, text, sizeof text);
    close(line);
    return std::string(text, std::size_t(std::max<ssize_t>(size, 0)));
  };
  int one, two;
  pid_t first = app(one), second = app(two);
  auto address = read(one);
  EXPECT_TRUE(address.starts_with("127.0.0.1:")) << address;
  EXPECT_EQ(read(two), address);

  std::ifstream running(folder + "/running");
  pid_t process = 0;
  running >> process;
  ASSERT_GT(process, 0);
  auto end = [](pid_t app) {
    kill(app, SIGKILL);
    waitpid(app, nullptr, 0);
  };
  end(first);
  std::this_thread::sleep_for(600ms);
  EXPECT_TRUE(waitpid(process, nullptr, WNOHANG) <= 0 && kill(process, 0) == 0) << "an app still uses them";
  end(second);
  EXPECT_EQ(waitpid(process, nullptr, 0), process) << "nobody uses them any more";

  pid_t third = app(one);
  EXPECT_EQ(read(one), address) << "addresses are kept";
  end(third);
  std::filesystem::remove_all(folder);
}

TEST_F(Service, IsRestartedByTheAppAfterACrash) {
  char made[] = "/tmp/storymint-service-XXXXXX";
  const std::string folder = mkdtemp(made);
  const LocalServices services{builtFolder() / "storymint-cloud", folder, {"--empty"}};
  ASSERT_TRUE(openSettings(folder + "/app/settings.json"));
  ASSERT_TRUE(findServices(services));
  auto end = [&] {
    pid_t process = 0;
    std::ifstream(folder + "/running") >> process;
    ASSERT_GT(process, 0);
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
  };
  const HttpRequest request{.url = setting("webAddress") + "/VYP/nothing"};
  end();
  EXPECT_EQ(httpBlocking(request).status, 404);
  end();
  std::vector<int> answers;
  for (int i = 0; i < 3; ++i)
    http(request, {.ended = [&](const HttpResponse& answer) { answers.push_back(answer.status); }});
  while (answers.size() < 3 && waitForPosted(100s)) runPosted();
  EXPECT_EQ(answers, (std::vector{404, 404, 404}));
  end();
  const FtpServer school{setting("ftpHost"), std::stoi(setting("ftpPort")), setting("ftpUser"),
                         setting("ftpPassword")};
  EXPECT_EQ(ftpMakeFolder(school, "/VYP/new"), "Login denied");
  end();
  std::filesystem::remove_all(folder);
  trust(*cloud);
}

TEST_F(Service, GivesItsSettingsToTheApp) {
  LocalServices services{"", cloud->folder()};  // they are running already, so no program is needed
  ASSERT_TRUE(openSettings(cloud->folder() + "/other/settings.json"));
  EXPECT_TRUE(findServices(services));
  EXPECT_EQ(setting("applicationId"), textAt(cloud->settings(), "applicationId"));
  // If the settings name other services, such as those of a school, the app keeps using them.
  ASSERT_TRUE(changeSettings({{"applicationId", "school.example:443"}, {"localServices", ""}}));
  EXPECT_TRUE(findServices(services));
  EXPECT_EQ(setting("applicationId"), "school.example:443");
  trust(*cloud);
}

}  // namespace engine
