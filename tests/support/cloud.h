// Runs the real services for a test, in a folder of their own:
//   Cloud cloud;
//   cloud.fail({{.service = "storage", .path = "content_org.zip", .how = "503"}});
//   App app({.cloud = &cloud});
// The services end with the test, even if it crashes.
#pragma once

#include "engine/data/json.h"

class Cloud {
 public:
  struct Failure {
    // One of these values, each with the form of its paths:
    //   "web"      "/api/getusers" for a call, "/VYP/..." for a file
    //   "storage"  "/<bucket>/<key>"
    //   "ftp"      "STOR /VYP/..."
    //   "disk"     "write <absolute path>"; also "sync", "rename", "remove", "truncate" and "make folder"
    std::string service;
    std::string path = "";  // a part of such a path; "": every request
    // What happens to the request ("lost", "noETag" and "wait" only for "web" and "storage"):
    //   "silent"          gets no answer, and the connection stays open until the failures change
    //   "refused"         gets no answer, and the connection is closed
    //   "lost"            is executed, but gets no answer
    //   "garbage"         gets a meaningless answer
    //   "page"            gets a web page with an ETag, as from a web filter
    //   "noETag"          gets an answer without its ETag
    //   "cut"             gets half of the body
    //   "wait"            gets 40 % of the body, and the rest when the failures change
    //   "503", "550" ...  gets this status
    //   "Some text."      is refused with this error message, which ends with a period
    //   "fail", "die"     only for "disk": it is full, or the services end at once
    std::string how;
    int first = 1;          // 3: starts with the third such request from now on
    int count = 1'000'000;  // the number of failures
  };

  enum World { empty, full };  // full: the bundled content, with the school sch001, editors and books
  // `host`: the address at which other machines reach the services. `program`: another copy of
  // storymint-cloud, which installs the content of the folder "world" next to it.
  explicit Cloud(World world = full, const std::string& host = "127.0.0.1", const std::string& program = "");
  ~Cloud();
  Cloud(const Cloud&) = delete;
  Cloud& operator=(const Cloud&) = delete;

  void start();  // starts the stopped services again, in the same folder
  void stop();
  void kill();
  void installContent();               // starts stopped services again, with the bundled content
  void move(const std::string& host);  // restarts the services under another address

  void fail(const std::vector<Failure>& failures);  // replaces all earlier ones
  void heal() { fail({}); }
  // Returns whether a request has started to wait since the last `fail`, because of "silent" or "wait".
  bool hasHeldRequest() const;

  const engine::Json& settings() const { return settings_; }  // the settings that an app needs
  const std::string& folder() const { return folder_; }
  std::string log() const;                                  // all lines that the services have logged
  std::string password(const std::string& username) const;  // of the people in a full world

  // Runs an admin command, such as {"set", "_User", "anna", "reviewrole=Editor"}, and returns its output.
  std::string adminCommand(const std::vector<std::string>& words) const;

 private:
  void end(int signal);
  void freePorts();
  std::string folder_;
  World world_;
  std::string host_, program_;
  engine::Json settings_;
  std::vector<int> reservedPorts_{};
};
