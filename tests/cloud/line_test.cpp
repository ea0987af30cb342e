#include "cloud/line.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <thread>

namespace engine {

// Three lines, and somebody who reads all that comes on the second.
struct Lines : testing::Test {
  int ends[6];
  std::jthread reader;

  Lines() {
    for (int i = 0; i < 6; i += 2) EXPECT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends + i), 0);
    reader = std::jthread([this] {
      std::string piece(1 << 20, ' ');
      while (recv(ends[3], piece.data(), piece.size(), 0) > 0) {
      }
    });
  }
  ~Lines() {
    reader.join();
    for (int i = 1; i < 6; i += 2) close(ends[i]);
  }
};

// Whoever asks for long lists, and leaves the last bytes of each.
TEST_F(Lines, MakeRoomWhereAnAnswerIsNotReadToItsEnd) {
  cloud::Line tablet(ends[0], "school"), greedy(ends[2], "home"), next(ends[4], "home");
  for (auto* line : {&tablet, &greedy, &next}) line->takeRoom();
  tablet.keeps(1'000'000);
  greedy.keeps(150'000'000);
  EXPECT_TRUE(greedy.write(std::string(149'900'000, ' ')));
  next.keeps(150'000'000);
  EXPECT_TRUE(tablet.isThere());
  EXPECT_FALSE(greedy.isThere());
  EXPECT_TRUE(next.isThere());
}

// Whoever asks beside an editor for lists that are a little smaller than hers, and reads none.
TEST_F(Lines, StayWhileTheirAnswerMoves) {
  cloud::Line idle(ends[0], "school"), editor(ends[2], "school"), next(ends[4], "school");
  for (auto* line : {&idle, &editor, &next}) line->takeRoom();
  idle.keeps(79'000'000);
  editor.keeps(80'000'000);
  EXPECT_TRUE(editor.write(std::string(40'000'000, ' ')));
  next.keeps(79'000'000);
  EXPECT_FALSE(idle.isThere());
  EXPECT_TRUE(editor.isThere());
  EXPECT_TRUE(next.isThere());
}

// On a slow line nothing would move for minutes, and the line would count as dead.
TEST(Line, LeavesLittleForTheSystemToSend) {
  const int door = cloud::listenOn("127.0.0.1", 0), tablet = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in at{};
  socklen_t size = sizeof at;
  getsockname(door, reinterpret_cast<sockaddr*>(&at), &size);
  ASSERT_EQ(connect(tablet, reinterpret_cast<sockaddr*>(&at), size), 0);
  cloud::Line line(accept4(door, nullptr, nullptr, SOCK_NONBLOCK), "home");
  line.expect(200ms);
  int kilobytes = 0;
  while (line.write(std::string(1000, ' '))) ++kilobytes;
  EXPECT_LT(kilobytes, 1000);
  close(tablet);
  close(door);
}

}  // namespace engine
