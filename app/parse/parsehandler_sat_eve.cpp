// An older client, which no screen uses (generations.h). It is like the client in parsehandler_Kmt.cpp,
// except for the options that `difference` changes. For example, it gets the user's role from the service.
#include "app/parse/generations.h"
#include "app/parse/parts.h"

namespace app {

Json newAppGlobalWithoutInterval() {
  Json record = liveGeneration.newAppGlobal();
  record["globalsAndBgAdPollFreq"] = "";
  return record;
}

static ClientGeneration difference() {
  ClientGeneration generation = kmtGeneration;
  generation.newSession["userrole"] = "Student";
  generation.newAppGlobal = newAppGlobalWithoutInterval;
  generation.roleFromServer = true;
  generation.logs = ClientGeneration::records;
  return generation;
}

CloudClient& parsehandler_sat_eve() {
  static const ClientGeneration generation = difference();
  static CloudClient client(generation);
  return client;
}

}  // namespace app
