#include "engine/base/base.h"

#include <cstdio>
#include <memory>
#include <mutex>

#include "engine/base/process.h"

namespace engine {
namespace {
struct Log {
  std::mutex printing;
  std::vector<std::shared_ptr<std::function<void(std::string_view)>>> listeners;
};
}  // namespace

void print(std::string_view line) {
  auto& log = perProcess<Log>();
  std::lock_guard lock(log.printing);
  std::fwrite(line.data(), 1, line.size(), stderr);
  std::fputc('\n', stderr);
  for (auto& listener : log.listeners) (*listener)(line);
}

Listener onPrint(std::function<void(std::string_view)> callback) {
  auto listener = std::make_shared<std::function<void(std::string_view)>>(std::move(callback));
  auto& log = perProcess<Log>();
  std::lock_guard lock(log.printing);
  log.listeners.push_back(listener);
  return Listener([&log, listener] {
    std::lock_guard lock(log.printing);
    std::erase(log.listeners, listener);
  });
}

}  // namespace engine
