#include "app/creator/parsehandler.h"

namespace app {

CreatorClient& creatorClient() {
  static CreatorClient client;
  return client;
}

}  // namespace app
