#include <netinet/in.h>
#include <sys/socket.h>

#include <filesystem>
#include <fstream>

#include "cloud/https.h"
#include "engine/data/database.h"
#include "engine/net/ftp.h"
#include "tests/cloud/client.h"

namespace engine {

using Accounts = CloudTest;

namespace {

const Json wrong = {{"error", "The user name, the e-mail address or the password is wrong."}};
const Json signInFirst = {{"error", "Please sign in first."}};
const Json notAllowed = {{"error", "You are not allowed to do this."}};

std::string passwordIn(const std::string& letter, const std::string& address) {
  std::ifstream file(letter);
  std::string text((std::istreambuf_iterator<char>(file)), {});
  if (text.find("To: <" + address + ">") == text.npos) return "";
  for (auto strict : {"\r\nMessage-ID: <", "\r\nMIME-Version: 1.0\r\n"})
    EXPECT_NE(text.find(strict), text.npos) << "mail servers refuse it without" << strict;
  auto start = text.find("\n    ") + 5;
  return text.substr(start, text.find('\r', start) - start);
}

std::string mailedPassword(const Cloud& cloud, const std::string& address) {
  for (auto& mail : std::filesystem::directory_iterator(cloud.folder() + "/outbox"))
    if (auto password = passwordIn(mail.path(), address); !password.empty()) return password;
  return "";
}

}  // namespace

TEST_F(Accounts, ShowTheirTokenToTheirOwnerOnly) {
  Client anna(*cloud), stranger(*cloud);
  auto made = anna.signUp("kim");
  anna.get("update", {{"class", "_User"}, {"objectId", made["objectId"]}, {"fields", {{"school", "Hill"}}}});
  EXPECT_EQ(anna.get("getusers", {{"username", "kim"}})[0]["sessionToken"], anna.token);
  auto seen = stranger.get("getusers", {{"username", "kim"}});
  EXPECT_EQ(seen, Json::array(
                      {{{"objectId", made["objectId"]}, {"username", "kim"}, {"email", "kim@example.org"}}}));
  EXPECT_EQ(stranger.get("getusers", {{"newusername", "kim"}, {"newuseremail", "x@example.org"}}).size(), 1);
  EXPECT_EQ(stranger.get("getusers", {{"newusername", "x"}, {"newuseremail", "KIM@example.org"}}).size(), 1);
  EXPECT_EQ(stranger.get("getusers", {{"newusername", "x"}, {"newuseremail", "x@example.org"}}).size(), 0);
  EXPECT_TRUE(stranger.call("register", {{"username", "kim"}, {"password", "x"}, {"email", "x@example.org"}})
                  .contains("error"));
  EXPECT_EQ(stranger.call("register", {{"username", "lee"}, {"password", ""}, {"email", "lee@example.org"}}),
            Json({{"error", "This password can't be used."}}));
  EXPECT_EQ(stranger.call("login", {{"email", "kim@example.org"}, {"password", "x"}}), wrong);
  EXPECT_EQ(stranger.call("login", {{"email", "nobody@example.org"}, {"password", "x"}}), wrong);
}

TEST_F(Accounts, ChangeTheirOwnPasswordOnly) {
  Client lea(*cloud), tablet(*cloud), other(*cloud);
  lea.signUp("lea", "first");
  tablet.logIn("lea@example.org", "first");
  other.signUp("max");
  Json change{{"username", "lea"}, {"newpassword", "second"}};
  EXPECT_EQ(Client(*cloud).call("updateuser", change), signInFirst);
  EXPECT_EQ(other.call("updateuser", change), notAllowed);
  EXPECT_EQ(lea.get("updateuser", change), true);
  EXPECT_EQ(other.call("login", {{"email", "lea@example.org"}, {"password", "first"}}), wrong);
  // The session that changed the password stays valid, the others end.
  EXPECT_TRUE(lea.get("getusers", {{"username", "lea"}})[0].contains("sessionToken"));
  EXPECT_FALSE(tablet.get("getusers", {{"username", "lea"}})[0].contains("sessionToken"));
  lea.logIn("lea@example.org", "second");
}

// Somebody may be signing in with the old password while an administrator changes it.
TEST_F(Accounts, RejectAnOldPasswordAtOnce) {
  Client thief(*cloud);
  const std::string id = thief.signUp("eddy", "old")["objectId"];
  setFolders({.resources = "", .documents = cloud->folder(), .caches = "", .temporary = ""});
  auto database = openDatabase(documents / "cloud.db");
  Json answer;
  std::thread late;
  database.runTransaction([&] {
    late = std::thread([&] {
      answer = thief.call("login", {{"email", "eddy@example.org"}, {"password", "old"}});
    });
    const bool isChanged = database.run("UPDATE secrets SET password = 'new' WHERE objectId = ?", {id});
    // Meanwhile the service accepts the old password. But it can't store the new session until this
    // transaction has ended.
    std::this_thread::sleep_for(300ms);
    return isChanged;
  });
  late.join();
  database.close();
  setFolders({});
  EXPECT_TRUE(answer.contains("error")) << answer;
}

TEST_F(Accounts, GetTheServicesMessage) {
  Client zoe(*cloud);
  auto id = zoe.signUp("zoe")["objectId"];
  Json ask{{"usernametosearch", "zoe"}, {"updatedAt", std::time(nullptr) + 50}};
  EXPECT_EQ(zoe.get("updateuser", {{"objectId", id}, {"msgfromuser", "It's \"great\""}}), true);
  EXPECT_EQ(zoe.get("getusers", ask).size(), 0);
  EXPECT_NE(cloud
                ->adminCommand({"set", "_User", "zoe", "msg2user=Hello/nZoe",
                                "updatedAt:=" + std::to_string(std::time(nullptr) + 99)})
                .find("It's \\\"great\\\""),
            std::string::npos);
  EXPECT_EQ(zoe.get("getusers", ask)[0]["msg2user"], "Hello/nZoe");
  EXPECT_EQ(Client(*cloud).call("getusers", ask), signInFirst);
}

TEST_F(Accounts, OfASchoolSignUpAndLogIn) {
  Client mia(*cloud), app(*cloud);
  auto name = "sch001.pia", password = "moon";
  EXPECT_EQ(app.get("query", {{"class", "Students1"}, {"where", {{"username", name}}}}).size(), 0);
  EXPECT_EQ(app.call("schoollogin", {{"username", name}, {"password", password}}), wrong);
  auto made = app.create("Students1", {{"username", name},
                                       {"password", hash(app, name, password)},
                                       {"email", "pia@example.org"},
                                       {"fullname", "Pia"}});
  EXPECT_FALSE(made.contains("password"));
  EXPECT_TRUE(
      app.call("create", {{"class", "Teachers1"}, {"fields", {{"username", name}, {"password", "x"}}}})
          .contains("error"));
  EXPECT_TRUE(
      app.call("create", {{"class", "Teachers1"}, {"fields", {{"username", "sch002.x"}, {"password", "x"}}}})
          .contains("error"));

  EXPECT_EQ(app.call("schoollogin", {{"username", name}, {"password", password}}), wrong);
  auto account = app.get("schoollogin", {{"username", name}, {"password", hash(app, name, password)}});
  EXPECT_EQ(account["userrole"], "Student");
  EXPECT_EQ(account["objectId"], made["objectId"]);
  EXPECT_FALSE(account.contains("password"));

  const Json waits = {{"error", "Your school first has to confirm that you are a pupil."}};
  EXPECT_EQ(app.call("resetpassword", {{"username", name}}), waits) << "the address may be somebody else's";
  cloud->adminCommand({"set", "Students1", name, "confirmed:=true"});

  // A reset changes nothing until the mailed password is used.
  EXPECT_EQ(app.get("resetpassword", {{"username", name}}), true);
  auto mailed = mailedPassword(*cloud, "pia@example.org");
  ASSERT_FALSE(mailed.empty());
  app.get("schoollogin", {{"username", name}, {"password", hash(app, name, password)}});
  app.token =
      app.get("schoollogin", {{"username", name}, {"password", hash(app, name, mailed)}})["sessionToken"];
  EXPECT_EQ(app.call("schoollogin", {{"username", name}, {"password", hash(app, name, password)}}), wrong);

  Json change{{"class", "Students1"},
              {"objectId", made["objectId"]},
              {"fields", {{"password", hash(app, name, "sun")}, {"username", "sch001.boss"}}}};
  EXPECT_EQ(mia.call("update", change), signInFirst);
  EXPECT_EQ(app.get("update", change)["username"], name);
  app.get("schoollogin", {{"username", name}, {"password", hash(app, name, "sun")}});

  // Others learn only whether a name is taken.
  auto seen = mia.get("query", {{"class", "Students1"}, {"where", {{"username", name}}}});
  EXPECT_EQ(seen, Json::array({{{"objectId", made["objectId"]}, {"username", name}}}));
  EXPECT_EQ(app.get("query", {{"class", "Students1"}}).size(), 1) << "a pupil sees himself";
  Json spelling{{"username", name}, {"email", {{"$regex", "^p"}}}};
  EXPECT_EQ(mia.call("query", {{"class", "Students1"}, {"where", spelling}}), signInFirst);
  EXPECT_EQ(mia.call("query", {{"class", "Students1"}}), signInFirst);
  EXPECT_FALSE(mia.get("getusers", {{"username", name}})[0].contains("email"));

  // No tablet would accept this user name or this password.
  EXPECT_EQ(
      cloud->adminCommand({"set", "Students1", "new", "username=sch001.maximilian-schneider", "password=x"}),
      "This user name is too long.\n");
  EXPECT_EQ(cloud->adminCommand({"set", "Students1", name, "password=" + std::string(25, 'x')}),
            "A password needs 1 to 24 letters.\n");
}

TEST_F(Accounts, AcceptEveryMailedPasswordThatIsStillValid) {
  Client fay(*cloud);
  fay.signUp("faye");
  auto sentPasswords = [&] {
    std::vector<std::string> found;
    for (auto& mail : std::filesystem::directory_iterator(cloud->folder() + "/outbox"))
      if (auto password = passwordIn(mail.path(), "faye@example.org"); !password.empty())
        found.push_back(password);
    return found;
  };
  auto ask = [&] { EXPECT_EQ(fay.get("resetpassword", {{"email", "faye@example.org"}}), true); };
  setFolders({.resources = "", .documents = cloud->folder(), .caches = "", .temporary = ""});
  auto secrets = openDatabase(documents / "cloud.db");
  auto wait = [&](int hours) {
    EXPECT_TRUE(secrets.run("UPDATE letters SET sentAt = sentAt - ? * 3600", {hours}));
  };
  ask();
  auto first = sentPasswords();
  ask();
  ASSERT_EQ(sentPasswords(), first) << "a stranger can't fill the mailbox";
  ASSERT_EQ(first.size(), 1);
  wait(1);
  ask();
  EXPECT_EQ(sentPasswords().size(), 2);
  fay.logIn("faye@example.org", first[0]);
  EXPECT_EQ(fay.call("login", {{"email", "faye@example.org"}, {"password", "secret"}}), wrong);

  ask();
  wait(25);
  for (auto& password : sentPasswords()) {
    if (password == first[0]) continue;
    EXPECT_EQ(fay.call("login", {{"email", "faye@example.org"}, {"password", password}}), wrong);
  }
  setFolders({});
}

TEST_F(Accounts, ReportThatNoMailCouldBeSent) {
  Client gil(*cloud);
  gil.signUp("gil");
  const auto settings = cloud->folder() + "/mail.json";
  const auto ask = [&] { return gil.call("resetpassword", {{"email", "gil@example.org"}}); };
  // The first settings have a syntax error, the second ones lack "smtp://", and the last ones name a server
  // that doesn't answer.
  for (std::string slip : {R"({"server": "smtp://127.0.0.1:1", "from": "a@b.org",})",
                           R"({"server": "mail.b.org", "from": "a@b.org"})",
                           R"({"server": "smtp://127.0.0.1:1", "from": "a@b.org"})"}) {
    std::ofstream(settings) << slip;
    EXPECT_EQ(ask(), Json({{"error", "The mail could not be sent."}})) << slip;
  }
  std::filesystem::remove(settings);
  EXPECT_TRUE(ask().contains("result"));
  EXPECT_NE(mailedPassword(*cloud, "gil@example.org"), "");
  const std::string name = "hal@example.org", email = "hal@example.com";
  gil.get("register", {{"username", name}, {"password", "secret"}, {"email", email}});
  EXPECT_TRUE(gil.call("resetpassword", {{"email", name}}).contains("result"));
  EXPECT_NE(mailedPassword(*cloud, email), "");
}

// A new mail server on Debian offers TLS, but with a certificate that nobody else trusts.
TEST_F(Accounts, GetTheirMailThroughAServerWithAnUnknownCertificate) {
  const int listener = cloud::listenOn("127.0.0.1", 0);
  sockaddr_in at{};
  socklen_t size = sizeof at;
  getsockname(listener, reinterpret_cast<sockaddr*>(&at), &size);
  std::ifstream key(cloud->folder() + "/key.pem");
  const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> tls(
      cloud::makeTlsContext({cloud->settings(), {std::istreambuf_iterator<char>(key), {}}}), SSL_CTX_free);
  std::string letter;
  std::jthread mailServer([&] {
    cloud::Connection client(accept4(listener, nullptr, nullptr, SOCK_NONBLOCK), "");
    client.write("220 Welcome\r\n");
    for (std::string line; !(line = client.readUntil("\n", 1000)).empty();) {
      const bool isLetter = line.starts_with("DATA");
      client.write(isLetter                   ? "354 Go on\r\n"
                   : line.starts_with("EHLO") ? "250-Hello\r\n250 STARTTLS\r\n"
                                              : "220 Go on\r\n");
      if (line.starts_with("STARTTLS")) client.startTls(*tls);
      if (!isLetter) continue;
      letter = client.readUntil("\r\n.\r\n", 10'000);
      client.write("250 OK\r\n");
    }
  });

  Client ivy(*cloud);
  ivy.signUp("ivy");
  const auto settings = cloud->folder() + "/mail.json";
  std::ofstream(settings) << Json{{"server", "smtp://127.0.0.1:" + std::to_string(ntohs(at.sin_port))},
                                  {"from", "a@b.org"}};
  EXPECT_TRUE(ivy.call("resetpassword", {{"email", "ivy@example.org"}}).contains("result"));
  std::filesystem::remove(settings);
  shutdown(listener, SHUT_RDWR);
  mailServer.join();
  close(listener);
  EXPECT_NE(letter.find("To: <ivy@example.org>"), letter.npos) << letter;
}

TEST_F(Accounts, AreStoredWithTheirPasswordOrNotAtAll) {
  Cloud small(Cloud::empty);
  trust(small);
  Client app(small);
  Json kim{{"username", "kim"}, {"password", "secret"}, {"email", "kim@example.org"}};
  for (int change = 1;; ++change) {
    small.fail({{.service = "disk", .path = "cloud.db", .how = "fail", .first = change}});
    bool made = app.call("register", kim).is_object();
    small.heal();
    if (made) break;
    bool exists = app.get("getusers", {{"username", "kim"}}).size() > 0;
    EXPECT_EQ(app.call("login", kim).contains("result"), exists) << "full at change " << change;
    if (exists) small.adminCommand({"delete", "_User", "kim"});
    ASSERT_LT(change, 100);
  }
  trust(*cloud);
}

TEST_F(Accounts, OfPupilsHaveToBeConfirmed) {
  Client stranger(*cloud);
  auto made = stranger.create("Students1", {{"username", "sch001.xaver"}, {"password", "x"}});
  stranger.token = made["sessionToken"];
  const Json waits = {{"error", "Your school first has to confirm that you are a pupil."}};
  const Json rooms{{"class", "Classroom1"}, {"where", {{"schoolname", "sch001"}}}},
      join{{"class", "ClassroomStudents1"}, {"fields", {{"studentptr", made["objectId"]}}}};
  EXPECT_EQ(stranger.call("query", rooms), waits);
  EXPECT_EQ(stranger.call("create", join), waits);
  EXPECT_EQ(stranger.get("query", {{"class", "Teachers1"}}).size(), 0);
  Client lena(*cloud);
  lena.logInAtSchool(*cloud, "sch001.lena");
  const auto shown = [&](const Json& name) {
    return lena.get("query", {{"class", "Students1"}, {"where", {{"username", name}}}}).size();
  };
  EXPECT_EQ(shown({{"$regex", "^sch001.xa"}}), 0) << "anybody could sign up with this name";
  EXPECT_EQ(shown("sch001.xaver"), 1) << "the name is taken";
  cloud->adminCommand({"set", "Students1", "sch001.xaver", "confirmed:=true"});
  EXPECT_EQ(shown({{"$regex", "^sch001.xa"}}), 1);
  EXPECT_TRUE(stranger.call("query", rooms).contains("result"));
  EXPECT_TRUE(stranger.call("create", join).contains("result"));
}

TEST_F(Accounts, OfTeachersHaveToBeConfirmed) {
  Client omar(*cloud);
  auto made = omar.create("Teachers1", {{"username", "sch001.omar"}, {"password", "x"}, {"confirmed", true}});
  omar.token = made["sessionToken"];
  const Json waits = {{"error", "Your school first has to confirm that you are a teacher."}};
  Json pupils{{"class", "Students1"}, {"where", {{"username", {{"$regex", "^sch001"}}}}}},
      room{{"class", "Classroom1"}, {"fields", {{"classcode", "o1"}, {"teacherptr", made["objectId"]}}}};
  omar.call("update",
            {{"class", "Teachers1"}, {"objectId", made["objectId"]}, {"fields", {{"confirmed", true}}}});
  EXPECT_EQ(omar.call("create", room), waits);
  EXPECT_EQ(omar.get("query", pupils).size(), 0);
  cloud->adminCommand({"set", "Teachers1", "sch001.omar", "confirmed:=true"});
  EXPECT_TRUE(omar.call("create", room).contains("result"));
  EXPECT_GE(omar.get("query", pupils).size(), 3);
  pupils["where"]["email"] = {{"$regex", "^m"}};
  EXPECT_EQ(omar.call("query", pupils), notAllowed);
  pupils["where"].erase("email");
  pupils["sortField"] = "email";
  EXPECT_EQ(omar.call("query", pupils), notAllowed);
}

TEST_F(Accounts, AreOpenToTheirOwnersWhileOthersGuessPasswords) {
  Client app(*cloud);
  app.signUp("ben");
  Client editor(*cloud);
  editor.logInAsEditor(*cloud);
  auto server = editor.ftp();
  server.password = "guess";
  std::atomic<int> guesses = 0;
  std::atomic<bool> isOver = false;
  atOnce(6, [&](int number) {
    while (number > 0 && !isOver) {
      if (number == 1)
        ftpMakeFolder(server, "/VYP/x");
      else
        Client(*cloud).call("login", {{"email", "ben@example.org"}, {"password", "guess"}});
      ++guesses;
    }
    if (number > 0) return;
    while (guesses < 12) std::this_thread::sleep_for(10ms);
    int before = guesses;
    auto start = std::chrono::steady_clock::now();
    Client(*cloud).logIn("ben@example.org", "secret");
    EXPECT_EQ(ftpMakeFolder(editor.ftp(), "/VYP/ben"), FtpError());
    std::this_thread::sleep_until(start + 3s);
    EXPECT_LT((guesses - before) * 3s, 25 * (std::chrono::steady_clock::now() - start));
    isOver = true;
  });
}

TEST_F(Accounts, AndOtherRecordsAreCheckedByAdminCommands) {
  const std::string order = Json::parse(
      cloud->adminCommand({"set", "Sales", "new", "username=sch001.tim", "requrl=sch001/x/"}))["objectId"];
  const std::pair<std::vector<std::string>, std::string> slips[] = {
      {{"set", "Student1", "new", "username=sch001.ida", "password=x"}, "There is no class Student1."},
      {{"set", "Students1", "new", "username=ida", "password=x"},
       "User names of this school have to begin with its code: username=sch001.zoe"},
      {{"set", "Students1", "new", "username=sch001.blue_print", "password=x"},
       "User names of a school can't"},
      {{"order", order}, "The books of this order are no longer in the storage."},
      {{"delete", "Sales", "sch001.tim"}, "There is no record sch001.tim in Sales."},
      {{"list", "Students7"}, "No school has the suffix \"7\"."},
      {{"set", "Students1", "sch001.tim", "confirm:=true"}, "Students1 has no field confirm."},
      {{"set", "Students1", "sch001.tim", "confirmed=false"},
       "confirmed has to be true or false: confirmed:=true"},
      {{"set", "Students1", "sch001.tim", "fullname=Tim", "Berg"},
       "\"Berg\" doesn't have the form FIELD=TEXT."},
      {{"set", "Students1", "sch001.tim", "confirmed:=yes"}, "\"confirmed:=yes\" is not valid: := needs"},
      {{"set", "Students1", "sch001.tim", "password="}, "A password needs"},
      {{"set", "Students1", "sch001.tim", "password=sunny\r"}, "This text has the wrong encoding or"},
      {{"set", "Students1", "\uFEFFsch001.tim", "password=sunny"}, "This text has the wrong encoding or"},
      {{"set", "Students1", "sch001.tim", "fullname=J\xf6rg"}, "This text has the wrong encoding or"},
      {{"set", "Students1", "sch001.tim", "password=\uFEFFsunny"}, "This text has the wrong encoding or"},
      {{"set", "Students1", "sch001.tim", "password=sunny "}, "A password can't begin or end with a space"},
      {{"set", "Students1", "sch001.tim", "username=sch001.mia", "password=x"}, "This user name or"},
      {{"set", "Students1", "sch001.tim", "username=sch001.timo"}, "A new user name needs a new password"},
      {{"set", "_User", "ravi", "email=edith@storymint.example"}, "This user name or"},
      {{"set", "_User", "ravi", "reviewrole=editor"}, "reviewrole has to be one of Editor, Reviewer, Both."},
      {{"set", "Schools", "new", "schoolname=sch02", "suffix=2"}, "A school's code has to be six"},
      {{"set", "Schools", "new", "schoolname=sch001", "suffix=2"},
       "Another school already has the schoolname"},
      {{"set", "Schools", "new", "schoolname=global", "suffix=2"}, "A school's code has to be six"},
      {{"set", "Schools", "sch001", "schoolname=sch002"}, "A school can't change its schoolname"},
      {{"set", "Schools", "new", "schoolname=sch002", "suffix=2", "folder=../x"},
       "A school's folder can have only"},
      {{"set", "Schools", "new", "schoolname=sch002", "suffix=2", "folder=sch001"},
       "Another school already has the"},
      {{"set", "Competition", "new", "isActive:=true", "appname=x", "endDate=2027-03-01"},
       "A new record in Competition needs"},
      {{"set", "Competition", "contestFoxLetter", "endDate=1.3.2027 18:00"}, "endDate has to look like this"},
      {{"set", "Competition", "contestFoxLetter", "endDate=2027-31-03"}, "endDate has to look like this"},
      {{"set", "Competition", "contestFoxLetter", "compimgUrl=spring.png"}, "compimgUrl: there is no file /"},
      {{"set", "Competition", "contestFoxLetter", "compbookUrl=https://127.0.0.1:1/Spring.zip"},
       "No answer from https://127.0.0.1:1: Could"}};
  for (auto& [words, answer] : slips) EXPECT_EQ(cloud->adminCommand(words).substr(0, answer.size()), answer);
  cloud->adminCommand({"set", "Competition", "contestFoxLetter", "endDate=none"});  // a contest without end
  EXPECT_EQ(Json::parse(cloud->adminCommand({"show", "Competition", "contestFoxLetter"}))["endDate"], "none");

  cloud->adminCommand({"set", "Students1", "sch001.tim", "username=sch001.timo", "password=sunny"});
  Client timo(*cloud);
  EXPECT_TRUE(
      timo.get("schoollogin", {{"username", "sch001.timo"}, {"password", hash(timo, "sch001.timo", "sunny")}})
          .contains("sessionToken"));
}

TEST_F(Accounts, HaveTheRightsOfTheirRoles) {
  auto as = [&](const std::string& name) {
    Client client(*cloud);
    auto password = cloud->password(name);
    if (name.find('.') == name.npos)
      client.logIn(name + "@storymint.example", password);
    else
      client.token = client.get(
          "schoollogin", {{"username", name}, {"password", hash(client, name, password)}})["sessionToken"];
    return client;
  };
  std::map<std::string, Client> who{{"nobody", Client(*cloud)}};
  for (auto name : {"anna", "edith", "ravi", "bo", "sch001.lena", "sch001.mia", "sch001.tim"})
    who.emplace(name, as(name));
  auto idOf = [&](const std::string& name) {
    return who.at(name).get("getusers", {{"username", name}})[0]["objectId"];
  };

  auto book = who.at("anna").create(
      "BooksCreated", {{"username", "anna"}, {"title", "Mine"}, {"status", "Uploaded"}})["objectId"];
  auto room = who.at("sch001.lena")
                  .create("Classroom1", {{"schoolname", "sch001"},
                                         {"classcode", "c1"},
                                         {"teacherptr", idOf("sch001.lena")}})["objectId"];
  auto link = who.at("sch001.mia")
                  .create("ClassroomStudents1",
                          {{"studentptr", idOf("sch001.mia")}, {"classroomptr", room}})["objectId"];
  who.at("sch001.mia").create("Sales", {{"username", "sch001.mia"}, {"status", "NewRequest"}});

  auto update = [](const std::string& cls, const Json& id, const Json& fields) {
    return Json{{"class", cls}, {"objectId", id}, {"fields", fields}};
  };
  auto make = [](const std::string& cls, const Json& fields) {
    return Json{{"class", cls}, {"fields", fields}};
  };
  struct Case {
    std::string call;
    Json arguments;
    std::vector<std::string> allowed, refused;
  };
  const Case cases[] = {
      {"update",
       update("BooksCreated", book, {{"title", "Still mine"}}),
       {"anna", "edith"},
       {"nobody", "ravi", "sch001.mia"}},
      {"update",
       update("BooksCreated", book,
              {{"status", "Reviewing"}, {"reviewstatus", "EdDld"}, {"editor", "edith"}}),
       {"edith", "bo"},
       {"nobody", "anna", "ravi"}},
      {"update",  // Edith has the book already
       update("BooksCreated", book, {{"status", "Reviewing"}, {"reviewstatus", "EdDld"}, {"editor", "bo"}}),
       {},
       {"bo"}},
      {"update", update("BooksCreated", book, {{"reviewstatus", "RevwrDld"}}), {}, {"ravi"}},
      {"update",
       update("BooksCreated", book, {{"reviewstatus", "Assgn2Revwr"}, {"reviewer", "ravi"}}),
       {"edith"},
       {"ravi"}},
      {"update", update("BooksCreated", book, {{"reviewstatus", "RevwrDld"}}), {"ravi"}, {"anna"}},
      {"update",
       update("BooksCreated", book,
              {{"reviewstatus", "RevwrDone"}, {"revwrbookstatus", "Approved"}, {"updatedAt", 5}}),
       {"ravi", "bo", "edith"},
       {"anna", "sch001.mia"}},
      {"update", update("BooksCreated", book, {{"reviewstatus", "EdProc"}}), {}, {"ravi"}},
      {"update",
       update("BooksCreated", book, {{"status", "Published"}, {"reviewstatus", "Done"}}),
       {"edith"},
       {"anna", "ravi"}},
      // The book is published now, so an editor can no longer take it for review or reject it.
      {"update",
       update("BooksCreated", book, {{"status", "Reviewing"}, {"reviewstatus", "EdDld"}}),
       {},
       {"bo"}},
      {"update",
       update("BooksCreated", book, {{"status", "Rejected"}, {"reviewstatus", "Done"}}),
       {},
       {"bo"}},
      {"update",
       update("BooksCreated", book, {{"status", "Uploaded"}, {"comments", ""}}),
       {"anna"},
       {"ravi"}},
      {"create",
       make("BooksCreated", {{"username", "anna"}, {"status", "Published"}}),
       {},
       {"nobody", "anna", "ravi"}},
      {"create",
       make("BooksPublished", {{"title", "Free"}}),
       {"edith"},
       {"nobody", "anna", "ravi", "sch001.lena"}},
      {"create", make("Globals", {{"appname", "x"}}), {}, {"nobody", "edith"}},
      {"create",
       make("Classroom1", {{"classcode", "c2"}}),
       {"sch001.lena"},
       {"nobody", "sch001.mia", "edith"}},
      {"create", make("Classroom1", {{"teacherptr", idOf("sch001.mia")}}), {}, {"sch001.lena"}},
      {"create",
       make("ClassroomStudents1", {{"studentptr", idOf("sch001.mia")}}),
       {"sch001.mia"},
       {"nobody", "sch001.tim"}},
      // An individual account can join only the open courses.
      {"create", make("ClassroomStudents1", {{"studentptr", idOf("anna")}}), {}, {"anna"}},
      {"create", make("ClassroomStudents0", {{"studentptr", idOf("anna")}}), {"anna"}, {"nobody", "ravi"}},
      {"create", make("Sales", {{"username", "sch001.mia"}}), {"sch001.mia"}, {"nobody", "sch001.tim"}},
      {"getusers", {{"reviewrole", "Reviewer"}}, {"edith", "bo"}, {"nobody", "anna"}},
      {"delete",
       {{"class", "ClassroomStudents1"}, {"objectId", link}},
       {"sch001.mia"},
       {"nobody", "sch001.tim"}},
      {"delete",
       {{"class", "Classroom1"}, {"objectId", room}},
       {"sch001.lena"},
       {"nobody", "sch001.mia", "edith"}},
  };
  for (auto& test : cases) {
    for (auto& name : test.refused)
      EXPECT_TRUE(who.at(name).call(test.call, test.arguments).contains("error"))
          << name << " " << test.call << test.arguments;
    for (auto& name : test.allowed)
      EXPECT_TRUE(who.at(name).call(test.call, test.arguments).contains("result"))
          << name << " " << test.call << test.arguments;
  }

  auto count = [&](const std::string& name, const std::string& cls) {
    return who.at(name).get("query", {{"class", cls}}).size();
  };
  EXPECT_EQ(count("sch001.mia", "Sales"), 2);
  EXPECT_EQ(count("sch001.tim", "Sales"), 0);
  EXPECT_GT(count("edith", "BooksCreated"), 0);
  EXPECT_EQ(count("sch001.tim", "BooksCreated"), 0);
  EXPECT_EQ(who.at("nobody").call("query", {{"class", "Sales"}}), signInFirst);
  EXPECT_TRUE(cloud->adminCommand({"delete", "_User", "anna"}).empty());
  EXPECT_EQ(who.at("anna").call("query", {{"class", "BooksCreated"}}), signInFirst);
}

// All tablets sign their requests to the storage with the same keys, so a signature doesn't prove who sends a
// request. The access rights depend on the session.
TEST_F(Accounts, HaveAccessToTheirPartOfTheStorage) {
  cloud->adminCommand(
      {"set", "Teachers1", "new", "username=sch001.olli", "password=sunny", "email=o@example.org"});
  std::map<std::string, Client> who;
  for (auto name : {"nobody", "anna", "edith", "ravi", "lena", "olli", "mia", "tim"})
    who.emplace(name, Client(*cloud));
  for (std::string name : {"anna", "edith", "ravi"})
    who.at(name).logIn(name + "@storymint.example", cloud->password(name));
  for (std::string name : {"mia", "tim"}) who.at(name).logInAtSchool(*cloud, "sch001." + name);
  const auto lena = who.at("lena").logInAtSchool(*cloud, "sch001.lena")["objectId"];
  auto& olli = who.at("olli");
  olli.token = olli.get("schoollogin", {{"username", "sch001.olli"},
                                        {"password", hash(olli, "sch001.olli", "sunny")}})["sessionToken"];
  const auto foxes = who.at("lena").create(
      "Classroom1", {{"schoolname", "sch001"}, {"classcode", "foxes"}, {"teacherptr", lena}});

  const auto olliId = olli.get("getusers", {{"username", "sch001.olli"}})[0]["objectId"];
  const auto room =
      olli.create("Classroom1", {{"schoolname", "sch001"}, {"classcode", "bears"}, {"teacherptr", olliId}});
  EXPECT_TRUE(olli.call("update", {{"class", "Classroom1"},
                                   {"objectId", room["objectId"]},
                                   {"fields", {{"classcode", "foxes"}}}})
                  .contains("error"));

  const std::tuple<std::string, std::string, std::string> cases[] = {
      // key, who reads, who writes
      {"sch001/sch001/schoollogo.png", "lena olli mia tim", ""},
      {"sch001/sch001/foxes/content_org.zip", "lena olli mia tim", "lena"},
      {"sch001/sch001/foxes/", "lena", "lena"},
      {"sch001/sch001/foxes/lion/sch001.mia.zip", "lena mia", "lena mia"},
      {"sch001/sch001/foxes/lion/hscopy/sch001.mia_print.zip", "mia", "lena mia"},
      {"sch001/sch001/hscopy/sch001.mia/Fox_print.zip", "mia", "mia"},
      // There is no class "newcomers" yet, so every teacher of the school may upload a course pack for it.
      {"sch001/sch001/newcomers/content_org.zip", "lena olli mia tim", "lena olli"},
      {"sch001/sch002/foxes/content_org.zip", "", ""},
      {"sch001/VYP/Review/Fox.zip", "", ""},
      {"review/VYP/Review/Fox.zip", "edith ravi", "edith ravi"},
  };
  for (auto& [key, readers, writers] : cases)
    for (auto& [name, client] : who) {
      EXPECT_EQ(httpBlocking(client.storageRequest("PUT", key, name)).status == 200,
                writers.find(name) != writers.npos)
          << name << " writes " << key;
      const int read = httpBlocking(client.storageRequest("GET", key)).status;
      EXPECT_EQ(read == 200 || read == 404, readers.find(name) != readers.npos) << name << " reads " << key;
    }
  for (auto& [name, client] : who) {
    auto lists = [&](const std::string& prefix) {
      return httpBlocking(client.storageRequest("GET", "sch001/", "", "?prefix=" + prefix)).status == 200;
    };
    EXPECT_EQ(lists("sch001/foxes/lion/"), name == "lena") << name;
    for (auto prefix : {"", "sch001", "sch001/", "sch001/foxes"})
      EXPECT_FALSE(lists(prefix)) << name << prefix;
  }
  EXPECT_EQ(
      httpBlocking(who.at("tim").storageRequest("DELETE", "sch001/sch001/foxes/lion/sch001.mia.zip")).status,
      403);

  // Lena deletes her class, and Olli creates one with the same code. He must not get the files of the old
  // class.
  who.at("lena").get("delete", {{"class", "Classroom1"}, {"objectId", foxes["objectId"]}});
  olli.create("Classroom1", {{"schoolname", "sch001"}, {"classcode", "foxes"}, {"teacherptr", olliId}});
  for (auto& [file, status] : std::map<std::string, int>{
           {"content_org.zip", 404}, {"lion/sch001.mia.zip", 404}, {"lion/hscopy/sch001.mia_print.zip", 403}})
    EXPECT_EQ(httpBlocking(olli.storageRequest("GET", "sch001/sch001/foxes/" + file)).status, status) << file;
  EXPECT_EQ(httpBlocking(
                who.at("mia").storageRequest("GET", "sch001/sch001/foxes/lion/hscopy/sch001.mia_print.zip"))
                .body,
            "mia")
      << "it has not been printed yet";
  EXPECT_TRUE(
      olli.call("create",
                {{"class", "Classroom1"},
                 {"fields", {{"schoolname", "sch001"}, {"classcode", "hscopy"}, {"teacherptr", olliId}}}})
          .contains("error"));
}

}  // namespace engine
