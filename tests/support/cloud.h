// The real services for a test, on a folder of their own:
//   Cloud cloud;
//   cloud.fail({{.service = "storage", .path = "content_org.zip", .how = "503"}});
//   ... openSettings(), changeSettings(cloud.settings()) in the app ...
// They end with the test, however it ends.
#pragma once

#include "engine/data/json.h"

class Cloud {
 public:
  struct Failure {
    // "web": calls ("/api/getusers"), and files below "/VYP/". "storage": "/<bucket>/<key>". "ftp": "STOR
    // /VYP/...". "disk": "write", "sync", "rename", "remove", "truncate" or "make folder", a blank and the
    // absolute path.
    std::string service;
    std::string path = "";  // part of it; "": every request
    // "silent": no answer. "refused": the connection ends. "garbage". "cut": half a body. "lost": it is
    // done, but no answer comes. "noETag". "wait": 40 % of the body, and the rest when the failures change.
    // "503", "404", "550" ...: this status. A whole sentence: the call is refused with it. For the disk "fail"
    // (it is full) or "die" (the services end right there).
    std::string how;
    int first = 1;          // 3: the third such request from now on
    int count = 1'000'000;  // 1: only that one
  };

  enum World { empty, full };  // full: the school sch001, editors, a course, submitted books
  // `host`: under which other machines reach them. `program`: another copy than the built one, with a world
  // of its own beside it.
  explicit Cloud(World world = full, const std::string& host = "127.0.0.1", const std::string& program = "");
  ~Cloud();
  Cloud(const Cloud&) = delete;
  Cloud& operator=(const Cloud&) = delete;

  void start();  // on the same folder, after stop() or kill()
  void stop();
  void kill();
  void grow();                         // starts an empty one again, as full
  void move(const std::string& host);  // starts them again under another address

  void fail(const std::vector<Failure>& failures);  // in place of those before
  void heal() { fail({}); }
  bool isHolding() const;  // since then, a request that has to "wait"

  const engine::Json& settings() const { return settings_; }  // the block that an app needs
  const std::string& folder() const { return folder_; }
  std::string password(const std::string& username) const;  // of the people in a full world

  // The maker's desk: desk({"set", "_User", "anna", "reviewrole=Editor"}). What it printed.
  std::string desk(const std::vector<std::string>& words) const;

 private:
  void end(int signal);
  void freePorts();
  std::string folder_;
  World world_;
  std::string host_, program_;
  engine::Json settings_;
  std::vector<int> heldPorts_{};
};
