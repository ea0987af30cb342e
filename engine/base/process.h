// For the lower folders alone: what threads beside share lives until the process is gone, and starts anew in
// a process made by fork, which has none of the threads.
#pragma once

#include <pthread.h>

namespace engine {

template <class Shared>
Shared& perProcess() {
  static Shared* shared = [] {
    pthread_atfork(nullptr, nullptr, [] { shared = new Shared; });
    return new Shared;
  }();
  return *shared;
}

}  // namespace engine
