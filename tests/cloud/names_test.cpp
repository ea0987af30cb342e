// Names and ids: they are validated, and nobody gets access to others' data by a variant of a name.
#include "tests/cloud/client.h"

namespace engine {

using Names = CloudTest;

namespace {

const Json continuedElsewhere = {{"error", "Somebody else has gone on with this book."}},
           duplicate = {{"error", "Somebody else has just done the same."}},
           nameTaken = {{"error", "This user name or e-mail address is taken."}},
           oneLineOnly = {{"error", "Names and titles can have only one line."}};

Json update(const std::string& cls, const Json& id, const Json& fields) {
  return {{"class", cls}, {"objectId", id}, {"fields", fields}};
}

}  // namespace

TEST_F(Names, AreValidated) {
  Client lena(*cloud), uma(*cloud);
  const auto id = lena.logInAtSchool(*cloud, "sch001.lena")["objectId"];
  uma.signUp("uma");
  const auto longLine = [](int most) {
    return Json{{"error", "Please choose a name or title of up to " + std::to_string(most) + " letters."}};
  };
  const std::string letters64 = std::string(60, 'x') + "ääää", letters100 = std::string(99, 'x') + "月";
  const std::tuple<const Client&, std::string, Json, Json> cases[] = {
      // These are accepted: names and titles of the maximum length, empty texts in any field, and unknown
      // fields.
      {lena, "Classroom1", {{"classcode", ""}, {"fullname", ""}, {"seats", 5}, {"createdAt", 5}}, {}},
      {lena, "Classroom1", {{"classcode", std::string(16, '7')}, {"fullname", letters64}}, {}},
      {uma, "BooksCreated", {{"bookVersion", ""}, {"isFree", ""}, {"title", letters100}}, {}},
      {uma, "Sales", {{"paymentid", "TBD"}, {"note", {{"any", "thing"}}}}, {}},

      {lena, "Classroom1", {{"classcode", 4711}}, 400},
      {lena, "Classroom1", {{"schoolname", true}}, 400},
      {lena, "Classroom1", {{"createdAt", "today"}}, 400},
      {uma, "BooksCreated", {{"title", Json::array({"Fox"})}}, 400},
      {uma, "BooksCreated", {{"isFree", 1}}, 400},
      {uma, "ComicsCreated", {{"bookVersion", "2"}}, 400},
      {uma, "BooksCreated", {{"title", "Fox\nHen"}}, oneLineOnly},
      {uma, "BooksCreated", {{"title", "Fox\u2028Hen"}}, oneLineOnly},
      {uma, "BooksCreated", {{"title", letters100 + "x"}}, longLine(100)},
      {lena, "Classroom1", {{"fullname", letters64 + "x"}}, longLine(64)},
      {lena, "Classroom1", {{"classcode", std::string(17, '7')}}, longLine(16)}};
  for (auto [who, cls, fields, refusal] : cases) {
    fields.update({{"teacherptr", id}, {"username", "uma"}});
    const auto answer = who.call("create", {{"class", cls}, {"fields", fields}});
    if (refusal.is_null())
      EXPECT_TRUE(answer.contains("result")) << fields << answer;
    else
      EXPECT_EQ(answer, refusal) << fields;
  }

  // The fields of accounts are checked in the same way, even if the request also names another class.
  const Json account{{"username", "eve"}, {"password", "x"}, {"email", "eve@example.org"}};
  const auto with = [&](const Json& more) {
    Json fields = account;
    fields.update(more);
    return fields;
  };
  EXPECT_EQ(uma.call("register", with({{"fullname", "Eve\n\n\n"}})), oneLineOnly);
  EXPECT_EQ(uma.call("register", with({{"class", "Globals"}, {"username", 4711}})), 400);
  EXPECT_EQ(uma.call("updateuser", {{"username", "uma"}, {"class", "Globals"}, {"age", 9}}), 400);
  EXPECT_EQ(uma.call("create", {{"class", "Students1"}, {"fields", {{"username", 4711}}}}), 400);
  for (std::string blank : {" ", "\u00A0", "\u3000"})
    for (auto& name : {"uma" + blank, blank + "uma", "uma\u2028uma"s})
      EXPECT_EQ(uma.call("register", with({{"username", name}})),
                Json({{"error", "This user name can't be used."}}));
}

// SQLite ends a text at a zero character. So a longer name with a zero character in it could pass for the
// name before this character.
TEST_F(Names, ContainNoZeroCharacter) {
  Client mia(*cloud), edith(*cloud);
  const std::string id = mia.logInAtSchool(*cloud, "sch001.mia")["objectId"];
  edith.logInAsEditor(*cloud);
  const auto join = [&](const std::string& more) {
    return mia
        .post("create", R"({"class":"ClassroomStudents1","fields":{"classroomptr":"x","studentptr":")" + id +
                            more + R"("}})")
        .status;
  };
  EXPECT_EQ(join(R"(\u0000)"), 400);
  EXPECT_EQ(join("\0"s), 400);
  EXPECT_EQ(mia.post("create", R"({"class":"Sales","fields":{"username":"sch001.mia","a":[{"b\u0000":1}]}})")
                .status,
            400);
  EXPECT_EQ(
      mia.call("create", {{"class", "Sales"}, {"fields", {{"username", "sch001.mia"}, {"a", "\\u0000"}}}})
          .contains("result"),
      true)
      << "these are the letters of the escape sequence";
  EXPECT_EQ(httpBlocking({.url = mia["webAddress"] + "/api/upload?name=Fox%00.zip",
                          .method = "POST",
                          .headers = {{"X-Api-Key", mia["apiKey"]}, {"X-Session-Token", mia.token}},
                          .body = "x"})
                .status,
            400);
  EXPECT_EQ(httpBlocking(edith.storageRequest("PUT", "review/VYP/Fox\0.zip"s, "x")).status, 400);
  EXPECT_EQ(httpBlocking(edith.storageRequest("GET", "review/", "", "?prefix=VYP%00")).status, 400);
}

TEST_F(Names, OfBooksAreUnique) {
  Client nils(*cloud);
  nils.signUp("nils");
  for (std::string cls : {"BooksCreated", "ComicsCreated"}) {
    const Json book{{"username", "nils"}, {"title", "Fox"}, {"status", "Uploaded"}};
    const auto fox = nils.create(cls, book)["objectId"];
    EXPECT_EQ(nils.call("create", {{"class", cls}, {"fields", book}}), duplicate);
    const auto hen = nils.create(cls, {{"username", "nils"}, {"title", "Hen"}})["objectId"];
    EXPECT_EQ(nils.call("update", update(cls, hen, {{"title", "Fox"}})), duplicate);
    EXPECT_EQ(nils.get("update", update(cls, fox, book))["title"], "Fox");
  }
}

// Editors identify a submitted book by its uploaded file.
TEST_F(Names, OfUploadsBelongToOneBookEach) {
  Client olaf(*cloud), thief(*cloud);
  olaf.signUp("olaf");
  thief.signUp("tom");
  const std::string fox = olaf.upload("Fox.zip"), own = thief.upload("Hen.zip");
  const auto submit = [](const Client& who, const std::string& name, const std::string& title,
                         const std::string& file) {
    const Json fields{{"username", name}, {"title", title}, {"status", "Uploaded"}, {"bookXml", file}};
    return who.call("create", {{"class", "BooksCreated"}, {"fields", fields}});
  };
  const auto book = submit(olaf, "olaf", "Fox", fox)["result"];
  EXPECT_EQ(olaf.get("update", update("BooksCreated", book["objectId"], {{"bookXml", fox}}))["bookXml"], fox);
  ASSERT_TRUE(submit(thief, "tom", "Hen", own).contains("result"));
  for (auto& file :
       {fox, own, own + "?" + fox, "https://x/Fox.zip"s,
        thief["webAddress"] + "/x" + own.substr(own.rfind('/')), olaf["webAddress"] + "/nothing.zip"})
    EXPECT_EQ(submit(thief, "tom", "Egg", file),
              Json({{"error", "This book has been sent from another device, too. Please try again."}}))
        << file;
  EXPECT_TRUE(submit(thief, "tom", "Egg", "").contains("result")) << "older apps send the file later";
}

// The case of class codes doesn't matter.
TEST_F(Names, OfClassesAreUnique) {
  Client lena(*cloud);
  const auto id = lena.logInAtSchool(*cloud, "sch001.lena")["objectId"];
  const auto open = [&](const std::string& school, const std::string& code) {
    const Json fields{{"schoolname", school}, {"classcode", code}, {"teacherptr", id}};
    return lena.call("create", {{"class", "Classroom1"}, {"fields", fields}});
  };
  EXPECT_TRUE(open("sch001", "otters").contains("result"));
  EXPECT_EQ(open("sch001", "otters"), duplicate);
  EXPECT_EQ(open("sch001", "Otters"), duplicate);
  const Json otter = open("sch001", "otter")["result"];
  EXPECT_EQ(cloud->adminCommand({"set", "Classroom1", otter["objectId"], "classcode=seal"}),
            "The code of a class can't be changed.\n");
}

// The requests in `steps` are sent one after another. Each row says who sends what, and whether it is
// accepted.
TEST_F(Names, OfVersionsAreCheckedInEachReviewStep) {
  Client author(*cloud), edith(*cloud), ravi(*cloud);
  author.signUp("alma");
  edith.logInAsEditor(*cloud);
  ravi.logIn("ravi@storymint.example", cloud->password("ravi"));
  const std::string first = author.upload("1.zip"), second = author.upload("2.zip"),
                    third = author.upload("3.zip");
  const auto id = author.create("BooksCreated", {{"username", "alma"},
                                                 {"title", "Fox"},
                                                 {"status", "Uploaded"},
                                                 {"bookVersion", 1},
                                                 {"bookXml", first}})["objectId"];
  const auto submitted = [](const std::string& version) {
    return Json{{"status", "Uploaded"}, {"comments", ""}, {"bookXml", version}};
  };
  const auto moves = [](const std::string& to, const std::string& version, const Json& more = {}) {
    Json fields{{"reviewstatus", to}, {"updatedAt", 5}};
    if (!version.empty()) fields["bookXml"] = version;
    if (!more.is_null()) fields.update(more);
    return fields;
  };
  const Json takes{{"status", "Reviewing"}, {"editor", "edith"}, {"reviewer", ""}},
      publishes{{"status", "Published"}, {"bpobjectId", "x"}};
  const struct {
    const char* what;
    const Client& who;
    Json fields;
    bool passes;
  } steps[] = {
      {"the author sends another version", author, submitted(second), true},
      {"the editor has read the first version", edith, moves("EdDld", first, takes), false},
      {"she takes the second version", edith, moves("EdDld", second, takes), true},
      {"she repeats it, since the response got lost", edith, moves("EdDld", second, takes), true},
      {"the author replaces the book during its review", author, {{"bookXml", third}}, false},
      {"or removes it", author, {{"bookXml", ""}}, false},
      {"or changes its version", author, {{"bookVersion", 7}}, false},
      {"or changes its title", author, {{"title", "Hen"}}, false},
      {"the author sends the same values again",
       author,
       {{"title", "Fox"}, {"bookVersion", 1}, {"updatedAt", 5}},
       true},
      {"a rating is not part of the book itself", author, {{"editorRating", "{}"}}, true},
      {"the editor assigns a reviewer", edith, moves("Assgn2Revwr", second, {{"reviewer", "ravi"}}), true},
      {"the reviewer has read the first version", ravi, moves("RevwrDld", first), false},
      {"the reviewer replaces the book", ravi, {{"bookXml", third}}, false},
      {"the reviewer takes the second version", ravi, moves("RevwrDld", second), true},
      {"an older app of a reviewer sends no version", ravi, moves("RevwrDone", ""), true},
      {"the editor takes it back", edith, moves("EdProc", second), true},
      {"the author sends a third version", author, submitted(third), true},
      {"the editor publishes the second version", edith, moves("Done", second, publishes), false},
      {"an older app of an editor sends no version", edith, moves("Done", "", publishes), false},
      {"the editor stores the id of the published book", edith, {{"bpobjectId", "x"}}, true},
      {"an editor replaces the book", edith, {{"bookXml", second}}, false},
      {"the editor takes the third version", edith, moves("EdDld", third, takes), true},
      {"she publishes it", edith, moves("Done", third, publishes), true},
      {"she repeats it, since the response got lost", edith, moves("Done", third, publishes), true},
      {"after that, the author can change the record", author, {{"description", "A fox"}}, true},
  };
  for (auto& step : steps) {
    const auto answer = step.who.call("update", update("BooksCreated", id, step.fields));
    if (step.passes)
      EXPECT_TRUE(answer.contains("result")) << step.what << answer;
    else
      EXPECT_EQ(answer, continuedElsewhere) << step.what;
  }
  EXPECT_EQ(author.get("get", {{"class", "BooksCreated"}, {"objectId", id}})["bookXml"], third);
}

TEST_F(Names, CanChangeWithoutLosingData) {
  const auto person = [&](const std::string& name) {
    Client person(*cloud);
    person.signUp(name);
    return person;
  };
  Client otto = person("otto"), eda = person("eda"), tim(*cloud);
  tim.logInAtSchool(*cloud, "sch001.tim");
  const auto book =
      otto.create("BooksCreated", {{"username", "otto"}, {"title", "Fox"}, {"status", "Uploaded"}});
  cloud->adminCommand({"set", "BooksCreated", book["objectId"], "editor=eda", "reviewer=rolf"});
  const std::string work = "sch001/sch001/foxes/lion/sch001.tim.zip", prints = "sch001/hscopy/sch001.tim/",
                    print = "sch001/" + prints + "sch001.tim_print.zip";
  for (auto& key : {work, print})
    EXPECT_EQ(httpBlocking(tim.storageRequest("PUT", key, "a lion")).status, 200);
  tim.create("Sales", {{"username", "sch001.tim"}, {"reqtype", "For_Print"}, {"requrl", prints}});

  // An administrator renames the accounts.
  cloud->adminCommand({"set", "_User", "otto", "username=ottilie", "email=ottilie@example.org"});
  cloud->adminCommand({"set", "_User", "eda", "username=edda"});
  cloud->adminCommand({"set", "Students1", "sch001.tim", "username=sch001.timo", "password=sunny"});
  const auto enter = [&](const std::string& name) {
    Client pupil(*cloud);
    const Json account{{"username", name}, {"password", hash(pupil, name, "sunny")}};
    pupil.token = pupil.get("schoollogin", account)["sessionToken"];
    return pupil;
  };
  const auto has = [&](const Client& pupil, const std::string& name) {
    const auto orders = pupil.get("query", {{"class", "Sales"}, {"where", {{"username", name}}}});
    return httpBlocking(pupil.storageRequest("GET", "sch001/sch001/foxes/lion/" + name + ".zip")).body ==
               "a lion" &&
           orders.size() == 1 &&
           cloud->adminCommand({"order", orders[0]["objectId"], cloud->folder()}) ==
               cloud->folder() + "/" + name + "_print.zip\n";
  };
  EXPECT_TRUE(has(enter("sch001.timo"), "sch001.timo"));
  otto.logIn("ottilie@example.org", "secret");
  const auto books = otto.get("query", {{"class", "BooksCreated"}, {"where", {{"username", "ottilie"}}}});
  ASSERT_EQ(books.size(), 1);
  EXPECT_EQ(books[0]["editor"], "edda");

  // Nothing remains under the old names, so they are free.
  Client next(*cloud);
  next.signUp("otto");
  EXPECT_EQ(next.get("query", {{"class", "BooksCreated"}}).size(), 0);

  // Deleting an account deletes nothing else. Only an administrator can create it again.
  cloud->adminCommand({"delete", "_User", "ottilie"});
  cloud->adminCommand({"delete", "_User", "edda"});
  cloud->adminCommand({"delete", "Students1", "sch001.timo"});
  for (auto name : {"ottilie", "edda", "rolf"})
    EXPECT_EQ(
        Client(*cloud).call("register", {{"username", name}, {"password", "x"}, {"email", "o@example.org"}}),
        nameTaken)
        << name;
  EXPECT_EQ(next.call("create",
                      {{"class", "Students1"}, {"fields", {{"username", "sch001.timo"}, {"password", "x"}}}}),
            nameTaken);
  cloud->adminCommand({"set", "Students1", "new", "username=sch001.timo", "password=sunny"});
  EXPECT_TRUE(has(enter("sch001.timo"), "sch001.timo"));
}

// If an administrator creates a deleted account again, it gets the same objectId, because other records refer
// to the account by this id.
TEST_F(Names, OfDeletedAccountsKeepTheirClasses) {
  const auto account = [&](const std::string& cls, const std::string& name) {
    cloud->adminCommand({"set", cls, "new", "username=" + name, "password=sunny"});
    Client who(*cloud);
    const auto made = who.get("schoollogin", {{"username", name}, {"password", hash(who, name, "sunny")}});
    who.token = made["sessionToken"];
    return std::pair(who, made["objectId"]);
  };
  const auto [nora, noraId] = account("Teachers1", "sch001.nora");
  const auto [ben, benId] = account("Students1", "sch001.ben");
  const std::string work = "sch001/sch001/newts/lion/sch001.ben.zip";
  const auto room = nora.create(
      "Classroom1", {{"schoolname", "sch001"}, {"classcode", "newts"}, {"teacherptr", noraId}})["objectId"];
  ben.create("ClassroomStudents1", {{"studentptr", benId}, {"classroomptr", room}});
  ASSERT_EQ(httpBlocking(ben.storageRequest("PUT", work, "a lion")).status, 200);

  cloud->adminCommand({"delete", "Teachers1", "sch001.nora"});
  cloud->adminCommand({"delete", "Students1", "sch001.ben"});
  const Json stranger{{"username", "sch001.nora"}, {"password", "x"}};
  EXPECT_EQ(Client(*cloud).call("create", {{"class", "Teachers1"}, {"fields", stranger}}), nameTaken);
  const auto [next, nextId] = account("Teachers1", "sch001.nora");
  const auto [pupil, pupilId] = account("Students1", "sch001.ben");
  EXPECT_EQ(
      pupil.get("query", {{"class", "ClassroomStudents1"}, {"where", {{"studentptr", pupilId}}}}).size(), 1);
  EXPECT_EQ(httpBlocking(next.storageRequest("GET", work)).body, "a lion");
  EXPECT_EQ(next.get("delete", {{"class", "Classroom1"}, {"objectId", room}}), true);
  EXPECT_TRUE(nora.call("query", {{"class", "Classroom1"}}).contains("error"))
      << "a tablet of the former owner";

  // An account that was never confirmed doesn't reserve its name after its deletion.
  const Json impostor{{"class", "Students1"}, {"fields", {{"username", "sch001.ines"}, {"password", "x"}}}};
  for (int again = 0; again < 2; ++again) {
    EXPECT_TRUE(Client(*cloud).call("create", impostor).contains("result"));
    cloud->adminCommand({"delete", "Students1", "sch001.ines"});
  }

  // A renamed account keeps its objectId, so the next account with its old name gets another one.
  cloud->adminCommand({"set", "Teachers1", "sch001.nora", "username=sch001.nelly", "password=sunny"});
  EXPECT_NE(account("Teachers1", "sch001.nora").second, nextId);
}

TEST_F(Names, CanBeTheWordNew) {
  const auto id = Client(*cloud).signUp("new")["objectId"];
  cloud->adminCommand({"set", "_User", "new", "username=ines", "password=sunny", "email=ines@example.org"});
  EXPECT_EQ(Json::parse(cloud->adminCommand({"show", "_User", "new"}))["objectId"], id);
}

TEST_F(Names, OfPupilsAreChangedOnlyByAdminCommands) {
  Client noor(*cloud), pia(*cloud);
  const auto id = noor.logInAtSchool(*cloud, "sch001.noor")["objectId"];
  for (Json other : {Json("Mia Okoro"), Json(""), Json()})
    EXPECT_TRUE(noor.call("update", update("Students1", id, {{"fullname", other}})).contains("error"))
        << other;
  EXPECT_EQ(
      noor.get("update", update("Students1", id, {{"fullname", "Noor Haddad"}, {"about", "x"}}))["about"],
      "x");
  cloud->adminCommand({"set", "Students1", "sch001.noor", "fullname=Noor Lind"});
  EXPECT_EQ(noor.get("getusers", {{"username", "sch001.noor"}})[0]["fullname"], "Noor Lind");
  // Individual accounts can change their full names.
  const auto own = pia.signUp("pia")["objectId"];
  EXPECT_EQ(pia.get("update", update("_User", own, {{"fullname", "Pia Lind"}}))["fullname"], "Pia Lind");
}

TEST_F(Names, FromOlderVersionsStillWork) {
  Client nick(*cloud), lena(*cloud), mia(*cloud), edith(*cloud);
  nick.signUp("nick");
  edith.logInAsEditor(*cloud);
  mia.logInAtSchool(*cloud, "sch001.mia");
  const auto lenaId = lena.logInAtSchool(*cloud, "sch001.lena")["objectId"];
  std::vector<std::string> books, rooms;
  for (std::string title : {"One", "Two"})
    books.push_back(
        nick.create("BooksCreated",
                    {{"username", "nick"}, {"title", title}, {"bookXml", nick.upload(title)}})["objectId"]);
  for (std::string code : {"4711", "4712"})
    rooms.push_back(lena.create(
        "Classroom1", {{"schoolname", "sch001"}, {"classcode", code}, {"teacherptr", lenaId}})["objectId"]);
  const std::string work = "sch001/sch001/4711/lion/sch001.mia.zip";
  EXPECT_EQ(httpBlocking(mia.storageRequest("PUT", work, "a lion")).status, 200);

  // Older versions accepted two books with one title, and numbers as names.
  cloud->stop();
  const auto set = [&](const std::string& id, const std::string& field, const std::string& value) {
    runSql(*cloud, "UPDATE objects SET fields = json_set(fields, '$." + field + "', " + value +
                       ") WHERE objectId = '" + id + "'");
  };
  set(books[1], "title", "'One'");
  set(books[0], "status", "'Reviewing'");
  set(books[0], "reviewstatus", "'EdProc'");
  set(rooms[1], "classcode", "4711");
  cloud->start();

  edith.get("update", update("BooksCreated", books[0], {{"status", "Published"}, {"reviewstatus", "Done"}}));
  for (auto& book : books)
    nick.get("update", update("BooksCreated", book, {{"title", "One"}, {"status", "Uploaded"}}));
  lena.get("delete", {{"class", "Classroom1"}, {"objectId", rooms[1]}});
  EXPECT_EQ(httpBlocking(lena.storageRequest("GET", work)).body, "a lion");
}

}  // namespace engine
