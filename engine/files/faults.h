// Fault injection: tests can make disk operations fail. Before the engine changes something on the disk, such
// as a file or the database, it calls `mayChange`. The shipped app sets no `FaultInjector`, so there
// `mayChange` always returns true.
#pragma once

#include <string_view>

namespace engine {

enum class Fault {
  none,
  fail,  // as if the disk were full
  die    // ends the process at once, like a power cut
};

// Decides whether an operation fails. `what` is "write", "sync", "rename", "remove", "truncate" or
// "make folder". Called on any thread.
using FaultInjector = Fault (*)(std::string_view what, std::string_view absolutePath);
void setFaultInjector(FaultInjector injector);

// Returns false if the operation has to fail. Does not return after `Fault::die`.
bool mayChange(std::string_view what, std::string_view absolutePath);

}  // namespace engine
