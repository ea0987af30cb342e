// Runs the exporter with the settings of a test's app.
#pragma once

#include <cstdlib>
#include <filesystem>

#include "tests/support/app.h"
#include "tests/support/folder.h"
#include "tests/support/shell.h"

// Exports a book. Returns the result of std::system, and writes the output to the file "output" in the app's
// folder. `prefix` is put in front of the shell command.
inline int exportBook(App& app, const std::string& book, const std::string& prefix = "") {
  namespace files = std::filesystem;
  const std::string config = app.folder() + "/config";
  files::create_directories(config + "/storymint");
  files::copy_file(app.folder() + "/settings.json", config + "/storymint/settings.json",
                   files::copy_options::overwrite_existing);
  const auto build = builtFolder();
  // Leaks aren't reported, because Fontconfig keeps some memory until the end.
  const std::string command = prefix + "ASAN_OPTIONS=detect_leaks=0 XDG_CONFIG_HOME=" + shellQuoted(config) +
                              " " + shellQuoted(build / "storymint-export") + " " + shellQuoted(book) + " >" +
                              shellQuoted(app.folder() + "/output") + " 2>&1";
  return std::system(command.c_str());
}
