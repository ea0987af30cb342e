// The older clients, each called like its module. No screen loads them, and whoever does gets them once a
// run.
#pragma once

#include "app/parse/parsehandler.h"
#include "app/parse/parsehandler_quillon.h"

namespace app {

CloudClient& parsehandler_Kmt();
CloudClient& parsehandler_sat_eve();
CloudClient& parsehandler_ori();
AllInOneClient& parsehandler_quillon();

extern const ClientGeneration kmtGeneration;  // the others are told by what they do in another way
Json appGlobalDueEachTime();  // the first record of those that always ask for the service's settings

}  // namespace app
