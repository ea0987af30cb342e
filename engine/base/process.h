// `perProcess` returns state that background threads share. Only engine/base and engine/net use it. The state
// lives until the process ends. A forked child process gets new state, because it has none of its parent's
// threads.
#pragma once

#include <pthread.h>

namespace engine {

template <class Shared>
Shared& perProcess() {
  struct Instance {
    Shared shared;
    Instance* parent;  // the parent process's instance: unused, but reachable for the leak checker
  };
  static Instance* instance = [] {
    pthread_atfork(nullptr, nullptr, [] { instance = new Instance{{}, instance}; });
    return new Instance{{}, nullptr};
  }();
  return instance->shared;
}

}  // namespace engine
