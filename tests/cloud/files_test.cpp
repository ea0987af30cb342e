#include "engine/base/events.h"
#include "engine/data/xml.h"
#include "engine/net/ftp.h"
#include "tests/cloud/client.h"

namespace engine {

// Tests how the services store and publish files: the storage, FTP and the web server.
class CloudFiles : public CloudTest {
 protected:
  void SetUp() override {
    setFolders({.resources = "", .documents = cloud->folder() + "/app", .caches = "", .temporary = ""});
    app.logInAsEditor(*cloud);
  }
  void TearDown() override {
    setFolders({});
    CloudTest::TearDown();
  }

  HttpResponse callStorage(const std::string& method, const std::string& key, const Bytes& body = "",
                           const std::string& query = "") {
    return httpBlocking(app.storageRequest(method, key, body, query));
  }

  std::string listed(const std::string& query) {
    std::string keys;
    auto response = callStorage("GET", "list/", "", query);
    for (auto& element : parseXml(response.body).value_or(xmlNode()).child) {
      if (element.name == "IsTruncated" && element.value == "true") keys += "...";
      if (element.name == "Contents" || element.name == "CommonPrefixes")
        keys += element.child[0].value + " ";
    }
    return keys;
  }

  Client app{*cloud};
};

TEST_F(CloudFiles, AreStoredUnderTheirKeys) {
  auto etag = "\"" + hex(md5("one")) + "\"";
  for (std::string key :
       {"class/a.zip", "class/My Book?#1_ebook.zip", "class/../../x", "class/Fuchs \u00fc.zip"}) {
    auto put = callStorage("PUT", key, "one");
    EXPECT_EQ(put.status, 200) << key;
    EXPECT_EQ(put.headers["etag"], etag);
    EXPECT_EQ(callStorage("GET", key).body, "one");
  }
  EXPECT_EQ(callStorage("HEAD", "class/a.zip").headers["etag"], etag);
  EXPECT_EQ(callStorage("HEAD", "class/a.zip").headers["content-length"], "3");
  EXPECT_EQ(callStorage("PUT", "class/a.zip", "another").status, 200);
  EXPECT_EQ(callStorage("GET", "class/a.zip").body, "another");
  EXPECT_EQ(callStorage("PUT", "class/folder/").status, 200);
  EXPECT_EQ(callStorage("GET", "class/folder/").body, "");
  EXPECT_EQ(callStorage("DELETE", "class/a.zip").status, 204);
  EXPECT_EQ(callStorage("GET", "class/a.zip").status, 404);
  EXPECT_EQ(callStorage("GET", "other/My Book?#1_ebook.zip").status, 404);

  EXPECT_EQ(callStorage("PUT", "class/" + std::string(4000, 'x'), "one").status, 400);
  EXPECT_EQ(callStorage("PUT", "class/zero" + std::string(1, '\0') + "byte", "one").status, 400);
  EXPECT_EQ(callStorage("PUT", "..", "one").status, 400);
}

TEST_F(CloudFiles, AreRefusedWithoutAValidSignature) {
  auto refuses = [&](HttpRequest request, int status) {
    auto response = httpBlocking(request);
    EXPECT_EQ(response.status, status) << response.body;
  };
  auto put = app.storageRequest("PUT", "signed/a", "one");
  auto other = put;
  other.url += "b";
  refuses(other, 403);
  other = put;
  other.method = "DELETE";
  refuses(other, 403);
  other = put;
  other.headers.push_back({"x-amz-meta-author", "me"});
  refuses(other, 403);
  other = put;
  // The signature covers this header only if its name begins with "x-amz-" in lower case.
  other.headers.push_back({"X-Amz-Meta-Author", "me"});
  refuses(other, 200);
  other = put;  // as some proxies forward it
  for (auto& [name, value] : other.headers)
    if (name == "x-amz-security-token") name = "X-Amz-Security-Token";
  refuses(other, 200);
  other = put;
  other.body = "two";
  refuses(other, 400);
  refuses(app.storageRequest("PUT", "signed/a", "one", "", std::time(nullptr) - 3600), 403);
  refuses({.url = put.url}, 403);
  EXPECT_EQ(callStorage("GET", "signed/a").body, "one");
}

TEST_F(CloudFiles, AreNotChangedByUnsupportedRequests) {
  callStorage("PUT", "more/a", "one");
  for (std::string method : {"PUT", "GET", "DELETE"})
    EXPECT_EQ(callStorage(method, "more/a", "", "?acl").status, 501) << method;
  EXPECT_EQ(callStorage("GET", "more/", "", "?versions").status, 501);
  EXPECT_EQ(callStorage("POST", "more/a", "two").status, 405);
  app.extraHeaders = {{"x-amz-copy-source", "/more/b"}};
  EXPECT_EQ(callStorage("PUT", "more/a").status, 501);
  app.extraHeaders.clear();
  EXPECT_EQ(callStorage("GET", "more/a").body, "one");
}

TEST_F(CloudFiles, AreListedByFolder) {
  for (auto key : {"c1/", "c1/act/", "c1/act/mia.zip", "c1/act/tim.zip", "c1/act/hscopy/mia_print.zip",
                   "c1/pack.zip", "c2/<&>.zip"})
    callStorage("PUT", "list/"s + key, key);
  const std::pair<std::string, std::string> cases[] = {
      {"", "c1/ c1/act/ c1/act/hscopy/mia_print.zip c1/act/mia.zip c1/act/tim.zip c1/pack.zip c2/<&>.zip "},
      {"?delimiter=/", "c1/ c2/ "},
      {"?delimiter=%2F&prefix=c1%2Fact%2F&max-keys=100",
       "c1/act/ c1/act/mia.zip c1/act/tim.zip c1/act/hscopy/ "},
      {"?prefix=c1/act/&max-keys=2", "...c1/act/ c1/act/hscopy/mia_print.zip "},
      {"?prefix=c1/&marker=c1/act/mia.zip", "c1/act/tim.zip c1/pack.zip "},
      {"?prefix=none/", ""},
  };
  for (auto& [query, keys] : cases) EXPECT_EQ(listed(query), keys) << query;

  // Unusual characters in a file's name neither end a list early nor make it unreadable.
  EXPECT_EQ(callStorage("PUT", "list/c1/\U0010FFFF.zip", "last").status, 200);
  EXPECT_EQ(listed("?delimiter=/&marker=c1/"), "c2/ ");
  EXPECT_NE(
      callStorage("GET", "list/", "", "?delimiter=/&max-keys=1").body.find("<NextMarker>c1/</NextMarker>"),
      std::string::npos);
  EXPECT_EQ(callStorage("PUT", "list/c1/\xFF.zip", "no text").status, 400);
}

TEST_F(CloudFiles, ArePublishedByFtp) {
  auto server = app.ftp();
  Bytes book(3'000'000, 'b');
  ASSERT_TRUE(writeFile(documents / "book.zip", book + "end") && writeFile(documents / "more", "+"));
  auto shown = [&](const std::string& path, const std::string& range = "") {
    HttpRequest request{.url = app["webAddress"] + path};
    if (!range.empty()) request.headers = {{"Range", range}};
    return httpBlocking(request);
  };
  EXPECT_EQ(ftpMakeFolder(server, "/VYP/anna"), FtpError());
  EXPECT_NE(ftpMakeFolder(server, "/VYP/anna"), FtpError());
  EXPECT_EQ(ftpStore(server, documents / "book.zip", "/VYP/anna/x1-My Book-bk.zip"), FtpError());
  EXPECT_EQ(ftpStore(server, documents / "more", "/VYP/tallowin/icons/kmt/x1-My Book-ic.jpg"), FtpError());
  EXPECT_EQ(shown("/VYP/anna/x1-My%20Book-bk.zip").body, book + "end");
  EXPECT_EQ(shown("/VYP/anna/x1-My%20Book-bk.zip", "bytes=3000000-").body, "end");
  EXPECT_EQ(shown("/VYP/anna/x1-My%20Book-bk.zip", "bytes=3000000-").status, 206);
  EXPECT_EQ(ftpAppend(server, documents / "more", "/VYP/anna/x1-My Book-bk.zip"), FtpError());
  EXPECT_EQ(ftpFetch(server, "/VYP/anna/x1-My Book-bk.zip", documents / "back"), FtpError());
  EXPECT_EQ(readFile(documents / "back"), book + "end+");
  EXPECT_NE(ftpRemoveFolder(server, "/VYP/anna"), FtpError());
  EXPECT_EQ(ftpMakeFolder(server, "/VYP/empty"), FtpError());
  EXPECT_EQ(ftpRemoveFolder(server, "/VYP/empty"), FtpError());

  for (auto& path : std::vector<std::string>({"/VYP/none/x-bk.zip", "/VYP/anna", "/", "/VYP/packs/Abc.zip",
                                              "/VYP/x-bk.zip", "/VYP/tallowin/icons/kmt/x.jpg",
                                              "/VYP/anna/" + std::string(4000, 'x') + "-bk.zip"}))
    EXPECT_NE(ftpStore(server, documents / "more", path), FtpError()) << path;
  for (auto path : {"/VYP/../../x", "/VYP/..", "/", "", "/quizzes", "/VYP/anna/more"})
    EXPECT_NE(ftpMakeFolder(server, path), FtpError()) << path;
  for (auto path :
       {"/VYP/../../cloud.db", "/%2e%2e/cloud.db", "/VYP/packs/e..", "/VYP/anna", "/VYP/a%00b", "/"})
    EXPECT_EQ(shown(path).status, 404) << path;
  EXPECT_EQ(cloud->log().find("Refused the path"), std::string::npos) << "the engine had to stop one of them";
  Client author(*cloud);
  author.signUp("ann");
  EXPECT_NE(ftpStore(author.ftp(), documents / "more", "/VYP/anna/x2-bk.zip"), FtpError());
  server.password += "x";
  EXPECT_NE(ftpStore(server, documents / "more", "/VYP/anna/x2-bk.zip"), FtpError());
}

TEST_F(CloudFiles, AreUploadedUnderUniqueNames) {
  app.signUp("uma");
  HttpRequest upload{.url = app["webAddress"] + "/api/upload?name=My%20Book.zip",
                     .method = "POST",
                     .headers = {{"X-Api-Key", app["apiKey"]}, {"X-Session-Token", app.token}},
                     .body = Bytes(6'000'000, '\0') + "end"};
  auto response = parseJson(httpBlocking(upload).body).value_or(Json());
  std::string name = response["result"]["name"];
  EXPECT_EQ(name.substr(name.find('-')), "-My Book.zip");
  EXPECT_EQ(httpBlocking({.url = "https://" + app["applicationId"] + "/" + percentEncoded(name)}).body,
            upload.body);
  for (auto name : {"..%2Fx", "%ff.zip"}) {
    upload.url = app["webAddress"] + "/api/upload?name=" + name;
    EXPECT_EQ(httpBlocking(upload).status, 400) << name;
  }
  upload.headers.pop_back();
  EXPECT_EQ(httpBlocking(upload).body, R"({"error":"Please sign in first."})");
}

TEST_F(CloudFiles, AreHeldBackByFaultInjection) {
  Bytes book(1'000'000, 'b');
  callStorage("PUT", "wait/book", book);
  cloud->fail({{.service = "storage", .path = "wait/", .how = "wait"}});
  double come = 0;
  std::optional<HttpResponse> response;
  auto call = http(app.storageRequest("GET", "wait/book"),
                   {.progress = [&](double bytes, double) { come = bytes; },
                    .ended = [&](const HttpResponse& whole) { response = whole; }});
  while (come < 400'000 || waitForPosted(200ms)) {
    waitForPosted(1s);
    runPosted();
  }
  EXPECT_EQ(come, 400'000);
  cloud->heal();
  while (!response)
    if (waitForPosted(10s)) runPosted();
  EXPECT_EQ(response->body, book);
}

TEST_F(CloudFiles, FailByFaultInjection) {
  callStorage("PUT", "fail/a", "0123456789");
  auto get = app.storageRequest("GET", "fail/a");
  auto how = [&](const std::string& how) {
    cloud->fail({{.service = "storage", .path = "fail/", .how = how, .first = 2, .count = 1}});
    EXPECT_EQ(httpBlocking(get).body, "0123456789");
    auto response = httpBlocking(get);
    EXPECT_EQ(httpBlocking(get).body, "0123456789");
    return response;
  };
  EXPECT_NE(how("refused").error, "");
  EXPECT_NE(how("cut").error, "");
  EXPECT_EQ(how("503").status, 503);
  EXPECT_EQ(how("404").status, 404);
  EXPECT_EQ(how("noETag").headers.count("etag"), 0);
  EXPECT_EQ(how("garbage").status, 200);
  EXPECT_NE(how("garbage").body, "0123456789");
  cloud->fail({{.service = "storage", .path = "fail/", .how = "silent"}});
  get.timeout = 300ms;
  EXPECT_EQ(httpBlocking(get).error, "The request timed out.");
}

TEST_F(CloudFiles, OfAClassArePrintedAsOftenAsTheyAreOrdered) {
  Client lena(*cloud), mia(*cloud);
  const auto lenaId = lena.logInAtSchool(*cloud, "sch001.lena")["objectId"];
  mia.logInAtSchool(*cloud, "sch001.mia");
  lena.create("Classroom1", {{"schoolname", "sch001"}, {"classcode", "foxes"}, {"teacherptr", lenaId}});
  const std::string folder = "sch001/foxes/lion/hscopy/", printer = cloud->folder() + "/printer/";
  const auto printed = [&](const Client& who, const std::string& username) {
    const auto order =
        who.create("Sales", {{"username", username}, {"reqtype", "For_Print"}, {"requrl", folder}});
    return cloud->adminCommand({"order", order["objectId"], printer});
  };
  const auto prints = [&](const Client& who, const std::string& username, const std::string& copy) {
    EXPECT_EQ(httpBlocking(who.storageRequest("PUT", "sch001/" + folder + copy, copy)).status, 200);
    EXPECT_EQ(printed(who, username), printer + copy + "\n");
    // Makes all files and orders a minute older, as if the next order came a minute later.
    runSql(*cloud, "UPDATE files SET modified = modified - 60");
    runSql(
        *cloud,
        "UPDATE objects SET fields = json_set(fields, '$.createdAt', createdAt - 60) WHERE class = 'Sales'");
  };
  prints(mia, "sch001.mia", "sch001.mia_print.zip");
  for (auto pupil : {"tim", "noor", "tim"}) prints(lena, "sch001.lena", "sch001."s + pupil + "_print.zip");
  EXPECT_EQ(std::ranges::count(printed(lena, "sch001.lena"), '\n'), 3) << "she wants them once more";
}

}  // namespace engine
