// Checks the dependencies between the app's modules. A header and its source file are one module.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>

namespace {

using Includes = std::map<std::string, std::set<std::string>>;  // by module

std::string moduleOf(std::filesystem::path file) { return file.replace_extension().string(); }

Includes readIncludes(const std::filesystem::path& root) {
  Includes includes;
  const std::string begin = "#include \"";
  for (auto& file : std::filesystem::recursive_directory_iterator(root / "app")) {
    if (file.path().extension() != ".h" && file.path().extension() != ".cpp") continue;
    auto& known = includes[moduleOf(file.path().lexically_relative(root))];
    std::ifstream lines(file.path());
    for (std::string line; std::getline(lines, line);)
      if (line.starts_with(begin + "app/"))
        known.insert(moduleOf(line.substr(begin.size(), line.rfind('"') - begin.size())));
  }
  return includes;
}

// Returns "app/Reader" for "app/Reader/show_scene/parts", and "app" for "app/menu".
std::string topFolder(const std::string& module) {
  const auto end = module.find('/', 4);
  return end == module.npos ? "app" : module.substr(0, end);
}

// Returns a chain of includes that leads from one module to the other, or "". Skips the modules in `seen`.
std::string pathBetween(const Includes& includes, const std::string& from, const std::string& to,
                        std::set<std::string>& seen) {
  if (from == to) return from;
  if (!seen.insert(from).second) return "";
  for (auto& next : includes.at(from))
    if (auto rest = pathBetween(includes, next, to, seen); !rest.empty()) return from + " > " + rest;
  return "";
}

}  // namespace

TEST(Modules, HaveNoCyclesBetweenFolders) {
  const Includes includes = readIncludes(ROOT);
  EXPECT_GT(includes.size(), 100u);
  for (auto& [module, known] : includes)
    for (auto& other : known) {
      if (topFolder(module) == topFolder(other)) continue;
      std::set<std::string> seen;
      EXPECT_EQ(pathBetween(includes, other, module, seen), "") << "cycle: " << module << " > " << other;
    }
}
