// What the build makes of /sounds. All later builds take what one has made.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

TEST(SoundFiles, AreWholeOrNotThereWhenTheDiskIsFull) {
  std::filesystem::current_path(ROOT "/sounds");
  const auto make = [](const std::string& file) {
    const std::string script =
        "import pathlib, studio; studio.sound('a', studio.bells('C5')); "
        "studio.record(studio.sounds['a'], pathlib.Path('" +
        file + "'))";
    return std::system(("python3 -B -c \"" + script + "\" 2>/dev/null").c_str());
  };
  EXPECT_EQ(make("/dev/null"), 0);
  EXPECT_NE(make("/dev/full"), 0);
}
