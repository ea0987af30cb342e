// For the lower folders alone: what threads beside share lives until the process is gone, and starts anew in
// a process made by fork, which has none of the threads.
#pragma once

#include <pthread.h>

namespace engine {

template <class Shared>
Shared& perProcess() {
  struct Kept {
    Shared shared;
    Kept* parents;  // of no more use, but the leak checker finds it
  };
  static Kept* kept = [] {
    pthread_atfork(nullptr, nullptr, [] { kept = new Kept{{}, kept}; });
    return new Kept{{}, nullptr};
  }();
  return kept->shared;
}

}  // namespace engine
