// An older client, which no screen uses (generations.h). It behaves like the client in parsehandler_Kmt.cpp,
// but has its own state.
#include "app/parse/generations.h"

namespace app {

CloudClient& parsehandler_ori() {
  static CloudClient client(kmtGeneration);
  return client;
}

}  // namespace app
