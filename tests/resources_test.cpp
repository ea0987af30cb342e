// The Python scripts with which the build creates pictures, sounds and books.
#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/support/folder.h"
#include "tests/support/shell.h"

namespace {

// Returns whether the script succeeds.
bool python(const std::string& script) {
  const std::string command = "cd " + shellQuoted(ROOT "/sounds") +
                              " && PYTHONPATH=../pictures python3 -X utf8 -B -c " + shellQuoted(script) +
                              " >/dev/null 2>&1";
  return std::system(command.c_str()) == 0;
}

TEST(Resources, FailToBuildOnAFullDisk) {
  const auto record = [](const std::string& file) {
    return python("import pathlib, studio; studio.record(((studio.bells('C5'),), False), pathlib.Path('" +
                  file + "'))");
  };
  EXPECT_TRUE(record("/dev/null"));
  EXPECT_FALSE(record("/dev/full"));
}

TEST(Resources, AreRebuiltAfterAnAbortedBuild) {
  const std::string folder = freshFolder("resources");
  EXPECT_TRUE(python("folder = '" + folder + "'" + R"(
import os, pathlib
os.environ['XDG_CACHE_HOME'] = folder
from kit.finished import update
file = pathlib.Path(folder) / 'a.txt'
def build():
    update(file.parent, 'texts', {file.name: 'source'}, lambda _, target: target.write_text('whole'))
    assert file.read_text() == 'whole'
build()
file.write_text('wh')  # as a full disk leaves it
os.utime(file, (4e9, 4e9))
build()
for cached in file.parent.glob('storymint/texts/finished/*'):
    cached.write_text('')  # as a power failure leaves it
file.write_text('')
os.utime(file, (0, 0))
build()
)"));
  std::filesystem::remove_all(folder);
}

// Two questions lack a comma on purpose: Python joins 'cow' 'duck' into one answer, 'cowduck'.
// The game `spells` accepts the word 'the', although there is no picture of it.
TEST(BookScripts, RejectQuestionsThatCannotBeAnswered) {
  EXPECT_TRUE(python(R"(
import signal, sys
signal.alarm(60)
sys.path += ['../cloud/world/tools', '../cloud/world/books']
from book import *
quiz(bring('Bring it home!', 'meadow', ('bird', 170, 250)))
quiz(fill_in('Write the number.', ('3 + 4 =', 7), ('', 'seven')))
quiz(one_of('Which is the smallest?', *range(10)))
spells('the')  # it has no picture
for wrong in (lambda: quiz(one_of('Who says moo?', 'cow' 'duck')),
              lambda: quiz(in_order('Who is larger?', 'ant', 'bee', 'cat', 'cow', 'elephant')),
              lambda: quiz(belong_together('Who is whose child?', ('cow' 'calf'), ('dog', 'puppy'))),
              lambda: quiz(fill_in('What is missing?', ('A young cow is a', ' '))), lambda: quiz(some_of('Who flies?', [], ['cow', 'dog'])),
              lambda: makes_words('kitchen', 'kit'), lambda: searches_words(['cats', 'oxxu', 'wx n', 'bedx'], 'cat', 'cat'),
              lambda: finds_pairs(('cat', 'kitten'), ('dog', 'puppy'), ask='Who belongs together?'),
              lambda: spells('Cat'), lambda: counts(12), lambda: writes('Ä', 'Ä'), lambda: finds_colour('grey', 'red')):
    try:
        wrong()
    except ValueError:
        continue
    sys.exit('accepted')
)"));
}

}  // namespace
