// Owns everything that a screen, a game or a page effect has started: pictures, timers, sounds and listeners.
// `end` stops and removes all of it, so nothing is left when the child moves on.
#pragma once

#include "app/globals.h"

namespace app {

class Run {
 public:
  // Public for effects that manage their own objects and timers.
  std::vector<Object> pictures;
  std::vector<Timer> timers;
  std::vector<Voice> voices;
  std::vector<Listener> listeners;

  // Ends the previous run first. New pictures are added to `stage` if it is given. Sounds only play between
  // `begin` and `end`.
  void begin(Group stage = {});
  void end();  // may be called twice, or without `begin`
  // Calls `act` when the run ends.
  void atEnd(std::function<void()> act) { listeners.emplace_back(std::move(act)); }

  bool isRunning() const { return life_ != nullptr; }
  bool isEmpty() const { return pictures.empty() && timers.empty() && voices.empty() && listeners.empty(); }
  // Whether all pictures are gone and all timers and sounds have ended. False if there never was a picture or
  // a timer.
  bool hasFinished() const;

  template <class Kind>
  Kind add(Kind object) {  // adds it on top
    if (stage_)
      object.into(stage_);
    else
      pictures.push_back(object);
    return object;
  }
  Timer after(Ms wait, std::function<void()> act);
  Timer every(Ms interval, std::function<void()> act);
  // Listens to keys in the desktop build, after a short delay: the key that opened this screen may still be
  // down.
  void listenToKeys(bool (*handleKey)(const Key&));

  // `then` is called when the sound has played to its end, unless the run has ended.
  Voice play(const Sound& sound, std::function<void()> then = {});
  Voice play(const Path& file, std::function<void()> then = {}) {
    return play(loadSound(file), std::move(then));
  }
  // Plays a sound in response to the child's touch. All other sounds are softer meanwhile.
  Voice playWithPriority(const Sound& sound, std::function<void()> then = {});
  Voice playWithPriority(const Path& file, std::function<void()> then = {}) {
    return playWithPriority(loadSound(file), std::move(then));
  }
  // Plays speech that a game waits for. If two sounds overlap, only the first to end calls its `then`.
  void say(const Sound& sound, std::function<void()> then);

  // Wraps a callback so that it does nothing once the run has ended.
  template <class Act>
  auto ifStillRunning(Act act) const {
    return [life = std::weak_ptr(life_), act = std::move(act)](auto... given) {
      if (!life.expired()) act(given...);
    };
  }

 private:
  struct Life {
    bool isSpeechAwaited = false;  // a callback of `say` waits for the end of its sound
  };
  Group stage_;
  std::shared_ptr<Life> life_;  // null outside of a run
};

}  // namespace app
