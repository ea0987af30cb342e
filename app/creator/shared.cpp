#include "app/creator/shared.h"

#include "app/creator/project.h"

namespace app::creator {
namespace {

constexpr int music = 1, effects = 2;  // numbers of sound channels

Sound bgSound;
std::map<std::string, Sound, std::less<>> sounds;

}  // namespace

void loadSounds() {
  sounds = {{"bookStart", loadSound("creator/book_start.mp3")},
            {"clap", loadSound("creator/clapping.mp3")},
            {"snap", loadSound("creator/snap.mp3")}};
}

void playMySound(std::string_view name) {
  playingOn(effects).stop();
  if (auto sound = sounds.find(name); sound != sounds.end())
    play(sound->second, {.channel = effects, .volume = 0.5});
}

void loadBgSound() {
  if (!bgSound) bgSound = openStream("creator/slap_happy.mp3");
}

void stopBgSound() {
  playingOn(music).stop();
  bgSound = {};
}

Group creatorBackground() {
  Group background = group();
  // The white rectangle shows through the translucent picture.
  rectangle(canvasWidth, canvasHeight).at(centreX, centreY).into(background);
  picture("creator/bg.jpg").at(centreX, centreY).alpha(0.8).into(background);
  return background;
}

void enterBook() {
  auto& screens = bookTypeOf(bookType);
  const bool isReadOnly = !folderName.empty() && isSubmit == "false";
  goTo(isReadOnly ? screens.preview : screens.workspace);
}

}  // namespace app::creator
