// The app still contains older versions of its cloud client, which no screen uses. These tests check how they
// differ from the live client, which the app uses.
#include <fstream>

#include "engine/paint/surface.h"
#include "tests/app/client/person.h"

namespace app {
namespace {

void logIn(const Json& in) { parseHandlerPBF->loginUser(in[0], in[1], in[2], gAppGlobalData); }
void logOut(const Json&) { parseHandlerPBF->logoutUser(usersessiondata); }
void askForOrders(const Json&) { parseHandlerPBF->getSalesStatus(usersessiondata); }

}  // namespace

TEST(OlderClients, BeginWithRecordsOfTheirOwn) {
  Cloud cloud;
  const struct {
    const char* client;
    Json role, pollFrequency, counter;
    bool asksForBooksAtOnce;
    std::string line, roleOfATeacher;
  } rows[] = {
      {"parsehandler_Kmt", "", 360, 0, false, "jsonPath Hero/skeleton", "Student"},
      {"parsehandler_ori", "", 360, 0, false, "jsonPath Hero/skeleton", "Student"},
      {"parsehandler_sat_eve", "Student", "", nullptr, true, "appglobaldata.lastloggedinuser : ", "Teacher"},
      {"", "Student", 360, nullptr, true, "jsonPath Hero/skeleton.json", "Teacher"}};
  cloud.adminCommand({"set", "_User", "anna", "userrole=Teacher"});
  for (auto& row : rows) {
    Person kim(cloud, row.client);
    const Json made = kim.run([](const Json&) -> Json {
      deviceName = "Android";
      EXPECT_TRUE(removeFile(documents / "appglobal_online.cfg"));
      const Json record = *parseHandlerPBF->loadAppGlobalData();
      EXPECT_EQ(parseHandlerPBF->loadAppGlobalData(), record);
      parseHandlerPBF->decryptJsonData("Hero/skeleton.json");
      return {parseHandlerPBF->init("")["userrole"], record["globalsAndBgAdPollFreq"],
              valueAt(record, "appLaunchCounter"), record["booksPollFreqLastQueryTime"] == 21600};
    });
    EXPECT_EQ(made, Json({row.role, row.pollFrequency, row.counter, row.asksForBooksAtOnce})) << row.client;
    EXPECT_TRUE(kim.printed(row.line)) << row.client;
    kim.signIn("anna");
    EXPECT_EQ(kim.session()["userrole"], row.roleOfATeacher) << row.client;
    kim.run([](const Json&) -> Json {
      Json record = *parseHandlerPBF->loadAppGlobalData();
      record["lastloggedinuser"] = "ben";
      EXPECT_TRUE(parseHandlerPBF->saveAppGlobalData(record));
      EXPECT_EQ(parseHandlerPBF->loadAppGlobalData(), record);
      return nullptr;
    });
  }
}

TEST(OlderClients, SignInSchoolAccountsByTheRecordOnTheDevice) {
  Cloud cloud;
  Person mia(cloud, "parsehandler_Kmt"), tablet(cloud);
  const std::string name = "sch001.mia", password = cloud.password(name);
  EXPECT_EQ(mia.resultOf(logIn, {"sch009.mia", password, "Student"}),
            "ERROR - Failed to sign-in. Please check your username and password.");
  EXPECT_EQ(mia.resultOf(logIn, {name, password, "Teacher"}), "ERROR - Wrong username/password");
  mia.signIn(name);
  EXPECT_EQ(mia.resultOf(logOut), "");
  mia.start();
  EXPECT_EQ(mia.session()["isLoggedIn"], false);

  cloud.fail({{.service = "web", .how = "503"}});
  EXPECT_EQ(mia.resultOf(logIn, {name, password, "Teacher"}),
            "ERROR - The role is invalid for this username. Please change the role.");
  EXPECT_EQ(mia.resultOf(logIn, {name, "moonlight", "Student"}),
            "ERROR - Failed to sign-in. Please try again.");
  EXPECT_EQ(mia.resultOf(logIn, {name, password, "Student"}), "");
  EXPECT_EQ(mia.session()["isLoggedIn"], true);
  cloud.heal();
  EXPECT_EQ(mia.resultOf(askForOrders), "You have not placed any orders to Jubra N Grow Store.");
  EXPECT_EQ(mia.resultOf(logOut), "");

  // Mia's password is changed on another device. On her own device, the older client still accepts the old
  // password, because it only checks the record there. Her next request to the services fails and ends the
  // session. From then on, only the new password is accepted.
  tablet.signIn(name);
  tablet.messagesOf(
      [](const Json& old) { parseHandlerPBF->changePasswordUser(usersessiondata, old, "sunshine"); },
      password);
  EXPECT_EQ(mia.resultOf(logIn, {name, password, "Student"}), "");
  EXPECT_EQ(mia.resultOf(askForOrders), "ERROR - Failed to get order status. Please sign in first.");
  EXPECT_EQ(mia.resultOf(logIn, {name, password, "Student"}), "ERROR - Wrong username/password");
  EXPECT_EQ(mia.resultOf(logIn, {name, "sunshine", "Student"}), "");
}

// With an older client, a school account can sign in with its record on the device. A record without a
// session token is used only if the services don't answer. Then the client requests a token until they
// answer.
TEST(OlderClients, GetASessionAsSoonAsTheServicesAnswer) {
  Cloud cloud;
  Person mia(cloud, "parsehandler_Kmt");
  const std::string name = "sch001.mia", password = cloud.password(name);
  mia.signIn(name);
  mia.resultOf(logOut);
  mia.run([](const Json&) -> Json {
    Json session = parseHandlerPBF->init("sch001.mia");
    session["keptToken"] = "";
    EXPECT_TRUE(writeFile(documents / "sch001.mia_userdata.cfg",
                          toBase64(encryptDes(session.dump(), setting("sessionFileKey")))));
    return nullptr;
  });
  cloud.fail({{.service = "web", .how = "refused"}});
  EXPECT_EQ(mia.resultOf(logIn, {name, password, "Student"}), "");
  mia.advance(20s);
  auto order = [](const Json&) {
    EXPECT_TRUE(writeFile(documents / "Fox_print.zip", "the pages"));
    parseHandlerPBF->uploadCreatorProjectFile(usersessiondata, "Fox_print.zip", documents / "Fox_print.zip");
  };
  EXPECT_EQ(mia.resultOf(order).substr(0, 5), "ERROR");
  cloud.heal();
  mia.settle(10s);
  EXPECT_EQ(mia.resultOf(order).substr(0, 9), "Thank you");
}

TEST(OlderClients, RefuseCallsWithoutAMessage) {
  Cloud cloud;
  Person kim(cloud, "parsehandler_Kmt");
  kim.run([] {
    startProgressDialog("Please wait");
    Json record;
    EXPECT_FALSE(parseHandlerPBF->loginUser("global.anna", "moonlight", "Editor", record));
    EXPECT_FALSE(parseHandlerPBF->createUser("global.kim", "moonlight", "", "", "Student", "", "", record));
    EXPECT_FALSE(parseHandlerPBF->checkClassActivity({}, "owls", "My_Animal", {}));
    EXPECT_FALSE(parseHandlerPBF->downloadActivityFile({}, "owls", "My_Animal", "a.zip", documents / "a"));
    parseHandlerPBF->ReviewModeRejectBookByEditor({}, "BooksCreated", "x", "");
    EXPECT_TRUE(progressDialogShown());
  });
  EXPECT_EQ(kim.toasts(), Texts{});
  EXPECT_TRUE(kim.printed("ReviewModeRejectBookByEditor: This function can only be called"));
}

TEST(OlderClients, ReplaceTheCallbacksOnlyWhenLoaded) {
  Cloud cloud;
  Person anna(cloud);
  anna.signIn("anna");
  auto ask = [](const Json&) {
    downloadFileNext("anna");
    stopProgressDialog("Hello");
  };
  EXPECT_EQ(anna.resultOf(ask), "Hello");
  EXPECT_FALSE(anna.printed("onGetPublishedBooksQuery"));
  anna.run([] { EXPECT_TRUE(load("parse.parsehandler_quillon")); });
  anna.run([] { startProgressDialog("Please wait"); });
  EXPECT_EQ(anna.messagesOf(ask), "");
  EXPECT_TRUE(anna.printed("stopProgressDialog: action = Hello"));
  EXPECT_TRUE(anna.printed("Done....") || anna.printed("onGetPublishedBooksQuery"));
}

// With the live client, the app shows the promotion's picture with a dark shade behind it and a close button.
// The older client `parsehandler_quillon` only shows the picture.
TEST(OlderClients, ShowThePromotion) {
  Cloud cloud;
  std::ofstream(cloud.folder() + "/web/large.png")
      << pngOf({1560, 1200, std::vector<std::uint32_t>(1560 * 1200)});
  for (auto& line : split(cloud.adminCommand({"list", "Globals"}), "\n"))
    if (!line.empty())
      cloud.adminCommand({"set", "Globals", textAt(Json::parse(line), "objectId"),
                          "promoUrl=" + textAt(cloud.settings(), "webAddress") + "/large.png",
                          "clickUrl=https://a.example"});
  Person anna(cloud);
  auto ask = [](const Json& isOld) {
    const std::string app = "com.tallowin.MintChildrenBook", store = "Win32";
    if (isOld)
      parsehandler_quillon().queryGlobals(app, store);
    else
      parseHandlerPBF->queryGlobals(app, store);
  };
  anna.messagesOf(ask, false);
  anna.touch("glbpromoimg.png");
  EXPECT_EQ(anna.openedAddresses(), Texts{"https://a.example"});
  anna.touch("creator/close.png");
  EXPECT_FALSE(anna.shows("glbpromoimg.png"));
  anna.messagesOf(ask, true);
  EXPECT_TRUE(anna.shows("glbpromoimg.png"));
  EXPECT_FALSE(anna.shows("creator/close.png"));
}

}  // namespace app
