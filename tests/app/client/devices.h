// Several people's devices in one process: each has folders of its own, and `use` starts the app on one of
// them as it would find itself there.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "app/main.h"
#include "app/menu.h"
#include "app/parse/backend.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/toast.h"
#include "engine/stage/node.h"
#include "tests/cloud/client.h"

namespace app {

inline void finishWork() {
  while (pendingWork() > 0)
    if (waitForPosted(10s)) runPosted();
}

class Devices : public CloudTest {
 protected:
  void SetUp() override {
    std::string made = (access("/dev/shm", W_OK) == 0 ? "/dev/shm"s : "/tmp"s) + "/devices-XXXXXX";
    root = mkdtemp(made.data());
    toast = &generalToast;
    parseHandlerPBF = &liveClient();
  }
  void TearDown() override {
    finishWork();
    PBFGlobalDb = {};
    backend::setSessionToken("");
    setFolders({});
    std::filesystem::remove_all(root);
    CloudTest::TearDown();
  }

  void use(const std::string& device) {
    finishWork();
    PBFGlobalDb = {};
    backend::setSessionToken("");
    const std::string folder = root / device;
    setFolders({std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "resources",
                folder + "/documents", folder + "/caches", folder + "/temporary"});
    menu::refreshSession();
    finishWork();
  }

  // Runs an operation, and gives the messages that it showed.
  std::string says(const std::function<void()>& operation) {
    messages();
    operation();
    finishWork();
    return messages();
  }
  // The same behind the busy dialog, which has to be closed in the end.
  std::string ends(const std::function<void()>& operation) {
    startProgressDialog("Please wait");
    std::string said = says(operation);
    EXPECT_FALSE(progressDialogShown());
    return said;
  }

  // On a device of the same name.
  void signIn(const std::string& name) {
    use(name);
    EXPECT_EQ(ends([&] {
                parseHandlerPBF->loginUser("global." + name, cloud->password(name), "Student",
                                           gAppGlobalData);
              }),
              "");
    ASSERT_TRUE(isTrue(usersessiondata, "isLoggedIn")) << name;
  }

  static std::string messages() {
    std::string texts;
    std::vector<Node*> bubbles;
    for (Node* bubble = floaters().lowest; bubble; bubble = bubble->above)
      if (bubble->name == "toast") bubbles.push_back(bubble);
    for (Node* bubble : bubbles) {
      for (Node* part = bubble->lowest; part; part = part->above)
        if (part->content && part->content->describe() != "rounded rectangle")
          texts += (texts.empty() ? "" : " | ") + part->content->describe();
      bubble->remove();
    }
    return texts;
  }

  std::filesystem::path root;
};

}  // namespace app
