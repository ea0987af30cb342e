// The older clients, each called like its module. No screen loads them, and none can take the live one's
// place: today's pages ask for no role and no age, and wait for a word when something is refused. What each
// does in another way stands in its file, as a `ClientGeneration`.
#pragma once

#include "app/parse/parsehandler.h"
#include "app/parse/parsehandler_quillon.h"

namespace app {

CloudClient& parsehandler_Kmt();
CloudClient& parsehandler_sat_eve();
CloudClient& parsehandler_ori();
// Not in place of the live client: it has operations and records of its own, and once it is there, the busy
// dialog tells no screen how a request has ended.
AllInOneClient& parsehandler_quillon();

extern const ClientGeneration kmtGeneration;  // the others are told by what they do in another way
Json appGlobalDueEachTime();  // the first record of those that always ask for the service's settings

}  // namespace app
