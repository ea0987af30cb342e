#include "tests/support/app.h"

#include <signal.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <filesystem>
#include <fstream>

#include "app/main.h"
#include "engine/files/faults.h"
#include "engine/paint/surface.h"
#include "engine/screens/alert.h"
#include "engine/stage/node.h"
#include "engine/text/typing.h"
#include "tests/support/cloud.h"

using namespace engine;

namespace {

// ---- Messages between the test and the app: their length, then JSON ----

bool send(int socket, const Json& message) {
  std::string text = message.dump(-1, ' ', false, Json::error_handler_t::replace);
  std::uint32_t size = text.size();
  text.insert(0, reinterpret_cast<char*>(&size), sizeof size);
  for (std::size_t sent = 0; sent < text.size();) {
    ssize_t part = ::send(socket, text.data() + sent, text.size() - sent, MSG_NOSIGNAL);
    if (part <= 0) return false;
    sent += part;
  }
  return true;
}

std::optional<Json> receive(int socket) {
  std::uint32_t size = 0;
  if (::recv(socket, &size, sizeof size, MSG_WAITALL) != sizeof size) return {};
  std::string text(size, 0);
  if (size && ::recv(socket, text.data(), size, MSG_WAITALL) != ssize_t(size)) return {};
  return Json::parse(text);
}

// ---- In the app's process ----

constexpr Ms frame{1000.0 / 60};
std::atomic<int> operations = 0, failing = 0, dying = 0;
Texts lines, addresses;
std::string clipboard;

Fault fault(std::string_view, std::string_view) {
  ++operations;
  if (failing > 0 && --failing == 0) return Fault::fail;
  if (dying > 0 && --dying == 0) return Fault::die;
  return Fault::none;
}

void describe(const Node& node, const Matrix& parent, bool visible, double alpha, Json& all) {
  Matrix place = parent * node.place();
  visible = visible && node.visible;
  alpha *= node[Which::alpha];
  if (node.content || !node.name.empty()) {
    Object object(const_cast<Node*>(&node));
    Box box = object.bounds();
    all.push_back({{"name", node.name},
                   {"what", node.content ? node.content->describe() : "a group"},
                   {"text", Field(object).text()},
                   {"place",
                    {node[Which::x], node[Which::y], node[Which::xScale], node[Which::yScale],
                     node[Which::rotation], alpha}},
                   {"bounds", {box.left, box.top, box.right, box.bottom}},
                   {"visible", visible}});
  }
  for (Node* child = node.lowest; child; child = child->above) describe(*child, place, visible, alpha, all);
}

void passTime(Ms time) {
  runPosted();
  for (Ms end = now() + time; now() < end;) {
    passFrame(std::min(frame, end - now()));
    runPosted();
  }
}

void settle() {
  while (pendingWork() > 0)
    if (waitForPosted(30s))
      runPosted();
    else
      throw std::runtime_error("work beside never ended");
}

Json act(const std::string& what, const Json& in) {
  if (what == "pass") return passTime(Ms(in)), Json();
  if (what == "settle") return settle(), Json();
  if (what == "finger") return touchEvent(in[0], in[1].get<Phase>(), in[2], in[3]), Json();
  if (what == "key") {
    Key key{.name = in[0], .control = in[2]};
    typeKey(key, in[1].get<std::string>());
    key.down = false;
    typeKey(key);
    return {};
  }
  if (what == "stage") {
    Json all = Json::array();
    for (auto root : {&stage(), &floaters()}) describe(*root, {}, true, 1, all);
    return all;
  }
  if (what == "alerts") {
    Json all = Json::array();
    for (auto& alert : shownAlerts()) all.push_back({alert.title, alert.message, alert.buttons});
    return all;
  }
  if (what == "pressAlert") return pressAlert(in), Json();
  if (what == "system") return systemEvent(in.get<SystemEvent>()), Json();
  if (what == "screen") return currentScreen();
  if (what == "printed") return lines;
  if (what == "copied") return clipboard;
  if (what == "opened") return addresses;
  if (what == "paint") {
    std::ofstream(in.get<std::string>(), std::ios::binary) << pngOf(screenPixels());
    return {};
  }
  if (what == "operations") return operations.load();
  if (what == "fail") return failing = in.get<int>();
  if (what == "die") return dying = in.get<int>();
  if (what == "run") return reinterpret_cast<Json (*)(const Json&)>(in[0].get<std::uintptr_t>())(in[1]);
  if (what == "call") return reinterpret_cast<void (*)()>(in.get<std::uintptr_t>())(), Json();
  throw std::logic_error("The app knows no " + what);
}

[[noreturn]] void live(int socket, const AppOptions& options, const std::string& folder) {
  onPrint([](std::string_view line) { lines.emplace_back(line); });
  setFolders(
      {std::filesystem::canonical("/proc/self/exe").parent_path().parent_path().string() + "/resources",
       folder + "/documents", folder + "/caches", folder + "/temporary"});
  setLoopHooks({.failed = callbackFailed});
  setNeighbours({.openAddress = [](auto& address) { return addresses.push_back(address), true; },
                 .copyText = [](auto& text) { clipboard = text; },
                 .copiedText = [] { return clipboard; }});
  setPlatform({.simulator = options.simulator});
  seedRandom(options.seed);
  setClockTime(options.clock);
  Json settings = options.cloud ? options.cloud->settings() : Json::object();
  if (options.settings.is_object()) settings.update(options.settings);
  if (!openSettings(folder + "/settings.json") || !changeSettings(settings))
    print("The settings can't be kept");
  setFaultSource(fault);

  if (options.beforeStart) options.beforeStart();
  guarded(options.script ? options.script : app::startApp);
  systemEvent(SystemEvent::start);
  send(socket, "started");

  while (auto message = receive(socket)) {
    const std::string what = message->at(0);
    if (what == "end") break;
    Json answer;
    try {
      answer = {true, act(what, message->at(1))};
      runPosted();
    } catch (const std::exception& error) {
      answer = {false, error.what()};
    }
    if (!send(socket, answer)) break;
  }
  systemEvent(SystemEvent::exit);
  setFaultSource(nullptr);
  std::exit(0);  // the leak checker looks now
}

}  // namespace

// ---- In the test's process ----

App::App(AppOptions options)
    : options_(std::move(options)), folder_(options_.folder), ownsFolder_(folder_.empty()) {
  if (ownsFolder_) {
    // In memory where there is such a place: the app waits for the disk at every step that must last.
    const char* memory = "/dev/shm";
    std::filesystem::path place = access(memory, W_OK) == 0 ? memory : std::filesystem::temp_directory_path();
    std::string made = (place / "storymint-app-XXXXXX").string();
    folder_ = mkdtemp(made.data());
  }
  start();
}

App::~App() {
  end();
  if (ownsFolder_) std::filesystem::remove_all(folder_);
}

void App::start() {
  if (running()) end();
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
    throw std::runtime_error("no socket pair");
  std::fflush(nullptr);
  process_ = fork();
  if (process_ == 0) {
    close(ends[0]);
    live(ends[1], options_, folder_);
  }
  close(ends[1]);
  socket_ = ends[0];
  timeval patience{60, 0};
  setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
  if (!receive(socket_)) gone("its start");
}

void App::end() {
  if (!running()) return;
  send(socket_, {"end", nullptr});
  close(std::exchange(socket_, -1));
  int status = 0;
  for (int patience = 3000; waitpid(process_, &status, WNOHANG) == 0; usleep(10'000))
    if (--patience == 0) ::kill(process_, SIGKILL), ADD_FAILURE() << "The app didn't end";
  process_ = 0;
  EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << "The app ended badly: " << status;
}

void App::kill() {
  if (!running()) return;
  ::kill(process_, SIGKILL);
  waitpid(std::exchange(process_, 0), nullptr, 0);
  close(std::exchange(socket_, -1));
}

// The app answers no more: it has crashed, hangs, or ended right at a disk operation as the test wanted.
void App::gone(const std::string& during) {
  int status = 0;
  bool hangs =
      waitpid(process_, &status, WNOHANG) == 0 && (usleep(200'000), waitpid(process_, &status, WNOHANG) == 0);
  if (hangs) ::kill(process_, SIGKILL), waitpid(process_, &status, 0);
  process_ = 0;
  close(std::exchange(socket_, -1));
  if (!std::exchange(mayDie_, false))
    ADD_FAILURE() << "The app " << (hangs ? "hangs" : "has crashed") << " during " << during;
}

Json App::ask(const char* what, Json arguments) {
  if (!running()) return {};
  auto answer = send(socket_, {what, std::move(arguments)}) ? receive(socket_) : std::nullopt;
  if (!answer) return gone(what), Json();
  if (!answer->at(0)) ADD_FAILURE() << what << ": " << answer->at(1);
  return answer->at(0) ? answer->at(1) : Json();
}

void App::suspend() { ask("system", SystemEvent::suspend); }
void App::resume() { ask("system", SystemEvent::resume); }
void App::pass(Ms time) { ask("pass", time.count()); }
void App::settle() { ask("settle"); }

void App::finger(int id, Phase phase, double x, double y) { ask("finger", {id, phase, x, y}); }

void App::touch(double x, double y) {
  finger(1, Phase::began, x, y);
  finger(1, Phase::ended, x, y);
}

void App::touch(const std::string& target) {
  Seen seen = find(target);
  if (!seen.visible) {
    ADD_FAILURE() << "There is no \"" << target << "\" to touch on " << screen();
    return;
  }
  touch((seen.bounds.left + seen.bounds.right) / 2, (seen.bounds.top + seen.bounds.bottom) / 2);
}

void App::drag(std::vector<std::pair<double, double>> way, Ms time) {
  if (way.empty()) return;
  finger(1, Phase::began, way[0].first, way[0].second);
  for (std::size_t i = 1; i < way.size(); ++i) {
    constexpr int steps = 6;
    for (int step = 1; step <= steps; ++step) {
      pass(time / (steps * (way.size() - 1.0)));
      double part = double(step) / steps;
      finger(1, Phase::moved, std::lerp(way[i - 1].first, way[i].first, part),
             std::lerp(way[i - 1].second, way[i].second, part));
    }
  }
  finger(1, Phase::ended, way.back().first, way.back().second);
}

void App::type(const std::string& text) {
  for (std::size_t i = 0; i < text.size();) {
    std::size_t length = 1;  // of one UTF-8 character
    while (i + length < text.size() && (text[i + length] & 0xC0) == 0x80) ++length;
    std::string character = text.substr(i, length);
    ask("key", {character, character, false});
    i += length;
  }
}

void App::key(const std::string& name) { ask("key", {name, "", false}); }

void App::fill(const std::string& field, const std::string& text) {
  touch(field);
  ask("key", {"a", "", true});
  if (text.empty()) key("deleteBack");
  type(text);
}

std::vector<Seen> App::all(const std::string& target) {
  std::vector<Seen> found;
  int order = 0;
  for (auto& one : ask("stage")) {
    auto& place = one["place"];
    auto& box = one["bounds"];
    Seen seen{one["name"],    one["what"], one["text"], place[0], place[1],
              place[2],       place[3],    place[4],    place[5], {box[0], box[1], box[2], box[3]},
              one["visible"], order++};
    if (target.empty() || seen.name == target || seen.what == target || seen.text == target)
      found.push_back(std::move(seen));
  }
  return found;
}

Seen App::find(const std::string& target) {
  auto found = all(target);
  auto visible = std::find_if(found.rbegin(), found.rend(), [](const Seen& seen) { return seen.visible; });
  return visible != found.rend() ? *visible : found.empty() ? Seen() : found.back();
}

bool App::shows(const std::string& target) {
  return std::ranges::any_of(all(target), [](const Seen& seen) { return seen.visible && seen.alpha > 0; });
}

Texts App::toasts() {
  Texts texts;
  Json stage = ask("stage");
  for (std::size_t i = 0; i + 2 < stage.size(); ++i)  // a bubble: its group, its ground, its text
    if (stage[i]["name"] == "toast" && stage[i]["place"][5] > 0.5) texts.push_back(stage[i + 2]["what"]);
  return texts;
}

Texts App::alerts() {
  Texts messages;
  for (auto& alert : ask("alerts")) messages.push_back(alert[1]);
  return messages;
}

void App::pressAlert(const std::string& button) {
  Json alerts = ask("alerts");
  auto buttons = alerts.empty() ? Texts() : alerts[0][2].get<Texts>();
  auto found = std::ranges::find(buttons, button);
  if (found == buttons.end())
    ADD_FAILURE() << "No alert has a button " << button;
  else
    ask("pressAlert", found - buttons.begin());
}

std::string App::screen() {
  Json name = ask("screen");
  return name.is_string() ? name.get<std::string>() : "no screen";
}

static Texts textsOf(const Json& list) { return list.is_array() ? list.get<Texts>() : Texts(); }
Texts App::printed() { return textsOf(ask("printed")); }
bool App::printed(const std::string& part) {
  return std::ranges::any_of(printed(), [&](auto& line) { return line.find(part) != line.npos; });
}
std::string App::copied() { return ask("copied"); }
Texts App::opened() { return textsOf(ask("opened")); }
void App::saveScreen(const std::string& pngFile) {
  ask("paint", std::filesystem::absolute(pngFile).string());
}

Json App::run(Json (*act)(const Json&), const Json& in) {
  return ask("run", {reinterpret_cast<std::uintptr_t>(act), in});
}
void App::run(void (*act)()) { ask("call", reinterpret_cast<std::uintptr_t>(act)); }

std::string App::read(const std::string& file) const {
  std::ifstream stream(folder_ + "/" + file, std::ios::binary);
  return {std::istreambuf_iterator<char>(stream), {}};
}
void App::write(const std::string& file, const std::string& bytes) const {
  std::filesystem::create_directories(std::filesystem::path(folder_ + "/" + file).parent_path());
  std::ofstream(folder_ + "/" + file, std::ios::binary) << bytes;
}
bool App::has(const std::string& file) const { return std::filesystem::exists(folder_ + "/" + file); }

int App::diskOperations() { return running() ? ask("operations").get<int>() : 0; }
void App::failOperation(int n) { ask("fail", n); }
void App::dieAtOperation(int n) {
  ask("die", n);
  mayDie_ = true;
}
