// Malicious clients, and broken ones.
#include <arpa/inet.h>
#include <netinet/in.h>
#include <openssl/ssl.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/statvfs.h>
#include <zip.h>

#include <filesystem>
#include <fstream>

#include "engine/net/ftp.h"
#include "tests/cloud/client.h"

namespace engine {

class Attack : public CloudTest {
 protected:
  int process() const {
    int number = 0;
    std::ifstream(cloud->folder() + "/running") >> number;
    return number;
  }
  std::string processStatus(const std::string& name) const {
    std::ifstream file("/proc/" + std::to_string(process()) + "/status");
    for (std::string line; std::getline(file, line);)
      if (line.starts_with(name)) return line.substr(name.size() + 1);
    return "";
  }

  // Opens a connection that sends nothing by itself.
  static int connectTo(const std::string& port, const char* from = "127.0.0.1") {
    int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in own{};
    own.sin_family = AF_INET;
    inet_pton(AF_INET, from, &own.sin_addr);
    EXPECT_EQ(bind(connection, reinterpret_cast<sockaddr*>(&own), sizeof own), 0);
    sockaddr_in to{};
    to.sin_family = AF_INET;
    to.sin_port = htons(std::uint16_t(std::stoi(port)));
    to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    EXPECT_EQ(connect(connection, reinterpret_cast<sockaddr*>(&to), sizeof to), 0);
    return connection;
  }

  // A client that uses TLS on a connection from `connectTo`.
  struct TlsClient {
    explicit TlsClient(int connection, SSL_SESSION* session = nullptr) : connection(connection) {
      static auto* context = SSL_CTX_new(TLS_client_method());
      tls = SSL_new(context);
      SSL_set_fd(tls, connection);
      if (session) SSL_set_session(tls, session);
      EXPECT_EQ(SSL_connect(tls), 1);
    }
    ~TlsClient() {
      SSL_free(tls);
      close(connection);
    }
    void send(const std::string& text) { SSL_write(tls, text.data(), int(text.size())); }
    std::string receive() {
      char text[1000];
      return {text, std::size_t(std::max(SSL_read(tls, text, sizeof text), 0))};
    }
    std::string request(const std::string& text) {
      send(text + "\r\n");
      return receive();
    }
    int connection;
    SSL* tls;
  };

  HttpRequest apiRequest(const std::string& call, const std::string& body) const {
    return {.url = app["webAddress"] + "/api/" + call,
            .method = "POST",
            .headers = {{"X-Api-Key", app["apiKey"]}, {"X-Session-Token", app.token}},
            .body = body};
  }
  // Sends everything but the body, for which the services wait.
  static std::unique_ptr<TlsClient> sendHead(const HttpRequest& request) {
    const auto port = request.url.rfind(':') + 1, path = request.url.find('/', port);
    std::string head =
        request.method + " " + request.url.substr(path) +
        " HTTP/1.1\r\nExpect: 100-continue\r\nContent-Length: " + std::to_string(request.body.size()) +
        "\r\n";
    for (auto& [name, value] : request.headers) head += name + ": " + value + "\r\n";
    auto client = std::make_unique<TlsClient>(connectTo(request.url.substr(port, path - port)));
    const auto answer = client->request(head);
    EXPECT_TRUE(answer.starts_with("HTTP/1.1 100")) << answer;
    return client;
  }

  Client app{*cloud};
  std::string webPort = app["applicationId"].substr(app["applicationId"].find(':') + 1);
};

TEST_F(Attack, WithOversizedRequestsIsRefused) {
  auto status = [&](HttpRequest request) {
    request.url = app["webAddress"] + request.url;
    return httpBlocking(request).status;
  };
  auto pack = "/VYP/packs/Abc.zip"s;
  EXPECT_EQ(status({.url = pack, .headers = {{"X-Long", std::string(100'000, 'x')}}}), 431);
  std::vector<std::pair<std::string, std::string>> many;
  for (int i = 0; i < 2000; ++i) many.push_back({"X-" + std::to_string(i), std::string(50, 'x')});
  EXPECT_EQ(status({.url = pack, .headers = many}), 431);
  EXPECT_EQ(status({.url = pack, .headers = {{"Range", "bytes=99999999-"}}}), 416);
  EXPECT_EQ(status({.url = "/api/query",
                    .method = "POST",
                    .headers = {{"X-Api-Key", app["apiKey"]}, {"Content-Encoding", "gzip"}},
                    .body = "packed"}),
            413);
  EXPECT_EQ(app.call("query", {{"class", "Globals"}, {"much", std::string(130'000, 'x')}}), 413);
}

TEST_F(Attack, WithSilentConnectionsKeepsNobodyOut) {
  std::vector<int> connections;
  for (int i = 0; i < 400; ++i)
    for (auto& port : {webPort, app["ftpPort"]}) connections.push_back(connectTo(port));
  EXPECT_GT(app.get("query", {{"class", "Globals"}}).size(), 0);
  app.logInAsEditor(*cloud);
  EXPECT_EQ(ftpMakeFolder(app.ftp(), "/VYP/silence"), FtpError());
  for (int connection : connections) close(connection);

  // A client that sends a byte now and then is disconnected in the end.
  int slow = connectTo(webPort);
  pollfd end{slow, POLLRDHUP, 0};
  const auto letters = "\x16\x03\x01\x02"s + std::string(60, 'x');
  std::size_t sent = 0;
  while (sent < letters.size() && send(slow, &letters[sent], 1, MSG_NOSIGNAL) == 1 && poll(&end, 1, 500) == 0)
    ++sent;
  EXPECT_LT(sent, letters.size());
  close(slow);
}

TEST_F(Attack, WithSlowReadersKeepsNobodyOut) {
  std::ofstream(cloud->folder() + "/web/VYP/slow") << std::string(5'000'000, 'x');
  std::vector<std::unique_ptr<TlsClient>> readers;
  for (int i = 0; i < 300; ++i)
    readers.emplace_back(new TlsClient(connectTo(webPort)))->send("GET /VYP/slow HTTP/1.1\r\n\r\n");
  for (int i = 0; i < 5; ++i) EXPECT_GT(app.get("query", {{"class", "Globals"}}).size(), 0);
  EXPECT_EQ(httpBlocking({.url = app["webAddress"] + "/VYP/slow"}).body.size(), 5'000'000);
}

TEST_F(Attack, OnTheDataPortChangesNoBook) {
  int connection = connectTo(app["ftpPort"]);
  char text[100];
  ASSERT_GT(recv(connection, text, sizeof text, 0), 0);
  ASSERT_EQ(send(connection, "AUTH TLS\r\n", 10, 0), 10);
  ASSERT_GT(recv(connection, text, sizeof text, 0), 0);
  TlsClient editor(connection);
  editor.request("USER " + app["ftpUser"]);
  app.logInAsEditor(*cloud);
  EXPECT_TRUE(editor.request("PASS " + app["ftpPassword"]).starts_with("332"));
  EXPECT_TRUE(editor.request("EPSV").starts_with("530"));
  EXPECT_TRUE(editor.request("ACCT " + app.token).starts_with("230"));
  EXPECT_TRUE(editor.request("AUTH TLS").starts_with("503"));
  editor.request("PROT P");
  auto port = editor.request("EPSV");
  port = port.substr(port.find("|||") + 3);
  port.resize(port.find('|'));
  editor.request("STOR /VYP/tallowin/x-bk.zip");
  {
    int elsewhere = connectTo(port, "127.0.0.3"), clear = connectTo(port);
    EXPECT_EQ(send(elsewhere, "theirs", 6, MSG_NOSIGNAL), 6);
    close(elsewhere);
    EXPECT_EQ(send(clear, "theirs", 6, MSG_NOSIGNAL), 6);
    close(clear);
    TlsClient(connectTo(port)).send("theirs");
  }
  {
    TlsClient data(connectTo(port), SSL_get_session(editor.tls));
    data.send("ours");
    SSL_shutdown(data.tls);
  }
  EXPECT_TRUE(editor.receive().starts_with("226"));
  EXPECT_EQ(httpBlocking({.url = app["webAddress"] + "/VYP/tallowin/x-bk.zip"}).body, "ours");

  // A user who is no longer an editor can't publish on an open connection either.
  port = editor.request("EPSV");
  port = port.substr(port.find("|||") + 3);
  port.resize(port.find('|'));
  editor.request("STOR /VYP/tallowin/x-bk.zip");
  cloud->adminCommand({"set", "_User", "edith", "reviewrole:=null"});
  {
    TlsClient data(connectTo(port), SSL_get_session(editor.tls));
    data.send("hers");
    SSL_shutdown(data.tls);
  }
  EXPECT_TRUE(editor.receive().starts_with("530"));
  EXPECT_TRUE(editor.request("MKD /VYP/hers").starts_with("530"));
  EXPECT_EQ(httpBlocking({.url = app["webAddress"] + "/VYP/tallowin/x-bk.zip"}).body, "ours");
  cloud->adminCommand({"set", "_User", "edith", "reviewrole=Editor"});
}

TEST_F(Attack, ByAManInTheMiddleGetsNoPassword) {
  // A man in the middle that doesn't support TLS.
  int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  sockaddr_in at{};
  socklen_t size = sizeof at;
  at.sin_family = AF_INET;
  at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&at), size), 0);
  ASSERT_EQ(listen(listener, 1), 0);
  getsockname(listener, reinterpret_cast<sockaddr*>(&at), &size);
  std::string heard;
  std::thread between([&] {
    int connection = accept(listener, nullptr, nullptr);
    char text[1000];
    std::string answer = "220 Welcome\r\n";
    do {
      send(connection, answer.data(), answer.size(), MSG_NOSIGNAL);
      auto got = recv(connection, text, sizeof text, 0);
      if (got <= 0) break;
      heard.append(text, std::size_t(got));
      answer = heard.ends_with("AUTH SSL\r\n") || heard.ends_with("AUTH TLS\r\n") ? "500 What?\r\n"
                                                                                  : "331 Go on\r\n";
    } while (true);
    close(connection);
  });
  EXPECT_NE(ftpMakeFolder({"127.0.0.1", ntohs(at.sin_port), app["ftpUser"], app["ftpPassword"]}, "/VYP/x"),
            FtpError());
  between.join();
  close(listener);
  EXPECT_NE(heard.find("AUTH"), heard.npos);
  EXPECT_EQ(heard.find("PASS"), heard.npos);
}

TEST_F(Attack, WithRegistrationsOfSchoolsIsLimited) {
  Json school{{"class", "SchoolsRegistered"}, {"fields", {{"fullname", "Hill"}, {"status", "Answered"}}}};
  Json first = app.get("create", school), answer;
  for (int i = 0; i < 100 && !answer.contains("error"); ++i) answer = app.call("create", school);
  EXPECT_TRUE(answer.contains("error"));
  cloud->adminCommand({"set", "SchoolsRegistered", first["objectId"], "status=Answered"});
  EXPECT_TRUE(app.call("create", school).contains("result"));
  school["fields"]["fullname"] = std::string(10'000, 'x');
  EXPECT_EQ(app.call("create", school), 413);
}

TEST_F(Attack, WithManyLargeUploadsIsRefusedBeforeTheirFirstByte) {
  app.signUp("moe");
  std::vector<std::unique_ptr<TlsClient>> senders;
  std::string answer;
  for (int i = 0; i < 6 && answer.find("error") == answer.npos; ++i)
    answer = senders.emplace_back(new TlsClient(connectTo(webPort)))
                 ->request("POST /api/upload?name=a.zip HTTP/1.1\r\nX-Api-Key: " + app["apiKey"] +
                           "\r\nX-Session-Token: " + app.token +
                           "\r\nExpect: 100-continue\r\nContent-Length: 400000000\r\n");
  // Either the quota of the account or that of its IP address refuses the last upload.
  EXPECT_NE(answer.find("error"), answer.npos);
}

TEST_F(Attack, WithUploadsThatFailUsesUpNoQuota) {
  Client ada{*cloud}, eve{*cloud};
  ada.signUp("ada");
  app.signUp("moe");
  const std::string id = eve.signUp("eve")["objectId"];
  struct statvfs disk;
  ASSERT_EQ(statvfs(cloud->folder().c_str(), &disk), 0);
  const auto leaveFree = [&](double room) {  // leaves this much of the quota that new accounts share
    const auto size = double(disk.f_blocks) * double(disk.f_frsize) / 4 - room;
    cloud->stop();
    runSql(*cloud, "INSERT OR REPLACE INTO files (bucket, key, file, size, owner) VALUES ('', 'much', '', " +
                       std::to_string((long long)(size)) + ", '" + id + "')");
    cloud->start();
  };

  leaveFree(998.5e6);
  for (int i = 0; i < 2; ++i)
    TlsClient(connectTo(webPort))
        .request("POST /api/upload?name=a.zip HTTP/1.1\r\nX-Api-Key: " + app["apiKey"] +
                 "\r\nX-Session-Token: " + app.token +
                 "\r\nExpect: 100-continue\r\nContent-Length: 499000000\r\n");
  std::string answer;
  for (int tries = 0; tries < 50 && !answer.starts_with("https"); ++tries) {
    answer = ada.upload("Fox.zip", Bytes(1'000'000, 'x'));
    std::this_thread::sleep_for(100ms);
  }
  EXPECT_TRUE(answer.starts_with("https")) << answer;

  // Fox.zip already uses one megabyte of this space. The twelve records below are refused. If they used up
  // space, they would fill the rest, and Ada's record would be refused, too.
  leaveFree(2.1e6);
  const Json large{{"username", "moe"}, {"note", std::string(100'000, 'x')}};
  for (int i = 0; i < 12; ++i) EXPECT_EQ(app.call("create", {{"class", "Sales"}, {"fields", large}}), 413);
  ada.create("Sales", {{"username", "ada"}});
  runSql(*cloud, "DELETE FROM files WHERE key = 'much'");
}

TEST_F(Attack, WithManyReservationsLeavesSpaceForOtherAddresses) {
  // One address can reserve at most an eighth of the disk. Each upload has to be smaller than that, even if
  // the folder is on a small disk in memory.
  const auto large = std::to_string(
      std::min<std::uintmax_t>(499'000'000, std::filesystem::space(cloud->folder()).capacity / 9));
  std::vector<std::unique_ptr<TlsClient>> senders;
  const auto answer = [&](const std::string& size, const char* from) {
    return senders.emplace_back(new TlsClient(connectTo(webPort, from)))
        ->request("POST /api/upload?name=a.zip HTTP/1.1\r\nX-Api-Key: " + app["apiKey"] +
                  "\r\nX-Session-Token: " + app.token +
                  "\r\nExpect: 100-continue\r\nContent-Length: " + size + "\r\n");
  };
  int reserved = 0;
  for (std::string last = "HTTP/1.1 100"; last.starts_with("HTTP/1.1 100") && reserved < 12; ++reserved) {
    if (reserved % 4 == 0) app.signUp("max" + std::to_string(reserved));
    last = answer(large, "127.0.0.1");
  }
  EXPECT_LT(reserved, 10);
  app.signUp("mona");
  EXPECT_TRUE(answer(large, "127.0.0.3").starts_with("HTTP/1.1 100"));
}

TEST_F(Attack, WithSlowRequestsDelaysNobodyAtTheSameAddress) {
  app.signUp("slowy");
  const std::string body = R"({"class":"Globals"})";
  const auto question = sendHead(apiRequest("query", body)),
             book = sendHead(apiRequest("upload?name=a.zip", body));
  EXPECT_GT(app.get("query", {{"class", "Globals"}}).size(), 0);
  // The slow requests haven't been dropped: they succeed as soon as their bodies arrive.
  for (auto* slow : {question.get(), book.get()})
    EXPECT_TRUE(slow->request(body).starts_with("HTTP/1.1 200"));
}

TEST_F(Attack, WithSlowRequestsDoesNotOutlastARight) {
  const auto changeOlli = [&](const std::string& change) {
    cloud->adminCommand({"set", "Teachers1", "sch001.olli", change, "confirmed:=true"});
  };
  cloud->adminCommand(
      {"set", "Teachers1", "new", "username=sch001.olli", "password=sunny", "email=o@example.org"});
  const std::string course = "sch001/sch001/slow/content_org.zip",
                    password = R"({"username":"sch001.olli","newpassword":"mine"})";
  const struct {
    const char* meanwhile;
    std::function<void()> happens;
    std::function<HttpRequest()> sent;
    const char* answer;
  } cases[] = {
      {"he is no teacher any more",
       [&] {
         cloud->adminCommand({"set", "Teachers1", "sch001.olli", "confirmed:=false"});
       },
       [&] { return app.storageRequest("PUT", course, "another course"); }, "AccessDenied"},
      {"the tablet is signed out", [&] { changeOlli("password=sunny"); },
       [&] { return app.storageRequest("PUT", course, "another course"); }, "InvalidToken"},
      {"the password was set again", [&] { changeOlli("password=sunny"); },
       [&] { return apiRequest("updateuser", password); }, "Please sign in first."},
      {"a colleague has opened the class",
       [&] {
         Client lena{*cloud};
         const auto id = lena.logInAtSchool(*cloud, "sch001.lena")["objectId"];
         lena.create("Classroom1", {{"schoolname", "sch001"}, {"classcode", "slow"}, {"teacherptr", id}});
       },
       [&] { return app.storageRequest("PUT", course, "another course"); }, "AccessDenied"}};
  for (auto& [meanwhile, happens, sent, answer] : cases) {
    changeOlli("age=40");
    app.token = app.get("schoollogin", {{"username", "sch001.olli"},
                                        {"password", hash(app, "sch001.olli", "sunny")}})["sessionToken"];
    const auto request = sent();
    const auto slow = sendHead(request);
    happens();
    const auto heard = slow->request(request.body);
    EXPECT_NE((heard + slow->receive()).find(answer), heard.npos) << meanwhile << heard;
  }
}

TEST_F(Attack, WithThousandsOfLettersDelaysNobody) {
  app.signUp("letty");
  const auto write = [&](const std::string& letters) {
    return app.get("updateuser", {{"username", "letty"}, {"msgfromuser", letters}});
  };
  std::string many;
  for (int i = 0; i < 4000; ++i) many += "a\r\n\r\n\r\n";
  write(many);
  const auto start = std::chrono::steady_clock::now();
  write(std::string(58'000, 'a'));
  EXPECT_LT(std::chrono::steady_clock::now() - start, 2s);
}

TEST_F(Attack, OnTheFileHandlesIsNotReportedAsAMissingFile) {
  app.logInAsEditor(*cloud);
  ASSERT_EQ(httpBlocking(app.storageRequest("PUT", "handles/a", "one")).status, 200);
  rlimit before{};
  prlimit(process(), RLIMIT_NOFILE, nullptr, &before);
  // Allows one file handle fewer each time, until there is one for the connection and none for the file.
  const auto open = std::filesystem::directory_iterator("/proc/" + std::to_string(process()) + "/fd");
  int status = 200;
  for (auto handles = rlim_t(std::distance(open, {}) + 20); status == 200 && handles > 0; --handles) {
    rlimit few{handles, before.rlim_max};
    prlimit(process(), RLIMIT_NOFILE, &few, nullptr);
    status = httpBlocking(app.storageRequest("GET", "handles/a")).status;
  }
  prlimit(process(), RLIMIT_NOFILE, &before, nullptr);
  EXPECT_EQ(status, 503);
}

TEST_F(Attack, WithLargeFilesTakesNoMemory) {
  setFolders({.resources = "", .documents = cloud->folder() + "/app", .caches = "", .temporary = ""});
  auto size = 300'000'000u;
  auto large = cloud->folder() + "/web/VYP/large";
  std::ofstream(large).close();
  std::filesystem::resize_file(large, size);
  auto before = std::stoi(processStatus("VmRSS:"));
  app.logInAsEditor(*cloud);
  EXPECT_EQ(ftpFetch(app.ftp(), "/VYP/large", documents / "large"), FtpError());
  EXPECT_EQ(fileInfo(documents / "large")->size, size);
  EXPECT_LT(std::stoi(processStatus("VmHWM:")) - before, 200'000);
  setFolders({});
}

TEST_F(Attack, WithAZipBombTakesNoMemory) {
  const auto packs = cloud->folder() + "/web/VYP/packs/", picture = cloud->folder() + "/large.png";
  std::filesystem::create_directories(packs);
  std::ofstream(picture).close();
  std::filesystem::resize_file(picture, 300'000'000);
  auto* zip = zip_open((packs + "Nothing.zip").c_str(), ZIP_CREATE, nullptr);
  zip_file_add(zip, "a.png", zip_source_file(zip, picture.c_str(), 0, -1), 0);
  ASSERT_EQ(zip_close(zip), 0);
  auto before = std::stoi(processStatus("VmRSS:"));
  EXPECT_EQ(httpBlocking({.url = app["webAddress"] + "/VYP/packs/eNothing.zip"}).status, 404);
  EXPECT_LT(std::stoi(processStatus("VmHWM:")) - before, 100'000);
}

}  // namespace engine
