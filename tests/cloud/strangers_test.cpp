// Who has a tablet's settings, but no business here, tries whatever the services answer.
#include <set>

#include "engine/data/database.h"
#include "tests/cloud/client.h"

namespace engine {

using Strangers = CloudTest;

namespace {

// What the services have stored, or a change to it that would take an attacker days.
Rows rowsOf(const Cloud& cloud, const std::string& statement) {
  setFolders({.resources = "", .documents = cloud.folder(), .caches = "", .temporary = ""});
  auto database = openDatabase(documents / "cloud.db");
  auto rows = database.rows(statement);
  database.close();
  setFolders({});
  EXPECT_FALSE(rows.failed) << statement;
  return rows;
}

// All "secret-..." words in an answer.
std::set<std::string> secretsIn(const std::string& text) {
  std::set<std::string> found;
  for (auto at = text.find("secret-"); at != text.npos; at = text.find("secret-", at + 1))
    found.insert(text.substr(at + 7, text.find_first_not_of("abcdefghijklmnopqrstuvwxyz", at + 7) - at - 7));
  return found;
}

}  // namespace

TEST_F(Strangers, GetAtNothingThatIsNotTheirs) {
  // What the others have: a class with a pupil's works, an order, a submitted book, a letter.
  Client lena(*cloud), mia(*cloud), edith(*cloud), anna(*cloud);
  const auto lenaId = lena.enterSchool(*cloud, "sch001.lena")["objectId"];
  const auto miaId = mia.enterSchool(*cloud, "sch001.mia")["objectId"];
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
    ASSERT_EQ(httpNow(owner.stored("PUT", key, &owner == &edith ? "secret-review" : "secret-work")).status,
              200);

  Client nobody(*cloud), tim(*cloud), omar(*cloud), ravi(*cloud);
  const auto timId = tim.enterSchool(*cloud, "sch001.tim")["objectId"];
  const auto omarsAccount = omar.create("Teachers1", {{"username", "sch001.omar"}, {"password", "x"}});
  omar.token = omarsAccount["sessionToken"];
  ravi.logIn("ravi@storymint.example", cloud->password("ravi"));
  struct Intruder {
    std::string name;
    const Client& client;
    Json id;
    std::set<std::string> maySee{};
  };
  const Intruder intruders[] = {
      {"nobody", nobody, ""},
      {"a pupil", tim, timId},
      {"a teacher whom nobody has confirmed", omar, omarsAccount["objectId"]},
      {"a reviewer", ravi, ravi.get("getusers", {{"username", "ravi"}})[0]["objectId"], {"book", "review"}}};

  const std::string ours = " NOT IN ('" + timId.get<std::string>() + "', '" +
                           omarsAccount["objectId"].get<std::string>() + "', '" +
                           intruders[3].id.get<std::string>() + "')",
                    records = "SELECT class, fields FROM objects WHERE objectId" + ours +
                              " AND coalesce(owner, '')" + ours + " ORDER BY id",
                    works = "SELECT bucket, key, file, etag FROM files ORDER BY bucket, key";
  const auto state = [&] {
    std::vector<std::string> state;
    for (auto& select : {records, works})
      for (auto& row : rowsOf(*cloud, select)) {
        auto& text = state.emplace_back();
        for (auto& [name, value] : row.columns) text += name + ": " + value.value_or("") + " ";
      }
    return state;
  };
  const auto before = state();

  for (auto& intruder : intruders) {
    SCOPED_TRACE(intruder.name);
    std::set<std::string> seen;
    auto looks = [&](const std::string& what, const std::string& answer) {
      for (auto& secret : secretsIn(answer))
        if (seen.insert(secret).second && !intruder.maySee.contains(secret)) ADD_FAILURE() << what << answer;
    };
    // The storage: each file, and lists of all that lies at, above and beside it.
    for (auto& row : rowsOf(*cloud, "SELECT bucket, key FROM files WHERE bucket <> ''")) {
      const std::string bucket = row["bucket"], key = row["key"];
      const bool isOpen = bucket == "review" && !intruder.maySee.empty();
      for (std::string method : {"GET", "HEAD", "PUT", "DELETE"})
        if (!isOpen || method == "GET")
          looks(method + " " + key, httpNow(intruder.client.stored(method, bucket + "/" + key)).body);
      for (std::size_t end = 0; end != key.npos; end = key.find('/', end + 1))
        for (auto slash : {"", "/"})
          looks("list " + key,
                httpNow(intruder.client.stored("GET", bucket + "/", "",
                                               "?prefix=" + percentEncoded(key.substr(0, end) + slash)))
                    .body);
    }

    // The calls: one record of each class, by all that one can ask for and change.
    const Json changes[] = {{{"description", "theirs"}},
                            {{"status", "Published"}},
                            {{"teacherptr", intruder.id}},
                            {{"studentptr", intruder.id}},
                            {{"username", "sch001.tim"}},
                            {{"password", "theirs"}},
                            {{"confirmed", true}, {"reviewrole", "Editor"}}};
    for (auto& row :
         rowsOf(*cloud, "SELECT class, max(id), objectId, username, email FROM objects GROUP BY class")) {
      Json which{{"class", row["class"]}, {"objectId", row["objectId"]}};
      auto tries = [&](const std::string& call, const Json& more = Json::object()) {
        Json arguments = which;
        arguments.update(more);
        looks(call + arguments.dump(), intruder.client.post(call, arguments.dump()).body);
      };
      for (auto call : {"get", "query", "delete"}) tries(call);
      for (std::string field : {"username", "email", "msgfromuser", "objectId"}) {
        tries("query", {{"where", {{field, {{"$gte", ""}}}}}});
        tries("query", {{"sortField", field}});
      }
      for (int type = 1; type <= 6; ++type)
        tries("getobjects", {{"queryType", type}, {"limitCount", 999}, {"title", "e"}, {"fullname", "a"}});
      for (auto& fields : changes) {
        tries("update", {{"fields", fields}});
        tries("create", {{"fields", fields}});
      }
      if (row["objectId"] != intruder.id) tries("updateuser", {{"newpassword", "theirs"}, {"age", "theirs"}});
      for (auto field : {"username", "usernametosearch"})
        tries("getusers", {{field, row["username"].empty() ? "annie" : row["username"]}, {"updatedAt", 0}});
      tries("getusers", {{"reviewrole", "Editor"}});
    }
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

  const auto after = state();
  for (auto& entry : before) EXPECT_EQ(std::ranges::count(after, entry), 1) << entry;
  for (auto& entry : after) EXPECT_EQ(std::ranges::count(before, entry), 1) << "new: " << entry;
}

TEST_F(Strangers, SignUpAsOftenAsASchoolFullOfTablets) {
  Client(*cloud).signUp("first");
  rowsOf(*cloud, "UPDATE signUps SET count = 499");
  Client(*cloud).signUp("last");
  const Json late{{"username", "late"}, {"password", "x"}, {"email", "late@example.org"}};
  EXPECT_TRUE(Client(*cloud).call("register", late).contains("error"));
  EXPECT_NE(cloud->desk({"set", "_User", "new", "username=late", "password=x", "email=late@example.org"})
                .find("objectId"),
            std::string::npos);
  rowsOf(*cloud, "UPDATE signUps SET day = day - 1");
  Client(*cloud).signUp("tomorrow");
}

TEST_F(Strangers, FillOnlyTheirPartOfTheDisk) {
  Client ida(*cloud), lena(*cloud);
  const std::string id = ida.signUp("ida")["objectId"];
  lena.enterSchool(*cloud, "sch001.lena");
  auto upload = [&](const Client& who, const std::string& name, std::size_t size = 3) {
    const auto answer = httpNow({.url = who["webAddress"] + "/api/upload?name=" + name,
                                 .method = "POST",
                                 .headers = {{"X-Api-Key", who["apiKey"]}, {"X-Session-Token", who.token}},
                                 .body = Bytes(size, 'x')});
    const auto result = parseJson(answer.body).value_or(Json());
    return result.contains("error") ? textAt(result, "error")
                                    : who["webAddress"] + "/" + textAt(result["result"], "name");
  };
  auto isThere = [](const std::string& url) { return httpNow({.url = url}).ok(); };

  // Of a book's versions, those stay that its record names, or will name in a moment.
  const auto first = upload(ida, "Book.zip"), other = upload(ida, "Other.zip");
  const auto book = ida.create("BooksCreated", {{"username", "ida"}, {"bookXml", first}});
  const auto second = upload(ida, "Book.zip");
  EXPECT_TRUE(isThere(first));
  ida.get("update",
          {{"class", "BooksCreated"}, {"objectId", book["objectId"]}, {"fields", {{"bookXml", second}}}});
  const auto third = upload(ida, "Book.zip");
  EXPECT_FALSE(isThere(first));
  for (auto& kept : {second, third, other}) EXPECT_TRUE(isThere(kept));

  auto fill = [&](const std::string& owner, const std::string& size) {
    rowsOf(*cloud, "INSERT OR REPLACE INTO files (bucket, key, file, size, owner) VALUES ('', 'much', '', " +
                       size + ", '" + owner + "')");
  };
  fill(id, "1999000000");
  EXPECT_TRUE(isThere(upload(ida, "Small.zip")));
  EXPECT_EQ(upload(ida, "Large.zip", 1'000'000), "You have sent 2 GB, and one account has no more room.");

  Client eva(*cloud);
  fill(eva.signUp("eva")["objectId"], "1e18");
  cloud->stop();  // counting them takes a while, so it happens now and then
  cloud->start();
  const auto full = "New accounts share a part of the disk, and it is full. Please try again later.";
  EXPECT_EQ(upload(ida, "Small.zip"), full);
  EXPECT_EQ(ida.call("create", {{"class", "Sales"}, {"fields", {{"username", "ida"}}}}),
            Json({{"error", full}}));
  EXPECT_TRUE(isThere(upload(lena, "Small.zip")));
}

}  // namespace engine
