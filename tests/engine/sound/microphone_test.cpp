// A microphone that can't start, for example because another program uses it. This file replaces some
// functions of OpenAL. It doesn't include OpenAL's header, since the declarations there differ between
// versions.
#include "engine/sound/microphone.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include "engine/time/time.h"

static int openings = 0, closings = 0;
static bool isPlugged = true;

extern "C" void* alcCaptureOpenDevice(const char*, unsigned, int, int) {
  ++openings;
  return &openings;
}
extern "C" char alcCaptureCloseDevice(void*) { return char(++closings); }
extern "C" void alcGetIntegerv(void* device, int what, int size, int* values) {
  constexpr int isConnected = 0x313;
  if (device == &openings)
    *values = what == isConnected && isPlugged;
  else
    reinterpret_cast<decltype(&alcGetIntegerv)>(dlsym(RTLD_NEXT, "alcGetIntegerv"))(device, what, size,
                                                                                    values);
}

// PipeWire would block the app if it opened the microphone again at once. Later the device is closed, so that
// the desktop doesn't show all the time that the app uses the microphone.
TEST(Microphone, StaysOpenForSomeSecondsIfItDoesNotStart) {
  auto press = [] { EXPECT_TRUE(engine::deviceMicrophone()->takeSamples()); };
  auto wait = [](int seconds) {
    for (int frames = 10 * seconds; frames > 0; --frames) engine::runFrame(engine::longestFrame);
  };
  press();
  wait(5);
  press();
  wait(5);
  EXPECT_EQ(openings, 1);
  EXPECT_EQ(closings, 0);
  wait(5);
  EXPECT_EQ(closings, 1);
  press();
  EXPECT_EQ(openings, 2);
}

TEST(Microphone, IsReplacedAfterItWasUnplugged) {
  engine::deviceMicrophone();
  const int before = openings;
  isPlugged = false;
  auto other = engine::deviceMicrophone();
  isPlugged = true;
  EXPECT_EQ(openings, before + 1);
  EXPECT_TRUE(other->takeSamples());
}
