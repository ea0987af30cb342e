// A door for tests: every operation that changes the disk (files, archives, downloads, the database's own
// writes) asks here first. In the shipped app nobody listens.
#pragma once

#include <string_view>

namespace engine {

enum class Fault {
  none,
  fail,  // as on a full disk
  die    // the process ends right here, as by a power cut
};

// `what` is "write", "sync", "rename", "remove", "truncate" or "make folder"; it may be called from any
// thread.
using FaultSource = Fault (*)(std::string_view what, std::string_view absolutePath);
void setFaultSource(FaultSource source);

// False: the operation has to fail. Does not return when the source says `die`.
bool mayChange(std::string_view what, std::string_view absolutePath);

}  // namespace engine
