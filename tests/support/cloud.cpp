#include "tests/support/cloud.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <signal.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/net/services.h"
#include "tests/support/folder.h"
#include "tests/support/shell.h"

namespace {

std::string contents(const std::string& file) {
  std::stringstream text;
  text << std::ifstream(file).rdbuf();
  return text.str();
}

// Reserves the port of stopped services by binding it without listening. New services then choose other
// ports, but the stopped ones can listen there again.
int reservePort(const std::string& address) {
  sockaddr_in at{};
  at.sin_family = AF_INET;
  at.sin_port = htons(std::uint16_t(std::atoi(address.c_str() + address.rfind(':') + 1)));
  int held = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), on = 1;
  setsockopt(held, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  bind(held, reinterpret_cast<sockaddr*>(&at), sizeof at);
  return held;
}

}  // namespace

Cloud::Cloud(World world, const std::string& host, const std::string& program)
    : world_(world), host_(host), program_(program) {
  if (program.empty()) program_ = builtFolder() / "storymint-cloud";
  folder_ = freshFolder("storymint-cloud");
  start();
}

Cloud::~Cloud() {
  kill();
  freePorts();
  std::filesystem::remove_all(folder_);
}

void Cloud::start() {
  std::vector<std::string> options{"--faults", "--host", host_};
  if (world_ == empty) options.push_back("--empty");
  auto settings = engine::startServices({program_, folder_, options});
  ASSERT_TRUE(settings) << log();
  settings_ = *settings;
  freePorts();
}

std::string Cloud::log() const { return contents(folder_ + "/log.txt"); }

void Cloud::freePorts() {
  for (int port : std::exchange(reservedPorts_, {})) close(port);
}

void Cloud::end(int signal) {
  auto process = std::atoi(contents(folder_ + "/running").c_str());
  if (process <= 0 || ::kill(process, signal) != 0) return;
  while (waitpid(process, nullptr, 0) < 0 && errno == EINTR) {
  }
  std::ofstream(folder_ + "/running", std::ios::trunc);
  // Until the services start again, no others may take their ports.
  for (auto name : {"applicationId", "storageHost", "ftpPort"})
    reservedPorts_.push_back(reservePort(engine::textAt(settings_, name)));
}

void Cloud::stop() { end(SIGTERM); }
void Cloud::kill() { end(SIGKILL); }

void Cloud::installContent() {
  world_ = full;
  start();
}

void Cloud::move(const std::string& host) {
  stop();
  adminCommand({"move", host});
  host_ = host;
  start();
}

void Cloud::fail(const std::vector<Failure>& failures) {
  auto list = engine::Json::array();
  for (auto& failure : failures)
    list.push_back({{"service", failure.service},
                    {"path", failure.path},
                    {"how", failure.how},
                    {"first", failure.first},
                    {"count", failure.count}});
  std::filesystem::remove(folder_ + "/faults.held");
  std::ofstream(folder_ + "/faults.new") << list;
  std::filesystem::rename(folder_ + "/faults.new", folder_ + "/faults.json");
}

bool Cloud::hasHeldRequest() const { return std::filesystem::exists(folder_ + "/faults.held"); }

std::string Cloud::password(const std::string& username) const {
  std::ifstream passwords(folder_ + "/passwords.txt");
  for (std::string name, password; passwords >> name >> password;)
    if (name == username) return password;
  return "";
}

std::string Cloud::adminCommand(const std::vector<std::string>& words) const {
  auto command = shellQuoted(program_) + " --faults --data " + shellQuoted(folder_);
  for (auto& word : words) command += " " + shellQuoted(word);
  std::string printed;
  auto* output = popen((command + " 2>&1").c_str(), "r");
  for (char piece[4096]; auto size = fread(piece, 1, sizeof piece, output);) printed.append(piece, size);
  pclose(output);
  return printed;
}
