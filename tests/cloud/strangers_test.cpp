// People who know the keys in a tablet's settings try to get the data of others, and to fill the disk.
#include <filesystem>
#include <set>

#include "tests/cloud/client.h"

namespace engine {

using Strangers = CloudTest;

namespace {

// Returns the words that follow "secret-" in an answer.
std::set<std::string> secretsIn(const std::string& text) {
  std::set<std::string> found;
  for (auto at = text.find("secret-"); at != text.npos; at = text.find("secret-", at + 1))
    found.insert(text.substr(at + 7, text.find_first_not_of("abcdefghijklmnopqrstuvwxyz", at + 7) - at - 7));
  return found;
}

}  // namespace

TEST_F(Strangers, HaveNoAccessToTheDataOfOthers) {
  // Data of other users: a class with a pupil's works, an order, a submitted book, a letter.
  Client lena(*cloud), mia(*cloud), edith(*cloud), anna(*cloud);
  const auto lenaId = lena.logInAtSchool(*cloud, "sch001.lena")["objectId"];
  const auto miaId = mia.logInAtSchool(*cloud, "sch001.mia")["objectId"];
  edith.logInAsEditor(*cloud);
  const auto annaId = anna.signUp("annie")["objectId"];
  lena.create("Classroom1", {{"schoolname", "sch001"}, {"classcode", "foxes"}, {"teacherptr", lenaId}});
  mia.create("ClassroomStudents1", {{"schoolname", "sch001"}, {"studentptr", miaId}, {"classroomptr", "x"}});
  mia.create("Sales", {{"username", "sch001.mia"}, {"requrl", "secret-order"}});
  anna.create("BooksCreated",
              {{"username", "annie"}, {"status", "Uploaded"}, {"description", "secret-book"}});
  anna.get("updateuser", {{"objectId", annaId}, {"msgfromuser", "secret-letter"}});
  mia.get("updateuser", {{"objectId", miaId}, {"msgfromuser", "secret-letter"}});
  const std::pair<const Client&, std::string> files[] = {
      {mia, "sch001/sch001/foxes/secret-activity/sch001.mia.zip"},
      {mia, "sch001/sch001/foxes/secret-activity/hscopy/sch001.mia_print.zip"},
      {mia, "sch001/sch001/hscopy/sch001.mia/Fox_print.zip"},
      {lena, "sch001/sch001/foxes/secret-activity/"},
      {edith, "review/VYP/Review/Fox.zip"}};
  for (auto& [owner, key] : files)
    ASSERT_EQ(
        httpBlocking(owner.storageRequest("PUT", key, &owner == &edith ? "secret-review" : "secret-work"))
            .status,
        200);

  Client nobody(*cloud), tim(*cloud), omar(*cloud), ravi(*cloud);
  const auto timId = tim.logInAtSchool(*cloud, "sch001.tim")["objectId"];
  const auto made = omar.create("Teachers1", {{"username", "sch001.omar"}, {"password", "x"}});
  const auto omarId = made["objectId"];
  omar.token = made["sessionToken"];
  ravi.logIn("ravi@storymint.example", cloud->password("ravi"));
  const auto raviId = ravi.get("getusers", {{"username", "ravi"}})[0]["objectId"];
  struct Intruder {
    std::string who;
    const Client& client;
    Json id, username;
    std::set<std::string> maySee{};
  };
  const Intruder intruders[] = {{"nobody", nobody, "", ""},
                                {"a pupil", tim, timId, "sch001.tim"},
                                {"a teacher whom nobody has confirmed", omar, omarId, "sch001.omar"},
                                {"a reviewer", ravi, raviId, "ravi", {"book", "review"}}};

  std::string others = " FROM objects WHERE objectId NOT IN ('";
  for (auto& id : {timId, omarId, raviId}) others += id.get<std::string>() + "', '";
  others += "')";
  const auto state = [&] {
    std::string state;
    for (auto& select : {"SELECT class, fields" + others + " ORDER BY id",
                         "SELECT bucket, key, file, etag FROM files ORDER BY bucket, key"s})
      for (auto& row : runSql(*cloud, select)) {
        for (auto& [name, value] : row.columns) state += value.value_or("") + " ";
        state += "\n";
      }
    return state;
  };
  const auto before = state();
  const auto stored = runSql(*cloud, "SELECT bucket, key FROM files WHERE bucket <> ''"),
             records = runSql(*cloud, "SELECT class, max(id), objectId" + others + " GROUP BY class");

  for (auto& intruder : intruders) {
    SCOPED_TRACE(intruder.who);
    std::set<std::string> seen;
    auto looks = [&](const std::string& what, const std::string& answer) {
      for (auto& secret : secretsIn(answer))
        if (seen.insert(secret).second && !intruder.maySee.contains(secret)) ADD_FAILURE() << what << answer;
    };

    // The storage: each file, and the contents of each folder above it.
    std::set<std::string> lists;
    for (auto& row : stored) {
      const std::string key = row["key"];
      const bool isOpen = row["bucket"] == "review" && intruder.maySee.contains("review");
      for (std::string method : {"GET", "PUT", "DELETE"})
        if (!isOpen || method == "GET")
          looks(method + key,
                httpBlocking(intruder.client.storageRequest(method, row["bucket"] + "/" + key)).body);
      for (std::size_t end = 0; end != key.npos; end = key.find('/', end + 1))
        for (auto slash : {"", "/"})
          lists.insert(row["bucket"] + "/?prefix=" + percentEncoded(key.substr(0, end) + slash));
    }
    for (auto& list : lists) {
      const auto query = list.find('?');
      looks(list,
            httpBlocking(intruder.client.storageRequest("GET", list.substr(0, query), "", list.substr(query)))
                .body);
    }

    // The calls to the services. Each is tried with one record of every database class, such as "Sales".
    const std::pair<std::string, Json> calls[] = {
        {"query", Json::object()},
        {"query", {{"where", {{"email", {{"$gte", ""}}}}}}},
        {"query", {{"where", {{"msgfromuser", {{"$gte", ""}}}}}}},
        {"query", {{"sortField", "email"}}},
        {"getobjects", {{"queryType", 4}, {"limitCount", 999}, {"downloadCount", 1e10}, {"title", "e"}}},
        {"update", {{"fields", {{"description", "theirs"}}}}},
        {"update", {{"fields", {{"status", "Published"}}}}},
        {"update", {{"fields", {{"username", intruder.username}}}}},
        {"update", {{"fields", {{"teacherptr", intruder.id}}}}},
        {"update", {{"fields", {{"studentptr", intruder.id}}}}},
        {"create", {{"fields", {{"username", "sch001.mia"}, {"studentptr", miaId}, {"teacherptr", lenaId}}}}},
        {"delete", Json::object()}};
    for (auto& row : records)
      for (auto& [call, more] : calls) {
        Json arguments{{"class", row["class"]}, {"objectId", row["objectId"]}};
        arguments.update(more);
        looks(call + arguments.dump(), intruder.client.post(call, arguments.dump()).body);
      }
    for (auto field : {"username", "usernametosearch"})
      for (auto name : {"annie", "sch001.mia"})
        looks(name, intruder.client.post("getusers", Json({{field, name}, {"updatedAt", 0}}).dump()).body);
    for (auto& id : {annaId, miaId})
      intruder.client.post("updateuser", Json({{"objectId", id}, {"newpassword", "theirs"}}).dump());
    EXPECT_EQ(seen, intruder.maySee);

    // FTP: the books in the store.
    const auto server = intruder.client.ftp();
    setFolders({.resources = "", .documents = cloud->folder() + "/app", .caches = "", .temporary = ""});
    ASSERT_TRUE(writeFile(documents / "theirs", "theirs"));
    EXPECT_NE(ftpStore(server, documents / "theirs", "/VYP/tallowin/x-bk.zip"), FtpError());
    EXPECT_NE(ftpAppend(server, documents / "theirs", "/VYP/tallowin/x-bk.zip"), FtpError());
    EXPECT_NE(ftpMakeFolder(server, "/VYP/theirs"), FtpError());
    setFolders({});
  }

  EXPECT_EQ(state(), before);
  EXPECT_EQ(Client(*cloud).logInAtSchool(*cloud, "sch001.mia")["objectId"], miaId);
}

// The works of a class are in a folder named after the class's code, and are deleted with the class. A
// teacher who opens and deletes a class with a similar code, or with the same code at another school, must
// not delete the works of the first class.
TEST_F(Strangers, GetAndDeleteNoWorksOfOtherClasses) {
  Client lena(*cloud), mia(*cloud);
  const auto lenaId = lena.logInAtSchool(*cloud, "sch001.lena")["objectId"];
  mia.logInAtSchool(*cloud, "sch001.mia");
  cloud->adminCommand({"set", "Schools", "new", "schoolname=sch002", "suffix=2", "folder=sch002"});
  const std::string foxes = "sch001/sch001/foxes/", work = foxes + "lion/sch001.mia.zip";
  const auto handIn = [&] { EXPECT_EQ(httpBlocking(mia.storageRequest("PUT", work, "a lion")).status, 200); };
  const auto made =
      lena.create("Classroom1", {{"schoolname", "sch001"}, {"classcode", "foxes"}, {"teacherptr", lenaId}});
  handIn();

  const auto teacher = [&](const std::string& name, const std::string& cls) {
    Client teacher(*cloud);
    const auto account = teacher.create(cls, {{"username", name}, {"password", "x"}});
    teacher.token = account["sessionToken"];
    cloud->adminCommand({"set", cls, name, "confirmed:=true"});
    return std::pair(teacher, account["objectId"]);
  };
  const auto [omar, omarId] = teacher("sch001.omar", "Teachers1");
  const auto [ines, inesId] = teacher("sch002.ines", "Teachers2");
  const auto open = [](const Client& who, const Json& id, const std::string& cls, const std::string& code) {
    return who.create(cls, {{"schoolname", "sch001"}, {"classcode", code}, {"teacherptr", id}})["objectId"];
  };
  const auto close = [](const Client& who, const std::string& cls, const Json& id) {
    EXPECT_EQ(who.get("delete", {{"class", cls}, {"objectId", id}}), true);
  };
  close(omar, "Classroom1", open(omar, omarId, "Classroom1", "foxes/lion"));
  close(ines, "Classroom2", open(ines, inesId, "Classroom2", "foxes"));
  EXPECT_EQ(httpBlocking(lena.storageRequest("GET", work)).body, "a lion");

  // If a work arrives after its class was deleted, the next teacher who uses the code must not get it.
  close(lena, "Classroom1", made["objectId"]);
  handIn();
  EXPECT_EQ(httpBlocking(omar.storageRequest("PUT", foxes + "content_org.zip", "a pack")).status, 200);
  open(omar, omarId, "Classroom1", "foxes");
  EXPECT_EQ(httpBlocking(omar.storageRequest("GET", work)).status, 404);
  EXPECT_EQ(httpBlocking(omar.storageRequest("GET", foxes + "content_org.zip")).body, "a pack");
}

TEST_F(Strangers, OrderNoPrintsOfTheBooksOfOthers) {
  Client mia(*cloud), tim(*cloud), lena(*cloud);
  mia.logInAtSchool(*cloud, "sch001.mia");
  tim.logInAtSchool(*cloud, "sch001.tim");
  lena.logInAtSchool(*cloud, "sch001.lena");
  const std::string folder = "sch001/hscopy/sch001.mia/";
  EXPECT_EQ(httpBlocking(mia.storageRequest("PUT", "sch001/" + folder + "Fox_print.zip", "a fox")).status,
            200);
  const auto printed = [&](const Client& who, const std::string& username) {
    const auto order = who.create(
        "Sales",
        {{"username", username}, {"reqtype", "For_Print"}, {"requrl", folder}, {"activityname", "Fox"}});
    return cloud->adminCommand({"order", order["objectId"], cloud->folder() + "/printer"});
  };
  EXPECT_EQ(printed(tim, "sch001.tim").find("Fox_print.zip"), std::string::npos);
  EXPECT_EQ(printed(lena, "sch001.lena").find("Fox_print.zip"), std::string::npos);
  EXPECT_NE(printed(mia, "sch001.mia").find("Fox_print.zip"), std::string::npos);

  // Another pupil's book of the same name doesn't replace Mia's in the printer's folder.
  const std::string his = "sch001/hscopy/sch001.tim/";
  EXPECT_EQ(httpBlocking(tim.storageRequest("PUT", "sch001/" + his + "Fox_print.zip", "another")).status,
            200);
  const auto order =
      tim.create("Sales", {{"username", "sch001.tim"}, {"reqtype", "For_Print"}, {"requrl", his}});
  const auto printer = cloud->folder() + "/printer/";
  for (int again = 0; again < 2; ++again)
    EXPECT_EQ(cloud->adminCommand({"order", order["objectId"], printer}), printer + "2_Fox_print.zip\n");
  EXPECT_EQ(std::filesystem::file_size(printer + "Fox_print.zip"), 5);
}

TEST_F(Strangers, SignUpAtMost500TimesADay) {
  Client(*cloud).signUp("first");
  runSql(*cloud, "UPDATE signUps SET count = 499");
  Client(*cloud).signUp("last");
  const Json late{{"username", "late"}, {"password", "x"}, {"email", "late@example.org"}};
  EXPECT_TRUE(Client(*cloud).call("register", late).contains("error"));
  EXPECT_NE(
      cloud->adminCommand({"set", "_User", "new", "username=late", "password=x", "email=late@example.org"})
          .find("objectId"),
      std::string::npos);
  runSql(*cloud, "UPDATE signUps SET day = day - 1");
  Client(*cloud).signUp("tomorrow");
}

TEST_F(Strangers, SignInAllDayWithoutFillingTheDisk) {
  Client ida(*cloud), other(*cloud);
  const std::string id = ida.signUp("ida")["objectId"];
  runSql(*cloud,
         "WITH RECURSIVE number(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM number WHERE i < 3000) INSERT "
         "INTO sessions (token, objectId) SELECT i, '" +
             id + "' FROM number");
  other.logIn("ida@example.org", "secret");
  EXPECT_EQ(runSql(*cloud, "SELECT token FROM sessions WHERE objectId = '" + id + "'").size(), 1000);
  EXPECT_TRUE(other.upload("Fox.zip").starts_with("https://"));
}

TEST_F(Strangers, FillOnlyTheirPartOfTheDisk) {
  Client ida(*cloud), lena(*cloud);
  const std::string id = ida.signUp("ida")["objectId"];
  const auto lenaId = lena.logInAtSchool(*cloud, "sch001.lena")["objectId"];
  auto exists = [](const std::string& url) { return httpBlocking({.url = url}).ok(); };
  Client edith(*cloud);
  edith.logInAsEditor(*cloud);
  // Reads or writes the reviewers' copy of an uploaded book, and returns the status.
  auto reviewed = [&](const std::string& method, const std::string& url) {
    return httpBlocking(edith.storageRequest(method, "review/VYP/Review" + url.substr(url.rfind('/'))))
        .status;
  };

  // The services keep an uploaded book if the book's record refers to it. They also keep new uploads, because
  // the record is only sent after the upload.
  const auto first = ida.upload("Book.zip"), other = ida.upload("Other.zip");
  const auto book = ida.create("BooksCreated", {{"username", "ida"}, {"bookXml", first}});
  const auto second = ida.upload("Book.zip");
  EXPECT_TRUE(exists(first));
  ida.get("update",
          {{"class", "BooksCreated"}, {"objectId", book["objectId"]}, {"fields", {{"bookXml", second}}}});
  for (auto& version : {first, second}) EXPECT_EQ(reviewed("PUT", version), 200);
  const auto third = ida.upload("Book.zip");
  EXPECT_FALSE(exists(first));
  EXPECT_EQ(reviewed("GET", first), 404);
  EXPECT_EQ(reviewed("GET", second), 200);
  for (auto& kept : {second, third, other}) EXPECT_TRUE(exists(kept));

  lena.get("delete", {{"class", "Classroom1"},
                      {"objectId", lena.create("Classroom1", {{"teacherptr", lenaId}})["objectId"]}});
  for (auto& row : runSql(*cloud,
                          "SELECT written.size, sum(length(CAST(fields AS BLOB))) AS real FROM written "
                          "LEFT JOIN objects USING (owner) GROUP BY owner"))
    EXPECT_EQ(row["size"], row.has("real") ? row["real"] : "0");

  auto fill = [&](const std::string& owner, const std::string& size) {
    runSql(*cloud, "INSERT OR REPLACE INTO files (bucket, key, file, size, owner) VALUES ('', 'much', '', " +
                       size + ", '" + owner + "')");
  };
  fill(id, "1999000000");
  EXPECT_TRUE(exists(ida.upload("Small.zip")));
  const auto noRoom = "Your account is full: you have already sent 2 GB.";
  EXPECT_EQ(ida.upload("Large.zip", Bytes(1'000'000, 'x')), noRoom);
  fill(id, "0");
  runSql(*cloud,
         "WITH RECURSIVE number(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM number WHERE i < 20000) INSERT "
         "INTO files (bucket, key, file, size, owner) SELECT 'tiny', i, '', '1', '" +
             id + "' FROM number");
  EXPECT_EQ(ida.upload("Small.zip"), noRoom);
  runSql(*cloud, "DELETE FROM files WHERE bucket = 'tiny'");

  Client eva(*cloud);
  fill(eva.signUp("eva")["objectId"], "1e18");
  cloud->stop();  // when the services start, they measure how much new accounts have stored
  cloud->start();
  const auto full = "There is no more room for files of new accounts. Please try again later.";
  EXPECT_EQ(ida.upload("Small.zip"), full);
  EXPECT_EQ(ida.call("create", {{"class", "Sales"}, {"fields", {{"username", "ida"}}}}),
            Json({{"error", full}}));
  EXPECT_TRUE(exists(lena.upload("Small.zip")));
}

}  // namespace engine
