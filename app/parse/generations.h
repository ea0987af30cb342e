// Older versions of the cloud client, each named like its module. No screen uses them. They can't replace the
// live client: they need the user's role and age, which the title page doesn't ask for, and they show no
// message when they refuse a call. A `ClientGeneration` lists how a client differs from the live client.
#pragma once

#include "app/parse/parsehandler.h"
#include "app/parse/parsehandler_quillon.h"

namespace app {

CloudClient& parsehandler_Kmt();
CloudClient& parsehandler_sat_eve();
CloudClient& parsehandler_ori();
// This client can't replace the live client either: it has its own operations and records, and as soon as it
// exists, the busy dialog reports no results to the screens.
AllInOneClient& parsehandler_quillon();

extern const ClientGeneration kmtGeneration;  // two of the other clients are based on it
// Returns the app-global record of a new installation. It has no poll interval, so the service's settings are
// queried whenever the title page opens.
Json newAppGlobalWithoutInterval();

}  // namespace app
