#include "engine/text/field.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QInputMethodEvent>

#include "engine/base/events.h"
#include "engine/text/typing.h"
#include "engine/time/time.h"

using namespace engine;

namespace {

struct FieldTest : testing::Test {
  std::vector<Input> heard;
  std::vector<std::string> keys;
  Listener listener = onKey([this](const Key& key) { return keys.push_back(key.name), true; });
  Field box;

  void make(FieldStyle style = {}) {
    box = field(std::move(style));
    box.at(200, 200).toFront();
    box.onInput([this](Input input) { heard.push_back(input); });
  }
  void type(std::string_view text) {
    for (char letter : text) typeKey({.name = std::string(1, letter)}, {&letter, 1});
  }
  void press(const char* name, bool control = false, bool shift = false) {
    typeKey({.name = name, .shift = shift, .control = control});
  }
  void touch(double x, double y) {
    touchEvent(1, Phase::began, x, y);
    touchEvent(1, Phase::ended, x, y);
  }
  void drag(int finger, double from, double to, double y) {
    touchEvent(finger, Phase::began, from, y);
    touchEvent(finger, Phase::moved, to, y);
    touchEvent(finger, Phase::ended, to, y);
  }
  void TearDown() override {
    box.remove();
    listener.remove();
  }
};
using enum Input;
using Heard = std::vector<Input>;
using Keys = std::vector<std::string>;

TEST_F(FieldTest, ReportsInput) {
  make();
  box.text("Bo");
  EXPECT_TRUE(heard.empty());
  type("x");
  EXPECT_EQ(keys, Keys{"x"});  // the field has no focus yet
  touch(200, 200);
  press("end");
  type("b");
  EXPECT_EQ(box.text(), "Bob");
  press("enter");
  EXPECT_TRUE(box.focused());
  endTyping();
  endTyping();
  EXPECT_EQ(heard, (Heard{began, editing, submitted, ended}));
}

TEST_F(FieldTest, TakesOnlyTheKeysThatItUses) {
  make();
  box.text("ab").focus();
  struct {
    const char* key;
    bool control, used;
  } cases[] = {{"deleteForward", false, false},
               {"right", false, false},
               {"left", false, true},
               {"deleteForward", false, true},
               {"c", true, false},
               {"escape", false, false},
               {"enter", false, false},
               {"s", true, false},
               {"a", true, true},
               {"c", true, true},
               {"x", true, true},
               {"x", true, false},
               {"v", true, true},
               {"z", true, true}};
  for (auto& row : cases) {
    keys.clear();
    press(row.key, row.control);
    EXPECT_EQ(keys.empty(), row.used) << row.key;
  }
  EXPECT_EQ(box.text(), "");
}

TEST_F(FieldTest, PassesOnCtrlCWithoutASelection) {
  make({.multiLine = true});
  box.text("one\ntwo").focus();
  press("c", true);
  EXPECT_EQ(keys, Keys{"c"});
}

TEST_F(FieldTest, UndoesTyping) {
  for (bool multiLine : {false, true}) {
    make({.multiLine = multiLine});
    box.text("kept").focus();
    type("x");
    press("z", true);
    EXPECT_EQ(box.text(), "kept");
    EXPECT_TRUE(keys.empty());
    press("z", true);
    EXPECT_EQ(keys, Keys{"z"});
    keys.clear();
    box.remove();
  }
}

TEST_F(FieldTest, LimitsItsLength) {
  make({.maxLength = 5});
  box.focus();
  type("abcdefg");
  EXPECT_EQ(box.text(), "abcde");
  press("home");
  type("x");  // the existing text stays
  EXPECT_EQ(box.text(), "abcde");
  box.text("मिaa👋🏽bb");  // an emoji isn't separated from its skin tone
  EXPECT_EQ(box.text(), "मिaa");
}

TEST_F(FieldTest, DeletesWholeEmojiButSingleVowelSigns) {
  for (bool multiLine : {false, true}) {
    make({.multiLine = multiLine});
    for (std::string emoji : {"👨‍👩‍👧", "👋🏽", "🇮🇳", "❤️"}) {
      box.text("मि" + emoji).focus();
      press("deleteBack");
      EXPECT_EQ(box.text(), "मि") << emoji;
    }
    press("deleteBack");
    EXPECT_EQ(box.text(), "म");
    box.text("म👋🏽");
    press("home");
    press("right");
    press("deleteForward");
    EXPECT_EQ(box.text(), "म");
    box.remove();
  }
}

TEST_F(FieldTest, KeepsTheCursorOutOfEmoji) {
  for (bool multiLine : {false, true})
    for (std::string before : {"a", "मि", "⚽"})
      for (std::string emoji : {"👨‍👩‍👧", "👋🏽", "🇮🇳", "❤️"}) {
        make({.multiLine = multiLine});
        box.text(before + emoji).focus();
        press("left");
        type("x");
        EXPECT_EQ(box.text(), before + "x" + emoji);
        press("right");
        type("y");
        press("left");
        press("left", false, true);
        type("z");
        EXPECT_EQ(box.text(), before + "xzy");
        box.remove();
      }
}

TEST_F(FieldTest, LosesTheFocusBeforeAPressElsewhere) {
  make();
  Object other = rectangle(50, 50).at(500, 500), tool = rectangle(50, 50).at(600, 500);
  bool typing = true;
  other.onPress([&] { typing = box.focused(); });
  tool.keepsTyping().onPress([&] { typing = box.focused(); });
  box.focus();
  touch(600, 500);
  EXPECT_TRUE(typing);
  touch(500, 500);
  EXPECT_FALSE(typing);
  box.focus();
  touch(900, 600);  // on nothing
  EXPECT_FALSE(box.focused());
  other.remove();
  tool.remove();
}

TEST_F(FieldTest, MayBeRemovedByItsInputHandler) {
  make();
  box.onInput([this](Input input) {
    heard.push_back(input);
    if (input == editing) box.remove();
  });
  box.focus();
  type("x");
  EXPECT_EQ(heard, (Heard{began, editing, ended}));
  EXPECT_EQ(box.text(), "x");
  EXPECT_EQ(typingTarget(), nullptr);
}

TEST_F(FieldTest, LosesTheFocusBeforeItIsRemoved) {
  make();
  box.onInput([this](Input input) {
    if (input == ended) box.text("last").focus();
  });
  box.focus();
  box.remove();
  EXPECT_EQ(box.text(), "last");
  EXPECT_FALSE(box.focused());
}

TEST_F(FieldTest, PassesTheFocusToAnotherField) {
  make();
  Field next = field({.multiLine = true});
  box.onInput([&](Input input) {
    if (input == submitted) next.focus();
    if (input == ended) endTyping();  // like a handler that always closes the keyboard
  });
  box.focus();
  press("enter");
  EXPECT_TRUE(next.focused());
  type("a");
  press("enter");
  type("b");
  EXPECT_EQ(next.text(), "a\nb");
  next.remove();
}

// Sends text as an input method does.
static void write(const char* word, const char* composed = "") {
  QInputMethodEvent event(composed, {});
  event.setCommitString(word);
  QCoreApplication::sendEvent(typingTarget(), &event);
}

// An input method sends a word immediately before the key that has ended it.
TEST_F(FieldTest, GetsAComposedWordBeforeTheNextKey) {
  for (bool multiLine : {false, true}) {
    make({.multiLine = multiLine});
    Field next = field();
    std::string sent;
    box.onInput([&](Input input) {
      if (input == submitted) sent = box.text();
    });
    box.focus();
    write("안녕");
    press("enter");
    EXPECT_EQ(sent, multiLine ? "" : "안녕");
    write("하세요");
    next.focus();
    runPosted();
    EXPECT_EQ(box.text(), multiLine ? "안녕\n하세요" : "안녕하세요");
    EXPECT_EQ(next.text(), "");
    next.remove();
    box.remove();
  }
}

TEST_F(FieldTest, IgnoresAWordThatIsCommittedTwice) {
  make();
  Field next = field();
  const char* composed = "녕";
  box.onInput([&](Input input) {
    if (input == editing && composed) write(std::exchange(composed, nullptr));
  });
  box.focus();
  write("안");
  next.focus();
  write("녕");  // the input method commits the same word again
  runPosted();
  EXPECT_EQ(box.text() + "|" + next.text(), "안녕|");
  write("", "녕");
  write("녕");  // the user has really typed this word
  runPosted();
  EXPECT_EQ(next.text(), "녕");
  next.remove();
}

// Who copies a whole line from a letter also copies the blanks around the password.
TEST_F(FieldTest, PastesAPasswordWithoutTheBlanksAroundIt) {
  for (auto [isMasked, pasted] : {std::pair(true, "tomalu-kenipo-47"), {false, "    tomalu-kenipo-47 "}}) {
    make({.masked = isMasked});
    box.focus();
    QGuiApplication::clipboard()->setText("    tomalu-kenipo-47\n");
    press("v", true);
    EXPECT_EQ(box.text(), pasted);
    box.remove();
  }
}

TEST_F(FieldTest, ReplacesLineBreaksAndKeepsJoiners) {
  make();
  box.text("a\tb\r\nc\u2028d\u0085e 👨‍👩‍👧 क्‍ष");
  EXPECT_EQ(box.text(), "a b c d e 👨‍👩‍👧 क्‍ष");
  box.remove();
  make({.multiLine = true});
  box.text("a\tb\nc");
  EXPECT_EQ(box.text(), "a\tb\nc");
}

TEST_F(FieldTest, AcceptsOnlyWhatItsKeyboardAllows) {
  make({.keyboard = Keyboard::number});
  box.focus();
  type("1a2");
  typeKey({}, "३");
  EXPECT_EQ(box.text(), "123");
  EXPECT_TRUE(keys.empty());
  box.remove();
  make({.readOnly = true});
  box.text("fixed").focus();
  type("x");
  EXPECT_EQ(box.text(), "fixed");
  EXPECT_EQ(keys, Keys{"x"});
}

TEST_F(FieldTest, SelectsTextByDragging) {
  for (bool multiLine : {false, true}) {
    make({.width = 300, .height = 80, .multiLine = multiLine});
    box.text("one two");
    double y = multiLine ? 180 : 200;
    for (int twice = 0; twice < 2; ++twice) drag(1, 60, 340, y);  // the second time on selected text
    type("3");
    EXPECT_EQ(box.text(), "3");
    box.remove();
  }
}

TEST_F(FieldTest, SelectsNoLetterUnderATremblingFinger) {
  for (bool multiLine : {false, true}) {
    make({.multiLine = multiLine});
    box.text("one two");
    drag(1, 112, 121, multiLine ? 195 : 200);
    type("x");
    EXPECT_EQ(box.text(), "xone two");
    box.remove();
  }
}

TEST_F(FieldTest, SelectsOneLetterWithTheMouse) {
  make({.size = 20});
  box.text("a fox");
  drag(0, 110, 118, 200);
  type("1");
  EXPECT_EQ(box.text(), "1 fox");
}

TEST_F(FieldTest, KeepsASelectionWhileTheFingerRestsOutside) {
  make({.height = 80, .multiLine = true});
  box.text("one two\nthree");
  touchEvent(1, Phase::began, 112, 180);
  touchEvent(1, Phase::moved, 340, 180);
  const auto end = std::chrono::steady_clock::now() + 200ms;
  while (std::chrono::steady_clock::now() < end) QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
  touchEvent(1, Phase::ended, 340, 180);
  type("4");
  EXPECT_EQ(box.text(), "4\nthree");
}

TEST_F(FieldTest, PutsTheCursorWhereItIsTouched) {
  make({.height = 80, .multiLine = true});
  box.text("one\ntwo\nthree\nfour\nfive");  // shows the first lines
  touch(112, 180);
  type("x");
  EXPECT_EQ(box.text(), "xone\ntwo\nthree\nfour\nfive");
}

TEST_F(FieldTest, SelectsTheWordUnderADoubleTap) {
  for (bool multiLine : {false, true})
    for (auto [x, text] : {std::pair(115, "3 two six!"),
                           {158, "one 3 six!"},
                           {230, "one two 3!"},
                           {236, "one two 3!"},
                           {290, "one two six!3"}}) {
      make({.multiLine = multiLine});
      box.text("one two six!");
      for (int taps = 0; taps < 2; ++taps) touch(x, multiLine ? 195 : 200);
      type("3");
      EXPECT_EQ(box.text(), text) << x;
      box.remove();
    }
}

TEST_F(FieldTest, SelectsFromTheTouchedLetterAfterADoubleTap) {
  make();
  box.text("one two six!");
  for (int taps = 0; taps < 2; ++taps) touch(158, 200);
  drag(1, 158, 290, 200);
  type("3");
  EXPECT_EQ(box.text(), "one 3");
}

TEST_F(FieldTest, IgnoresAFingerThatComesFromElsewhere) {
  make();
  box.text("one two");
  touch(290, 200);
  drag(1, 50, 130, 200);
  box.focus();
  type("x");
  EXPECT_EQ(box.text(), "one twox");
}

TEST_F(FieldTest, BlinksByTheAppsClock) {
  make();
  box.focus();
  runFrame(1ms);
  EXPECT_GT(timeUntilDue().value().count(), 400);
  endTyping();
  EXPECT_FALSE(timeUntilDue());
}

}  // namespace
