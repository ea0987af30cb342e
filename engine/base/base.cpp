#include "engine/base/base.h"

#include <cstdio>
#include <mutex>

namespace engine {
namespace {
std::mutex printing;
std::function<void(std::string_view)> listener;
}  // namespace

void print(std::string_view line) {
  std::lock_guard lock(printing);
  std::fwrite(line.data(), 1, line.size(), stderr);
  std::fputc('\n', stderr);
  if (listener) listener(line);
}

void onPrint(std::function<void(std::string_view)> newListener) {
  std::lock_guard lock(printing);
  listener = std::move(newListener);
}

}  // namespace engine
