#include "tests/support/inside.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <filesystem>
#include <mutex>

#include "engine/stage/node.h"
#include "engine/text/typing.h"
#include "tests/support/folder.h"

using namespace engine;

namespace inside {
namespace {

constexpr Ms frame{1000.0 / 60};

std::mutex recordMutex;
Record recorded;
Texts errors;
// `changes` counts the changes to the disk. The change with the number `faultAt` gets the fault. If `isFull`
// is true, all later changes that need disk space get it, too.
std::atomic<int> changes = 0, faultAt = 0;
std::atomic<Fault> fault = Fault::none;
std::atomic<bool> isFull = false;

void finishWork() {
  auto lastEventAt = std::chrono::steady_clock::now();
  while (pendingWork() > 0) {
    if (waitForPosted(100ms))
      runPosted(), lastEventAt = std::chrono::steady_clock::now();
    else if (std::chrono::steady_clock::now() > lastEventAt + 60s)
      throw std::runtime_error("The background work doesn't end");
  }
}

// Advances the clock frame by frame, and calls `between` before each frame and at the end. The last frame is
// shorter if necessary, so that the clock stops exactly after the given time.
void advanceFrames(Ms time, const std::function<void()>& between) {
  between();
  for (Ms end = now() + time; now() < end; between()) {
    Ms left = end - now();
    runFrame(left < frame * 1.001 ? left : frame);
  }
}

// Takes the snapshots of all objects. Also collects the objects that get touches, from which `allObjects`
// finds out which objects are covered.
struct StageReader {
  std::vector<ObjectSnapshot> all;
  struct TouchTarget {  // an object that gets touches
    int order;
    Box bounds;
  };
  std::vector<TouchTarget> touchTargets;
  std::vector<int> lastInside;  // for each object, the `order` of the last object inside it

  // `window`: the part of the canvas to which the groups around the node are clipped.
  void read(Node& node, const Box& window, bool visible, double alpha, bool floating) {
    Object object(&node);
    Box bounds = object.bounds(), part = intersection(bounds, window);
    visible &= node.visible;
    alpha *= object.alpha();
    bool onScreen = visible && alpha > 0 && part.width() > 0 && part.height() > 0;
    int order = int(lastInside.size());
    lastInside.push_back(order);
    if ((node.touched || node.tapped || node.swallows) && visible && (onScreen || node.touchableWhenClear))
      touchTargets.push_back({order, part});
    if (node.content || !node.name.empty())
      all.push_back({.name = node.name,
                     .content = node.content ? node.content->describe() : "a group",
                     .text = Field(object).text(),
                     .x = object.x(),
                     .y = object.y(),
                     .xScale = object.xScale(),
                     .yScale = object.yScale(),
                     .rotation = object.rotation(),
                     .alpha = alpha,
                     .width = node.width,
                     .height = node.height,
                     .bounds = bounds,
                     .visible = visible,
                     .onScreen = onScreen,
                     .floating = floating,
                     .order = order});
    for (Node* child = node.lowest; child; child = child->above) read(*child, part, visible, alpha, floating);
    lastInside[order] = int(lastInside.size()) - 1;
  }
};

}  // namespace

void advance(Ms time) {
  advanceFrames(time, [] { runPosted(false); });
}
void settle(Ms time) { advanceFrames(time, finishWork); }

void touch(double x, double y, int finger) { drag({{x, y}}, 0ms, finger); }

void drag(const std::vector<std::pair<double, double>>& points, Ms time, int finger) {
  auto [x, y] = points.at(0);
  touchEvent(finger, Phase::began, x, y);
  Ms each = time / std::max(1.0, points.size() - 1.0);
  int steps = std::max(1, int(each / frame));
  for (std::size_t i = 1; i < points.size(); ++i)
    for (int step = 1; step <= steps; ++step) {
      advance(each / steps);
      double part = double(step) / steps;
      x = std::lerp(points[i - 1].first, points[i].first, part);
      y = std::lerp(points[i - 1].second, points[i].second, part);
      touchEvent(finger, Phase::moved, x, y);
    }
  touchEvent(finger, Phase::ended, x, y);
}

void press(Key key, std::string_view characters) {
  typeKey(key, characters);
  key.down = false;
  typeKey(key);
}

void type(std::string_view text) {
  while (!text.empty()) {
    std::size_t length = 1;  // of one UTF-8 character
    while (length < text.size() && (text[length] & 0xc0) == 0x80) ++length;
    auto character = text.substr(0, length);
    if (character == "\n")
      press({.name = "enter"});
    else
      press({.name = length == 1 ? keyName(std::toupper(character[0])) : ""}, character);
    text.remove_prefix(length);
  }
}

std::vector<ObjectSnapshot> allObjects() {
  StageReader reader;
  for (Node* root : {&stage(), &floatingRoot()})
    for (Node* node = root->lowest; node; node = node->above)
      reader.read(*node, {0, 0, canvasWidth, canvasHeight}, true, 1, root == &floatingRoot());
  for (auto& seen : reader.all)
    seen.covered = std::ranges::any_of(reader.touchTargets, [&](const StageReader::TouchTarget& touchTarget) {
      auto& box = seen.bounds;
      return touchTarget.order > reader.lastInside[seen.order] &&
             touchTarget.bounds.holds((box.left + box.right) / 2, (box.top + box.bottom) / 2);
    });
  return std::move(reader.all);
}

Texts takeErrors() { return std::exchange(errors, {}); }

Record record() {
  std::lock_guard lock(recordMutex);
  recorded.diskOperations = changes;
  return recorded;
}

void setFault(int n, Fault kind, bool staysFull) {
  fault = kind;
  isFull = staysFull;
  faultAt = changes + n;
}

void begin(const Setup& setup) {
  setenv("TZ", "UTC0", 1);
  tzset();
  onPrint([](std::string_view line) {
    std::lock_guard lock(recordMutex);
    recorded.printed.emplace_back(line);
  });
  setLoopHooks({.failed = [](std::exception_ptr error) {
    try {
      std::rethrow_exception(error);
    } catch (const std::exception& known) {
      errors.emplace_back(known.what());
    } catch (...) {
      errors.emplace_back("An unknown error");
    }
    callbackFailed(error);
  }});
  setSystemFunctions(
      {.openAddress =
           [](const std::string& address) { return recorded.openedAddresses.push_back(address), true; },
       .copyText = [](const std::string& text) { recorded.clipboard = text; },
       .copiedText = [] { return recorded.clipboard; }});
  auto built = builtFolder();
  setFolders({built / "resources", setup.folder + "/documents", setup.folder + "/caches",
              setup.folder + "/temporary", setup.folder + "/pictures"});
  if (!openSettings(setup.folder + "/settings.json") || !changeSettings(setup.settings))
    throw std::runtime_error("The settings can't be saved");
  setPlatform({.simulator = setup.simulator});
  seedRandom(setup.seed);
  setUnixTime(setup.clock);
  setFaultInjector([](std::string_view what, std::string_view) {
    const int now = ++changes;
    const bool hasFault = now == faultAt || (isFull && now > faultAt && what != "remove" && what != "rename");
    return hasFault ? fault.load() : Fault::none;
  });

  if (setup.beforeStart) setup.beforeStart();
  guarded(setup.script);
  systemEvent(SystemEvent::start);
  runPosted(false);
}

}  // namespace inside
