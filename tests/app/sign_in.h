// Signs in a child without a request to the services.
#pragma once

#include "app/menu.h"
#include "app/parse/parsehandler.h"
#include "tests/support/app.h"

namespace app {

// `more` adds or replaces fields of the session record, such as {{"userrole", "Teacher"}}.
inline void signIn(App& device, const std::string& name = "anna", const Json& more = Json::object()) {
  device.run(
      [](std::string name, Json more) {
        Json session = parseHandlerPBF->init("");
        session["username"] = name;
        session["fullname"] = "Anna Lee";
        session["sessionToken"] = "a token";
        session["isLoggedIn"] = true;
        session.update(more);
        gAppGlobalData["lastloggedinuser"] = name;
        parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
        EXPECT_TRUE(writeFile(documents / (name + "_userdata.cfg"),
                              toBase64(encryptDes(session.dump(), setting("sessionFileKey")))));
        menu::refreshSession();
      },
      name, more);
}

// Returns the newest message that is shown after 300 ms, or "".
inline std::string newestToast(App& app) {
  app.advance(300ms);
  auto shown = app.toasts();
  return shown.empty() ? "" : shown.back();
}

}  // namespace app
