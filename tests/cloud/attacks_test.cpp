// What callers do who mean harm, or whose programs are broken.
#include <netinet/in.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>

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
  std::string about(const std::string& name) const {
    std::ifstream file("/proc/" + std::to_string(process()) + "/status");
    for (std::string line; std::getline(file, line);)
      if (line.starts_with(name)) return line.substr(name.size() + 1);
    return "";
  }

  // A connection that says nothing by itself.
  static int silent(const std::string& port) {
    int line = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in to{};
    to.sin_family = AF_INET;
    to.sin_port = htons(std::uint16_t(std::stoi(port)));
    to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    EXPECT_EQ(connect(line, reinterpret_cast<sockaddr*>(&to), sizeof to), 0);
    return line;
  }

  Client app{*cloud};
  std::string webPort = app["applicationId"].substr(app["applicationId"].find(':') + 1);
};

TEST_F(Attack, OfSizeIsRefused) {
  auto status = [&](HttpRequest request) {
    request.url = app["webAddress"] + request.url;
    return httpNow(request).status;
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

TEST_F(Attack, BySilenceKeepsNobodyOut) {
  std::vector<int> lines;
  for (int i = 0; i < 400; ++i)
    for (auto& port : {webPort, app["ftpPort"]}) lines.push_back(silent(port));
  EXPECT_GT(app.get("query", {{"class", "Globals"}}).size(), 0);
  EXPECT_EQ(ftpMakeFolder({app["ftpHost"], std::stoi(app["ftpPort"]), app["ftpUser"], app["ftpPassword"]},
                          "/VYP/silence"),
            FtpError());
  for (int line : lines) close(line);

  // Whoever sends a letter now and then is not held for ever.
  int slow = silent(webPort);
  pollfd end{slow, POLLRDHUP, 0};
  const auto letters = "\x16\x03\x01\x02"s + std::string(60, 'x');
  std::size_t sent = 0;
  while (sent < letters.size() && send(slow, &letters[sent], 1, MSG_NOSIGNAL) == 1 && poll(&end, 1, 500) == 0)
    ++sent;
  EXPECT_LT(sent, letters.size());
  close(slow);
}

TEST_F(Attack, OnTheFileHandlesIsNoMissingFile) {
  ASSERT_EQ(httpNow(app.stored("PUT", "handles/a", "one")).status, 200);
  rlimit before{};
  prlimit(process(), RLIMIT_NOFILE, nullptr, &before);
  // One handle fewer each time, until the last is needed for the line and none is left for the file.
  const auto open = std::filesystem::directory_iterator("/proc/" + std::to_string(process()) + "/fd");
  int status = 200;
  for (auto handles = rlim_t(std::distance(open, {}) + 20); status == 200 && handles > 0; --handles) {
    rlimit few{handles, before.rlim_max};
    prlimit(process(), RLIMIT_NOFILE, &few, nullptr);
    status = httpNow(app.stored("GET", "handles/a")).status;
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
  auto before = std::stoi(about("VmRSS:"));
  FtpServer server{app["ftpHost"], std::stoi(app["ftpPort"]), app["ftpUser"], app["ftpPassword"]};
  EXPECT_EQ(ftpFetch(server, "/VYP/large", documents / "large"), FtpError());
  EXPECT_EQ(fileInfo(documents / "large")->size, size);
  EXPECT_LT(std::stoi(about("VmHWM:")) - before, 200'000);
  setFolders({});
}

}  // namespace engine
