#include "cloud/line.h"

#include <gtest/gtest.h>
#include <sys/socket.h>

#include <thread>

namespace engine {

// Whoever asks for long lists, and leaves the last bytes of each.
TEST(Line, WithTheLargestAnswerEndsWhereThereIsNoRoomForAll) {
  int ends[6];
  for (int i = 0; i < 6; i += 2) ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends + i), 0);
  std::jthread reader([&] {
    std::string piece(1 << 20, ' ');
    while (recv(ends[3], piece.data(), piece.size(), 0) > 0) {
    }
  });
  {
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
  reader.join();
  for (int i = 1; i < 6; i += 2) close(ends[i]);
}

}  // namespace engine
