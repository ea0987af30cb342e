// A fixture for tests of the engine that need no App: it sets up empty base folders, collects the log, and
// can inject faults at every change to the disk.
#pragma once

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "engine/base/events.h"
#include "engine/files/faults.h"
#include "engine/files/files.h"
#include "tests/support/folder.h"

namespace engine {

// Runs queued events until no background work is left.
inline void finishWork() {
  while (pendingWork() > 0)
    if (waitForPosted(10s)) runPosted();
}

class EngineTest : public testing::Test {
 protected:
  EngineTest() {
    root = freshFolder("engine-test");
    std::filesystem::create_directory(root / "resources");
    start();
    listening_ = onPrint([this](std::string_view line) { log.emplace_back(line); });
  }
  ~EngineTest() override {
    finishWork();
    listening_.remove();
    setFolders({});
    std::filesystem::remove_all(root);
  }

  // Sets the folders as the app does at its start, which also cleans up after an interrupted run.
  void start() { setFolders({root / "resources", root / "documents", root / "caches", root / "temporary"}); }

  int unfinished() const {
    int count = 0;
    for (auto base : {"documents", "caches", "temporary"})
      for (auto& entry : std::filesystem::recursive_directory_iterator(root / base / ".unfinished"))
        count += entry.is_regular_file();
    return count;
  }

  // Tests `change` with a fault at each of its disk operations: first with the operation failing, then with
  // the process dying there. Each time `prepare` sets up the files, `change` runs in a child process, and
  // `check` gets its result, or nothing if the process died.
  void withEveryDiskFault(const std::function<void()>& prepare, const std::function<bool()>& change,
                          const std::function<void(std::optional<bool> done)>& check) {
    for (Fault fault : {Fault::fail, Fault::die}) {
      int changes = 0;
      for (bool happened = true; happened; ++changes) {
        SCOPED_TRACE((fault == Fault::die ? "dies at change " : "fails at change ") +
                     std::to_string(changes));
        prepare();
        int code = inChild([&] {
          start();
          left = changes;
          theFault = fault;
          setFaultInjector(
              [](std::string_view, std::string_view) { return left-- == 0 ? theFault : Fault::none; });
          bool done = change();
          return 10 + done + (left < 0 ? 2 : 0);
        });
        ASSERT_TRUE(code == 1 || (code >= 10 && code <= 13)) << "ended with " << code;
        happened = code != 10 && code != 11;
        EXPECT_NE(code, 10) << "without a fault it has to work";
        start();
        EXPECT_EQ(unfinished(), 0);
        check(code == 1 ? std::nullopt : std::optional(code % 2 == 1));
        if (HasFatalFailure() || HasNonfatalFailure()) return;
      }
      EXPECT_GT(changes, 1);
    }
  }

  static int inChild(const std::function<int()>& run) {
    pid_t child = fork();
    if (child == 0) _exit(run());
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }

  std::filesystem::path root;
  std::vector<std::string> log;
  Listener listening_;

 private:
  inline static std::atomic<int> left;
  inline static Fault theFault;
};

}  // namespace engine
