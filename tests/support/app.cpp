#include "tests/support/app.h"

#include <poll.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "app/start.h"
#include "engine/paint/surface.h"
#include "engine/screens/alert.h"
#include "engine/touch/accidental_taps.h"
#include "tests/support/cloud.h"
#include "tests/support/folder.h"

using namespace engine;

extern "C" [[gnu::weak]] void __lsan_disable();
extern "C" [[gnu::weak]] void __lsan_enable();
extern "C" [[gnu::weak]] void __lsan_do_leak_check();

namespace engine {
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Box, left, top, right, bottom)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Key, name, down, shift, control, alt)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(ShownAlert, title, message, buttons)
}  // namespace engine
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(ObjectSnapshot, name, content, text, x, y, xScale, yScale, rotation, alpha,
                                   width, height, bounds, visible, onScreen, covered, floating, order)
namespace inside {
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Record, printed, openedAddresses, clipboard, diskOperations)
}

namespace {

constexpr int timeout = 200'000;  // ms; enough for a busy machine

// ---- Messages: the length, then CBOR, which keeps every number and text exactly ----

void send(int socket, const Json& message) {
  std::string bytes(sizeof(std::uint32_t), 0);
  Json::to_cbor(message, bytes);
  auto length = std::uint32_t(bytes.size() - sizeof(std::uint32_t));
  std::memcpy(bytes.data(), &length, sizeof length);
  for (std::size_t sent = 0; sent < bytes.size();) {
    ssize_t part = ::send(socket, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
    if (part <= 0) return;  // the other process has ended; `receive` will notice it
    sent += part;
  }
}

std::optional<Json> receive(int socket) {
  std::uint32_t length = 0;
  if (::recv(socket, &length, sizeof length, MSG_WAITALL) != sizeof length) return {};
  std::string bytes(length, 0);
  if (::recv(socket, bytes.data(), length, MSG_WAITALL) != ssize_t(length)) return {};
  return Json::from_cbor(bytes);
}

// ---- In the app's process ----

// Returns the number of failed expectations of the test.
int failures() {
  auto* test = testing::UnitTest::GetInstance()->current_test_info();
  return test ? test->result()->total_part_count() : 0;
}

// Calls a function, and sends its result with all errors to the test.
void answer(int socket, const std::function<Json()>& function) {
  Json answer;
  int before = failures();
  try {
    answer["result"] = function();
    runPosted(false);
  } catch (const std::exception& error) {
    answer["error"] = error.what();
  }
  if (quitting()) systemEvent(SystemEvent::exit);
  answer["errors"] = inside::takeErrors();
  answer["failed"] = failures() > before;
  answer["ends"] = quitting();
  std::fflush(nullptr);
  send(socket, answer);
  if (!quitting()) return;
  // The app's process is a copy of the test's process. `_exit` skips the destructors of the copied objects,
  // because they would end the services that the test still uses.
  if (__lsan_do_leak_check) __lsan_do_leak_check();
  _exit(0);
}

}  // namespace

// ---- In the test's process ----

App::App(AppOptions options) : options_(std::move(options)), folder_(options_.folder) {
  if (folder_.empty()) folder_ = freshFolder("storymint-app");
  start();
}

App::~App() {
  try {
    end();
  } catch (const std::exception& error) {
    ADD_FAILURE() << error.what();
  }
  for (auto& error : errors_) ADD_FAILURE() << "A callback of the app failed: " << error;
  if (options_.folder.empty()) std::filesystem::remove_all(folder_);
}

void App::start() {
  end();
  mayDie_ = false;
  static bool areFontsLoaded = [] {  // loads the fonts once here, not in each app's process
    if (__lsan_disable) __lsan_disable();
    measure("a");
    if (__lsan_enable) __lsan_enable();
    return true;
  }();
  (void)areFontsLoaded;

  int sockets[2];  // the test's and the app's
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, sockets) != 0)
    throw std::runtime_error("no socket pair");
  std::fflush(nullptr);
  process_ = fork();
  if (process_ == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    close(sockets[0]);
    Json settings = options_.cloud ? options_.cloud->settings() : Json::object();
    if (options_.settings.is_object()) settings.update(options_.settings);
    answer(sockets[1], [&] {
      inside::begin({folder_, options_.script ? options_.script : app::startApp, options_.beforeStart,
                     settings, options_.seed, options_.clock, options_.simulator});
      return nullptr;
    });
    while (auto message = receive(sockets[1]))
      answer(sockets[1], [&] {
        return reinterpret_cast<Json (*)(const Json&)>(message->at(0).get<std::uintptr_t>())(message->at(1));
      });
    _exit(0);
  }
  close(sockets[1]);
  socket_ = sockets[0];
  options_.clock += 3600;
  receiveResult();
}

void App::run(void (*function)()) {
  run([](std::uintptr_t address) { reinterpret_cast<void (*)()>(address)(); },
      reinterpret_cast<std::uintptr_t>(function));
}

Json App::call(Json (*function)(const Json&), const Json& arguments) {
  if (!running()) return {};
  send(socket_, {reinterpret_cast<std::uintptr_t>(function), arguments});
  return receiveResult();
}

Json App::receiveResult() {
  pollfd ready{socket_, POLLIN, 0};
  if (poll(&ready, 1, timeout) == 0) {
    ::kill(process_, SIGABRT);  // with the sanitizers, this prints where it hangs
    throw std::runtime_error("The app hangs, and " + waitForExit());
  }
  auto answer = receive(socket_);
  if (!answer) {
    std::string how = waitForExit();
    if (std::exchange(mayDie_, false)) return {};
    throw std::runtime_error("The app " + how + ", see above");
  }
  for (auto& error : answer->at("errors")) errors_.push_back(error);
  if (answer->at("failed")) ADD_FAILURE() << "within the app, see above";
  if (answer->at("ends"))
    if (std::string how = waitForExit(); how != "ended")
      throw std::runtime_error("After its exit the app " + how);
  if (answer->contains("error")) throw std::runtime_error(answer->at("error").get<std::string>());
  return answer->at("result");
}

// Waits until the app's process has ended, and returns how it ended.
std::string App::waitForExit() {
  char byte;
  pollfd closed{socket_, POLLIN, 0};
  bool hangs = poll(&closed, 1, timeout) == 0 || recv(socket_, &byte, 1, 0) > 0;
  if (hangs) ::kill(process_, SIGKILL);
  int status = 0;
  waitpid(std::exchange(process_, 0), &status, 0);
  close(std::exchange(socket_, -1));
  if (hangs) return "didn't end";
  if (WIFSIGNALED(status)) return "was ended by a signal: "s + strsignal(WTERMSIG(status));
  return WEXITSTATUS(status) == 0 ? "ended" : "ended with code " + std::to_string(WEXITSTATUS(status));
}

void App::end() {
  run([] { quit(); });
}

void App::kill() {
  if (!running()) return;
  ::kill(process_, SIGKILL);
  waitForExit();
}

void App::suspend() {
  run([] { systemEvent(SystemEvent::suspend); });
}
void App::resume() {
  run([] { systemEvent(SystemEvent::resume); });
}

void App::advance(Ms time) {
  run([](double ms) { inside::advance(Ms(ms)); }, time.count());
}
void App::settle(Ms time) {
  run([](double ms) { inside::settle(Ms(ms)); }, time.count());
}

void App::touch(double x, double y) {
  run([](double x, double y) { inside::touch(x, y); }, x, y);
}

void App::touch(const ObjectSnapshot& seen) {
  touch((seen.bounds.left + seen.bounds.right) / 2, (seen.bounds.top + seen.bounds.bottom) / 2);
}

void App::touch(const std::string& target) {
  ObjectSnapshot seen = find(target);
  if (!seen.visible && running()) {
    std::string others;
    for (auto& other : findAll())
      if (other.onScreen) others += "\n  " + (other.name.empty() ? other.content : other.name);
    throw std::runtime_error("There is no visible \"" + target + "\". On the screen:" + others);
  }
  run([] { forgetRecentTaps(); });  // otherwise a new object may ignore this touch as accidental
  touch(seen);
}

void App::drag(const std::vector<std::pair<double, double>>& points, Ms time, int finger) {
  run([](const std::vector<std::pair<double, double>>& points, double ms,
         int finger) { inside::drag(points, Ms(ms), finger); },
      points, time.count(), finger);
}
void App::finger(int id, Phase phase, double x, double y) {
  run([](int id, Phase phase, double x, double y) { touchEvent(id, phase, x, y); }, id, phase, x, y);
}

void App::type(const std::string& text) {
  run([](const std::string& text) { inside::type(text); }, text);
}
void App::key(const Key& key) {
  run([](const Key& key) { inside::press(key); }, key);
}

void App::fill(const std::string& field, const std::string& text) {
  touch(field);
  key({.name = "a", .control = true});
  if (text.empty()) key("deleteBack");
  type(text);
}

std::vector<ObjectSnapshot> App::findAll(const std::string& target) {
  auto found = run([] { return inside::allObjects(); });
  if (!target.empty())
    std::erase_if(found, [&](auto& seen) {
      return seen.name != target && seen.content != target && seen.text != target;
    });
  return found;
}

ObjectSnapshot App::find(const std::string& target) {
  auto found = findAll(target);
  auto best = std::ranges::max_element(found, {}, [](const ObjectSnapshot& seen) {
    return std::tuple(seen.onScreen, seen.visible, seen.order);
  });
  return best == found.end() ? ObjectSnapshot() : *best;
}

Texts App::toasts() {
  return run([] {
    Texts texts;
    bool inToast = false;
    for (auto& seen : inside::allObjects()) {  // a toast is a group with a background and a text
      if (seen.content == "a group")
        inToast = seen.name == "toast" && seen.alpha > 0.5;
      else if (inToast && seen.content != "rounded rectangle")
        texts.push_back(seen.content), inToast = false;
    }
    return texts;
  });
}

Texts App::alerts() {
  return run([] {
    Texts messages;
    for (auto& alert : shownAlerts()) messages.push_back(alert.message);
    return messages;
  });
}

void App::pressAlert(const std::string& button) {
  run(
      [](const std::string& button) {
        auto alerts = shownAlerts();
        auto buttons = alerts.empty() ? Texts() : alerts[0].buttons;
        auto found = std::ranges::find(buttons, button);
        if (found == buttons.end()) throw std::runtime_error("No alert has a button " + button);
        engine::pressAlert(int(found - buttons.begin()));
      },
      button);
}

std::string App::screen() {
  return run([] { return currentScreen(); });
}
Texts App::printed() {
  return run([] { return inside::record().printed; });
}
bool App::printed(const std::string& part) {
  return std::ranges::any_of(printed(), [&](auto& line) { return line.find(part) != line.npos; });
}
Texts App::errors() { return std::exchange(errors_, {}); }
std::string App::clipboard() {
  return run([] { return inside::record().clipboard; });
}
Texts App::openedAddresses() {
  return run([] { return inside::record().openedAddresses; });
}
void App::saveScreen(const std::string& pngFile) {
  run([](const std::string& file) { std::ofstream(file, std::ios::binary) << pngOf(screenPixels()); },
      std::filesystem::absolute(pngFile).string());
}

std::string App::read(const std::string& file) const {
  std::ifstream stream(folder_ + "/" + file, std::ios::binary);
  return {std::istreambuf_iterator<char>(stream), {}};
}
void App::write(const std::string& file, const std::string& bytes) const {
  std::filesystem::create_directories(std::filesystem::path(folder_ + "/" + file).parent_path());
  std::ofstream(folder_ + "/" + file, std::ios::binary) << bytes;
}
bool App::has(const std::string& file) const { return std::filesystem::exists(folder_ + "/" + file); }

int App::diskOperations() {
  return run([] { return inside::record().diskOperations; });
}
void App::failDiskOperation(int n) {
  run([](int n) { inside::setFault(n, Fault::fail); }, n);
  mayDie_ = false;
}
void App::fillDiskAtOperation(int n) {
  run([](int n) { inside::setFault(n, Fault::fail, true); }, n);
  mayDie_ = false;
}
void App::dieAtDiskOperation(int n) {
  run([](int n) { inside::setFault(n, Fault::die); }, n);
  mayDie_ = true;
}

bool waitUntil(const std::function<bool()>& condition) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(timeout);
  for (; !condition(); usleep(10'000))
    if (std::chrono::steady_clock::now() > end) return false;
  return true;
}

void withEveryDiskFault(const AppOptions& options, const std::function<void(App&)>& prepare,
                        const std::function<void(App&)>& act, const std::function<void(App&)>& check) {
  for (bool dies : {false, true}) {
    bool happened = true;
    for (int n = 1; happened; ++n) {
      SCOPED_TRACE((dies ? "dies at change " : "fails at change ") + std::to_string(n));
      App app(options);
      prepare(app);
      int before = app.diskOperations();
      dies ? app.dieAtDiskOperation(n) : app.failDiskOperation(n);
      act(app);
      happened = !app.running() || app.diskOperations() - before >= n;
      app.start();
      check(app);
      if (testing::Test::HasFailure()) return;
    }
  }
}
