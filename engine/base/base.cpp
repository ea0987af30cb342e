#include "engine/base/base.h"

#include <cstdio>
#include <mutex>

#include "engine/base/process.h"

namespace engine {
namespace {
struct Log {
  std::mutex printing;
  std::function<void(std::string_view)> listener;
};
}  // namespace

void print(std::string_view line) {
  auto& log = perProcess<Log>();
  std::lock_guard lock(log.printing);
  std::fwrite(line.data(), 1, line.size(), stderr);
  std::fputc('\n', stderr);
  if (log.listener) log.listener(line);
}

void onPrint(std::function<void(std::string_view)> newListener) {
  auto& log = perProcess<Log>();
  std::lock_guard lock(log.printing);
  log.listener = std::move(newListener);
}

}  // namespace engine
