#include "engine/screens/screens.h"

#include <algorithm>
#include <set>

#include "engine/base/error_context.h"
#include "engine/base/events.h"

namespace engine {
namespace {

struct Screens {
  std::vector<Module> modules;
  std::set<std::string, std::less<>> loaded, created;
  std::string current;
};
Screens& screens() {
  static Screens all;
  return all;
}

const Module* find(std::string_view path) {
  auto& modules = screens().modules;
  auto found = std::ranges::find(modules, path, &Module::path);
  return found == modules.end() ? nullptr : &*found;
}

void run(const std::function<void()>& step, const char* name, const std::string& path) {
  if (!step) return;
  guarded([&] {
    ErrorContext here([&] { return name + (" of " + path); });
    step();
  });
}

void purge(const std::string& path) {
  if (const Module* module = find(path); module && screens().created.erase(path))
    run(module->destroy, "destroy", path);
}

}  // namespace

void setModules(std::vector<Module> modules) { screens().modules = std::move(modules); }
const std::string& currentScreen() { return screens().current; }

bool load(std::string_view path) {
  const Module* module = find(path);
  if (!module) {
    print("There is no module " + std::string(path));
    return false;
  }
  if (screens().loaded.insert(module->path).second) run(module->load, "loading", module->path);
  return true;
}

void goTo(std::string_view path) {
  auto& s = screens();
  const Module* next = find(path);
  if (!next || !next->create) return print("There is no screen " + std::string(path));
  if (s.current == path) return print("Already on the screen " + s.current);

  std::string old = std::exchange(s.current, next->path);
  if (const Module* left = find(old); left && s.created.contains(old)) run(left->exit, "exit", old);
  // Each step can itself call goTo for another screen. When the step returns, that screen has been entered
  // already. So this call of goTo skips its remaining steps.
  if (s.current == next->path) load(path);
  if (s.current == next->path) {
    // The `exit` of a screen can call goTo to return to this same screen. Then the screen still exists here,
    // so it is destroyed before it is created again.
    purge(next->path);
    s.created.insert(next->path);
    run(next->create, "create", next->path);
  }
  if (s.current == next->path) run(next->enter, "enter", next->path);
  if (old != s.current) purge(old);
}

}  // namespace engine
