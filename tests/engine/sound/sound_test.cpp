#include "engine/sound/sound.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alext.h>
#include <signal.h>
#include <sndfile.h>
#include <sys/resource.h>

#include <algorithm>
#include <thread>

#include "engine/sound/microphone.h"
#include "engine/sound/output.h"
#include "engine/sound/priority.h"
#include "engine/sound/speech.h"
#include "engine/time/time.h"
#include "tests/engine/engine_test.h"

using namespace engine;

class Sounds : public EngineTest {
 protected:
  ~Sounds() override { stopAllSounds(); }

  // Writes a tone, in one of libsndfile's formats.
  void write(const std::string& name, Ms length, int format = SF_FORMAT_WAV | SF_FORMAT_PCM_16,
             int loud = 9000) {
    SF_INFO info{};
    info.samplerate = 8000;
    info.channels = 1;
    info.format = format;
    SNDFILE* file = sf_open((root / "resources" / name).c_str(), SFM_WRITE, &info);
    ASSERT_TRUE(file) << sf_strerror(nullptr);
    std::vector<short> samples(std::size_t(length.count() * 8));
    for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = short(loud * std::sin(double(i) * 0.3));
    sf_write_short(file, samples.data(), sf_count_t(samples.size()));
    sf_close(file);
  }

  void advance(Ms time) {
    for (; time > 0ms; time -= 16ms) runFrame(std::min(time, Ms(16)));
  }

  // Returns a callback that notes when and how a sound ends: "one 1250", or "one stopped 300".
  std::function<void(bool)> note(std::string name) {
    return [this, name, start = now()](bool toItsEnd) {
      ended.push_back(name + (toItsEnd ? " " : " stopped ") +
                      std::to_string(std::lround((now() - start).count())));
    };
  }
  std::vector<std::string> ended;
  using Names = std::vector<std::string>;
};

TEST_F(Sounds, EndOnTheAppsClockToTheMillisecond) {
  write("second", 1000ms);
  Sound second = loadSound("second");
  EXPECT_EQ(second.length(), 1000ms);
  play(second, {.then = note("once")});
  play(second, {.loops = 3, .then = note("thrice")});
  play(second, {.speed = 1.5, .then = note("quick")});
  play(second, {.loops = 0, .then = note("endless")});
  Voice slower = play(second, {.then = note("slower")});
  after(500ms, [&] { slower.speed(0.5); });
  advance(4s);
  EXPECT_EQ(ended, (Names{"quick 667", "once 1000", "slower 1500", "thrice 3000"}));
  stopAllSounds();
  EXPECT_EQ(ended.back(), "endless stopped 4000");
  EXPECT_TRUE(allPlaying().empty());
}

TEST_F(Sounds, StopCallsTheHandlerBeforeItReturns) {
  write("word", 400ms);
  Sound word = openStream("word");
  Voice first = play(word, {.then = [&](bool toItsEnd) {
                       EXPECT_FALSE(toItsEnd || first.playing() || playingOn(1).playing());
                       first.stop();
                       word.rewind();
                       ended.push_back("stopped");
                     }});
  advance(300ms);
  playingOn(1).stop();
  Voice second = play(word, {.then = note("again")});
  EXPECT_EQ(second.channel(), 1);
  EXPECT_EQ(ended, Names{"stopped"});
  first.stop();
  advance(400ms);
  EXPECT_EQ(ended, (Names{"stopped", "again 400"}));
}

TEST_F(Sounds, TakeTheLowestFreeChannelOrAGivenOne) {
  write("a", 1s);
  Sound a = loadSound("a");
  Voice one = play(a), two = play(a);
  play(a, {.channel = 10, .then = note("ten")});
  one.stop();
  EXPECT_EQ(play(a).channel(), 1);
  EXPECT_EQ(play(a).channel(), 3);
  EXPECT_EQ(play(a, {.channel = 10}).channel(), 10);
  EXPECT_EQ(ended, Names{"ten stopped 0"});
  for (int more = 4; more < 32; ++more) play(a);
  EXPECT_EQ(playingOn(32).file().name, "a");
  EXPECT_EQ(play(a, {.then = note("unheard")}).channel(), 0);
  advance(1s);
  EXPECT_EQ(ended.back(), "unheard 1000");
  playingOn(0).stop();
  playingOn(99).stop();
}

TEST_F(Sounds, AStreamContinuesWhereItWasStopped) {
  write("song", 1s);
  Sound stream = openStream("song"), whole = loadSound("song");
  std::filesystem::remove(root / "resources/song");
  for (auto& song : {stream, whole}) {
    Voice start = play(song);
    advance(300ms);
    start.stop();
    play(song, {.then = note("the rest")});
    advance(1s);
    play(song, {.then = note("anew")});
    advance(1s);
  }
  EXPECT_EQ(ended, (Names{"the rest 700", "anew 1000", "the rest 1000", "anew 1000"}));

  write("empty", 0ms);  // a recording that was stopped at once
  Sound empty = openStream("empty");
  play(empty).stop();
  ended.clear();
  play(empty, {.then = note("empty")});
  advance(16ms);
  EXPECT_EQ(ended, Names{"empty 0"});
}

TEST_F(Sounds, VolumesFade) {
  write("a", 10s);
  Voice voice = play("a", {.volume = 0.8, .fadeIn = 1s});
  advance(500ms);
  EXPECT_NEAR(voice.volume(), 0.4, 1e-9);
  voice.volume(0, 200ms);
  advance(100ms);
  EXPECT_NEAR(voice.volume(), 0.2, 1e-9);
  advance(200ms);
  EXPECT_EQ(voice.volume(), 0);
  voice.volume(1);
  EXPECT_EQ(voice.volume(), 1);
}

TEST_F(Sounds, AreDuckedForAVoiceWithPriority) {
  write("a", 10s);
  write("word", 1s);
  Voice narrator = play("a", {.volume = 0.8}), rain = play("a", {.volume = 0.2});
  auto volumes = [&] {
    return std::vector{std::round(narrator.volume() * 100), std::round(rain.volume() * 100)};
  };
  Voice moo = prioritize(play("word"));
  advance(500ms);
  EXPECT_EQ(volumes(), (std::vector{12., 3.}));
  Voice quack = prioritize(play("word")), chime = play("word");
  rain.volume(0.4);
  advance(200ms);
  EXPECT_EQ(moo.volume(), 0);
  EXPECT_EQ(chime.volume(), 0.15);
  advance(400ms);  // the first word is over, the second one isn't
  EXPECT_TRUE(!moo.playing() && quack.volume() == 1);
  EXPECT_EQ(volumes(), (std::vector{12., 6.}));
  quack.stop();
  advance(400ms);
  EXPECT_EQ(volumes(), (std::vector{80., 40.}));
}

TEST_F(Sounds, AreRecognizedByTheirContent) {
  struct Case {
    int format;
    double tolerance;  // in ms; an mp3 file consists of whole frames
  };
  for (auto [format, tolerance] :
       {Case{SF_FORMAT_WAV | SF_FORMAT_PCM_24, 0}, Case{SF_FORMAT_AIFF | SF_FORMAT_PCM_16, 0},
        Case{SF_FORMAT_OGG | SF_FORMAT_VORBIS, 0}, Case{SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 150}}) {
    write("sound.m4a", 500ms, format);
    EXPECT_NEAR(loadSound("sound.m4a").length().count(), 500, tolerance) << std::hex << format;
  }
}

TEST_F(Sounds, EndWhereATruncatedFileEnds) {
  write("whole.ogg", 60s, SF_FORMAT_OGG | SF_FORMAT_VORBIS);
  Bytes bytes = *readFile("whole.ogg");
  ASSERT_TRUE(writeFile(caches / "cut.ogg", std::string_view(bytes).substr(0, bytes.size() / 2)));
  Ms length = loadSound(caches / "cut.ogg").length();
  EXPECT_TRUE(length > 5s && length < 55s) << length.count();
}

// The first frames are silent, and therefore smaller: the length can't be estimated from them.
TEST_F(Sounds, AnMp3WithoutALengthHeaderPlaysToItsEnd) {
  write("quiet.mp3", 1s, SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 0);
  write("loud.mp3", 5s, SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III);
  auto frames = [](const Path& file) {  // without the frame that contains the length
    Bytes bytes = *readFile(file);
    return bytes.substr(bytes.find(bytes.substr(0, 2), 2));
  };
  const Bytes sound = frames("quiet.mp3") + frames("loud.mp3"),
              title = Bytes("ID3\4\0\0\0\0\0\10", 10) + Bytes(8, '\0');
  for (auto& start : {Bytes(), title}) {
    ASSERT_TRUE(writeFile(caches / "bare.mp3", start + sound));
    EXPECT_NEAR(loadSound(caches / "bare.mp3").length().count(), 6000, 300);
    auto file = openSoundFile(caches / "bare.mp3", Keep::onDisk);
    SoundReader reader(file);
    std::vector<float> pairs(2 * std::size_t(file->frames));
    EXPECT_EQ(reader.read(pairs.data(), pairs.size() / 2), pairs.size() / 2);
    EXPECT_GT(std::abs(*std::max_element(pairs.end() - 8000, pairs.end())), 0.1);
  }
}

TEST_F(Sounds, AMissingFilePlaysSilence) {
  Sound missing = loadSound("missing.mp3");
  EXPECT_FALSE(missing);
  EXPECT_EQ(log, Names{"Can't play resources/missing.mp3: No such file or directory"});
  bool within = true;
  play(missing, {.then = [&](bool toItsEnd) {
         EXPECT_TRUE(toItsEnd && !within);
         ended.push_back("silence");
       }});
  within = false;
  play(Sound());
  advance(16ms);
  EXPECT_EQ(ended, Names{"silence"});
  EXPECT_TRUE(allPlaying().empty());
}

// With OpenAL's null device, which plays nothing.
TEST_F(Sounds, ADeviceDoesNotAffectTheTimes) {
  setenv("ALSOFT_DRIVERS", "null", 1);
  write("a", 300ms);
  play("a", {.loops = 0, .then = note("endless")});
  useSoundDevice(true);
  play("a", {.loops = 2, .then = note("twice")});
  advance(400ms);
  useSoundDevice(false);
  useSoundDevice(true);
  advance(400ms);
  stopAllSounds();
  useSoundDevice(false);
  EXPECT_EQ(ended, (Names{"twice 600", "endless stopped 800"}));
  EXPECT_TRUE(log.empty());
}

// Simulates a sleeping tablet: the device is paused, and the app sends it no updates.
TEST_F(Sounds, ContinueAfterTheTabletHasSlept) {
  setenv("ALSOFT_DRIVERS", "null", 1);
  write("story", 5s);
  const PlaybackState story{.sound = openSoundFile({resources, "story"}, Keep::inMemory)};
  auto output = soundDevice();
  output->play(1, story);  // opens the device
  while (!alcGetCurrentContext()) std::this_thread::sleep_for(1ms);
  output->play(2, story);
  ALCdevice* device = alcGetContextsDevice(alcGetCurrentContext());
  alcDevicePauseSOFT(device);
  std::this_thread::sleep_for(600ms);
  output->play(2, story);
  alcDeviceResumeSOFT(device);
  std::this_thread::sleep_for(100ms);
  ALint state = 0;
  alGetSourcei(2, AL_SOURCE_STATE, &state);
  EXPECT_EQ(state, AL_PLAYING);
}

// The silence before a synthesized word is cut off. The soft "f" of "five" must not be mistaken for silence:
// a child would hear "ive".
TEST_F(Sounds, ASpokenWordStartsAtOnceAndIsComplete) {
  struct Begins : Silence {
    std::vector<float>& samples;
    explicit Begins(std::vector<float>& into) : samples(into) {}
    void play(long, const PlaybackState& playback) override {
      SoundReader(playback.sound).read(samples.data(), samples.size() / 2);
    }
  };
  std::vector<float> samples(2 * 16000 / 20);  // the first 50 ms
  setSoundOutput(std::make_unique<Begins>(samples));
  synthesizeSpeech("five", [](const Path& file) {
    EXPECT_TRUE(file.name.starts_with(computerName()));  // other computers may share the folder
    play(file);
  });
  finishWork();
  EXPECT_GT(std::ranges::max(samples), 0.001);
  EXPECT_LT(std::ranges::max(samples), 0.1);
  stopAllSounds();
  setSoundOutput(std::make_unique<Silence>());
}

TEST_F(Sounds, RecordingsCanBePlayedAsSoonAsTheyAreStopped) {
  useFakeMicrophone(true);
  for (auto name : {"book/p3_f2.wav", "book/p3_f2.aif"}) {
    Recording recording = record(documents / name);
    EXPECT_TRUE(recording.running());
    advance(30s);
    EXPECT_TRUE(recording.stop() && recording.stop() && !recording.running());
    advance(1s);
    EXPECT_EQ(loadSound(documents / name).length(), 30s);
  }
  EXPECT_EQ(readFile(documents / "book/p3_f2.wav")->substr(0, 4), "RIFF");
  EXPECT_EQ(readFile(documents / "book/p3_f2.aif")->substr(0, 4), "FORM");
}

TEST_F(Sounds, ARecordingReplacesAnOlderOneOnlyWhenItIsComplete) {
  useFakeMicrophone(true);
  auto voice = documents / "voice.wav";
  auto recordFor = [&](Ms time) {
    Recording recording = record(voice);
    advance(time);
    return recording.stop();
  };
  withEveryDiskFault(
      [&] {
        removeFile(voice);
        ASSERT_TRUE(recordFor(100ms));
      },
      [&] { return recordFor(300ms); },
      [&](std::optional<bool> done) {
        Ms length = loadSound(voice).length();
        EXPECT_TRUE(done ? length == (*done ? 300ms : 100ms) : length == 100ms || length == 300ms);
      });
}

TEST_F(Sounds, AFullDiskLeavesNoEmptyRecording) {
  useFakeMicrophone(true);
  const int left = inChild([&] {
    signal(SIGXFSZ, SIG_IGN);
    const rlimit nothing{0, 0};
    setrlimit(RLIMIT_FSIZE, &nothing);
    return record(documents / "voice.wav").running() + 2 * fileExists(documents / "voice.wav");
  });
  EXPECT_EQ(left, 0);
}

TEST_F(Sounds, ADroppedRecordingKeepsTheOlderOne) {
  useFakeMicrophone(true);
  EXPECT_TRUE(hasMicrophone());
  for (auto time : {300ms, 40ms}) {
    Recording recording = record(documents / "voice.wav");
    advance(time);
    if (time > 100ms)
      recording.stop();
    else
      recording.drop();
  }
  EXPECT_EQ(loadSound(documents / "voice.wav").length(), 300ms);
  EXPECT_EQ(unfinished(), 0);
}

// The microphone is switched off, or disconnected at once.
TEST_F(Sounds, ASilentMicrophoneKeepsTheOlderRecording) {
  static std::optional<std::vector<short>> silence;
  struct Deaf : Microphone {
    std::optional<std::vector<short>> takeSamples() override { return silence; }
  };
  useFakeMicrophone(true);
  const auto voice = documents / "voice.wav";
  Recording story = record(voice);
  advance(300ms);
  EXPECT_TRUE(story.stop() && !story.wasMicrophoneOff());
  setMicrophoneSource([]() -> std::unique_ptr<Microphone> { return std::make_unique<Deaf>(); });
  for (auto& samples : {std::optional(std::vector<short>(4410)), {}}) {
    silence = samples;
    Recording nothing = record(voice);
    advance(1s);
    EXPECT_TRUE(!nothing.stop() && nothing.wasMicrophoneOff());
    EXPECT_EQ(loadSound(voice).length(), 300ms);
  }
  EXPECT_EQ(unfinished(), 0);
}

TEST_F(Sounds, TheRecordingOfAKilledProcessCanBePlayed) {
  useFakeMicrophone(true);
  auto voice = documents / "voice.wav";
  inChild([&] {
    start();
    record(voice);
    advance(1050ms);
    return 0;
  });
  EXPECT_EQ(loadSound(voice).length(), 1s);
}

TEST_F(Sounds, WithoutAMicrophoneNothingIsRecorded) {
  useFakeMicrophone(false);
  Recording recording = record(documents / "voice.wav");
  EXPECT_FALSE(recording.running() || recording.stop());
  EXPECT_FALSE(fileExists(documents / "voice.wav"));
  EXPECT_EQ(log, Names{"There is no microphone to record documents/voice.wav"});
}
