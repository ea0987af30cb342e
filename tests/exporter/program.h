// The program that an editor has to export a book, as on the device of an app.
#pragma once

#include <cstdlib>
#include <filesystem>

#include "tests/support/app.h"
#include "tests/support/folder.h"
#include "tests/support/shell.h"

// Gives its exit status; what it says stands in the file "told" then. `before` is for the shell.
inline int exportBook(App& app, const std::string& book, const std::string& before = "") {
  namespace files = std::filesystem;
  const std::string config = app.folder() + "/config";
  files::create_directories(config + "/storymint");
  files::copy_file(app.folder() + "/settings.json", config + "/storymint/settings.json",
                   files::copy_options::overwrite_existing);
  const auto build = builtFolder();
  // The fonts' library holds some memory to its end, which isn't the program's fault.
  const std::string command = before + "ASAN_OPTIONS=detect_leaks=0 XDG_CONFIG_HOME=" + forShell(config) +
                              " " + forShell(build / "storymint-export") + " " + forShell(book) + " >" +
                              forShell(app.folder() + "/told") + " 2>&1";
  return std::system(command.c_str());
}
