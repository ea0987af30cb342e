#include "engine/sound/speech.h"

#include <spawn.h>
#include <sys/wait.h>

#include "engine/base/events.h"
#include "engine/sound/sound.h"

namespace engine {
namespace {

bool run(std::vector<std::string> command) {
  std::vector<char*> arguments;
  for (auto& word : command) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  pid_t process = 0;
  int status = 0;
  return posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) == 0 &&
         waitpid(process, &status, 0) == process && status == 0;
}

}  // namespace

void speak(std::string words) {
  static int count = 0;
  const Path file = temporary / ("spoken" + std::to_string(++count) + ".wav");
  const auto place = onDisk(file);
  if (!place) return;
  beside(
      [=] {
        return run({"flite", "-voice", "slt", "-t", words, "-o", *place});
      },
      [=](bool isSaid) {
        if (!isSaid) return print("Nobody can say \"" + words + "\": flite is missing or has failed");
        play(file);
        removeFile(file);
      });
}

}  // namespace engine
