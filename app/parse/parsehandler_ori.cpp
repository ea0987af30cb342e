// A second client of the Kmt generation, with its own state.
#include "app/parse/generations.h"

namespace app {

CloudClient& parsehandler_ori() {
  static CloudClient client(kmtGeneration);
  return client;
}

}  // namespace app
