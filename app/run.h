// What a screen, a game or a page's effect has started. The run owns all of it, so that nothing is left when
// the child goes on in the middle of anything.
#pragma once

#include "app/fields.h"

namespace app {

class Run {
 public:
  // Open to effects that look after their own swarms and rhythms.
  std::vector<Object> pictures;
  std::vector<Timer> timers;
  std::vector<Voice> voices;
  std::vector<Listener> listeners;

  // One that still goes is ended first. What it shows comes onto the stage, when there is one. No sound plays
  // without a beginning, or after the end.
  void begin(Group stage = {});
  void end();  // also twice, or without a beginning
  void atEnd(std::function<void()> act) { listeners.emplace_back(std::move(act)); }

  bool isOn() const { return life_ != nullptr; }
  bool isEmpty() const { return pictures.empty() && timers.empty() && voices.empty() && listeners.empty(); }
  bool hasPlayed() const;  // to its end: nothing of it is left to see or to wait for

  template <class Kind>
  Kind add(Kind object) {  // on top
    if (stage_)
      object.into(stage_);
    else
      pictures.push_back(object);
    return object;
  }
  Timer after(Ms wait, std::function<void()> act);
  Timer every(Ms interval, std::function<void()> act);
  // The desktop build's keys, a moment later: the one that led here may still be down.
  void listenToKeys(bool (*heard)(const Key&));

  // What follows a sound comes when it has been heard to its end, and the run still goes.
  Voice play(const Sound& sound, std::function<void()> then = {});
  Voice play(const Path& file, std::function<void()> then = {}) {
    return play(loadSound(file), std::move(then));
  }
  // A word for the child, who has touched something: all else is soft meanwhile.
  Voice tell(const Sound& sound, std::function<void()> then = {});
  Voice tell(const Path& file, std::function<void()> then = {}) {
    return tell(loadSound(file), std::move(then));
  }
  // Says something that a game waits for. Of two that overlap, only the first to end is followed by anything.
  void say(const Sound& sound, std::function<void()> then);

  // For an answer from elsewhere, which may come too late.
  template <class Act>
  auto whileItRuns(Act act) const {
    return [life = std::weak_ptr(life_), act = std::move(act)](auto... given) {
      if (!life.expired()) act(given...);
    };
  }

 private:
  Group stage_;
  std::shared_ptr<bool> life_;  // whether something that was said is still waited for
};

}  // namespace app
