// The older generation a third time, with a state of its own.
#include "app/parse/generations.h"

namespace app {

CloudClient& parsehandler_ori() {
  static CloudClient client(kmtGeneration);
  return client;
}

}  // namespace app
