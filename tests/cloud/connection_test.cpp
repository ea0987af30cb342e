#include "cloud/connection.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <thread>

namespace engine {

// Three connections, and a client that reads everything on the second.
struct Connections : testing::Test {
  int ends[6];
  std::jthread reader;

  Connections() {
    for (int i = 0; i < 6; i += 2) EXPECT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends + i), 0);
    reader = std::jthread([this] {
      std::string piece(1 << 20, ' ');
      while (recv(ends[3], piece.data(), piece.size(), 0) > 0) {
      }
    });
  }
  ~Connections() {
    reader.join();
    for (int i = 1; i < 6; i += 2) close(ends[i]);
  }
};

// The client "home" requests two long lists, and leaves the last bytes of the first one unread. The test
// simulates this by not writing these bytes.
TEST_F(Connections, AreClosedIfTheirResponseIsNotReadToItsEnd) {
  cloud::Connection tablet(ends[0], "school"), greedy(ends[2], "home"), next(ends[4], "home");
  for (auto* connection : {&tablet, &greedy, &next}) connection->enforceLimit();
  tablet.registerResponse(1'000'000);
  greedy.registerResponse(150'000'000);
  EXPECT_TRUE(greedy.write(std::string(149'900'000, ' ')));
  next.registerResponse(150'000'000);
  EXPECT_TRUE(tablet.isConnected());
  EXPECT_FALSE(greedy.isConnected());
  EXPECT_TRUE(next.isConnected());
}

// An editor reads a long list. Another client has requested a slightly shorter list, but reads nothing.
// Together with a third response, the two lists exceed the memory limit. So the services close the connection
// of the client that reads nothing, and not the editor's.
TEST_F(Connections, StayOpenWhileTheirResponseIsRead) {
  cloud::Connection idle(ends[0], "school"), editor(ends[2], "school"), next(ends[4], "school");
  for (auto* connection : {&idle, &editor, &next}) connection->enforceLimit();
  idle.registerResponse(79'000'000);
  editor.registerResponse(80'000'000);
  EXPECT_TRUE(editor.write(std::string(40'000'000, ' ')));
  next.registerResponse(79'000'000);
  EXPECT_FALSE(idle.isConnected());
  EXPECT_TRUE(editor.isConnected());
  EXPECT_TRUE(next.isConnected());
}

// While the system sends a large buffer over a slow connection, the services can write nothing more. Then
// they would take the connection for inactive, and close it.
TEST(Connection, KeepsTheSendBufferSmall) {
  const int listener = cloud::listenOn("127.0.0.1", 0), tablet = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in at{};
  socklen_t size = sizeof at;
  getsockname(listener, reinterpret_cast<sockaddr*>(&at), &size);
  ASSERT_EQ(connect(tablet, reinterpret_cast<sockaddr*>(&at), size), 0);
  cloud::Connection connection(accept4(listener, nullptr, nullptr, SOCK_NONBLOCK), "home");
  connection.setTimeout(200ms);
  int kilobytes = 0;
  while (connection.write(std::string(1000, ' '))) ++kilobytes;
  EXPECT_LT(kilobytes, 1000);
  close(tablet);
  close(listener);
}

}  // namespace engine
