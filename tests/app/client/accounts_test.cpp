#include "tests/app/client/devices.h"

namespace app {

class AppAccounts : public Devices {
 protected:
  std::string signUp(const std::string& username, const std::string& password = "moonlight") {
    return ends([&] {
      parseHandlerPBF->createUser(username, password, username + "@example.org", "Kim Lund", "Student", "",
                                  "", gAppGlobalData);
    });
  }
  std::string logIn(const std::string& username, const std::string& password) {
    return ends([&] { parseHandlerPBF->loginUser(username, password, "Student", gAppGlobalData); });
  }
  std::string logOut() {
    return ends([] { parseHandlerPBF->logoutUser(usersessiondata); });
  }
  std::string change(const std::string& from, const std::string& to) {
    return says([&] { parseHandlerPBF->changePasswordUser(usersessiondata, from, to); });
  }
  std::string reset(const std::string& username) {
    return ends([&] { parseHandlerPBF->resetPasswordUser(username, "Student"); });
  }
  static bool isIn() { return isTrue(usersessiondata, "isLoggedIn"); }

  const std::string wrong = "ERROR - Wrong username/password",
                    refused =
                        "ERROR - Failed to sign-in. The user name, the e-mail address or the password is "
                        "wrong. Please try again.",
                    changed = "Password updated successfully.",
                    wrongOld = "ERROR - Your old password is incorrect.";
};

TEST_F(AppAccounts, OfIndividualUsers) {
  use("tablet");
  EXPECT_EQ(signUp("global.kim"), "Sign-up successful. ");
  EXPECT_TRUE(isIn());
  EXPECT_EQ(signUp("global.kim"),
            "ERROR - Username or Email Id already exists. Please try some other username/email");
  EXPECT_EQ(change("starlight", "sunshine"), wrongOld);
  EXPECT_EQ(change("moonlight", "sunshine"), changed);
  EXPECT_EQ(change("sunshine", "daylight"), changed);
  EXPECT_EQ(logOut(), "");
  EXPECT_FALSE(isIn());
  EXPECT_EQ(gAppGlobalData["lastloggedinuser"], "kim");
  use("tablet");  // the next start doesn't sign in by itself
  EXPECT_FALSE(isIn());
  EXPECT_EQ(logIn("global.kim", "moonlight"), refused);
  EXPECT_EQ(logIn("global.kim", "daylight"), "");
  EXPECT_TRUE(isIn());

  use("other tablet");
  EXPECT_EQ(logIn("global.nobody", "daylight"), wrong);
  EXPECT_EQ(reset("global.kim"),
            "Password reset request sent. Please check your email for the new password.");
  EXPECT_EQ(reset("global.nobody"), "ERROR - Failed to reset the password. Please try later.");
  EXPECT_EQ(logIn("global.kim", "daylight"), "");
}

TEST_F(AppAccounts, OfASchool) {
  use("tablet");
  EXPECT_EQ(signUp("sch001.kim"), "User creation and sign-in successful.");
  EXPECT_EQ(textAt(usersessiondata, "folder"), "sch001");
  EXPECT_EQ(signUp("sch001.kim"), "ERROR - Username already exists. Please try some other username");
  EXPECT_EQ(signUp("sch002.kim"), "ERROR - Failed to sign-up. Please check your username.");
  EXPECT_EQ(change("starlight", "sunshine"), wrongOld);
  EXPECT_EQ(change("moonlight", "sunshine"), changed);
  EXPECT_EQ(change("sunshine", "daylight"), changed);
  EXPECT_EQ(logOut(), "");
  EXPECT_FALSE(isIn());
  EXPECT_EQ(logIn("global.sch001.kim", "sunshine"), wrong);  // as the overlay passes it on
  EXPECT_EQ(logIn("global.sch001.kim", "daylight"), "");
  EXPECT_TRUE(isIn());
  EXPECT_EQ(reset("global.sch001.kim"),
            "Password reset request sent. Please check your email for the new password.");
}

TEST_F(AppAccounts, RefuseWhatCannotBe) {
  use("tablet");
  const std::string seventeen(17, 'k');
  cloud->fail({{.service = "web", .how = "503"}});  // tells whether anything was sent
  const std::string sent = "ERROR - Failed to sign-in. Error = Server Error - Check Logs Please try again.";
  const std::pair<std::string, std::string> logins[] = {{"global." + seventeen, sent},
                                                        {"global." + seventeen + "k", wrong},
                                                        {"kim", wrong},
                                                        {"global_kim", wrong}};
  for (auto& [username, message] : logins) EXPECT_EQ(logIn(username, "moonlight"), message) << username;
  EXPECT_EQ(logIn("global.kim", std::string(25, 'x')), wrong);
  for (auto username : {"kim", "KIM", "global_kim", "global.kkkkkkkkkkkkkkkkkk"})
    EXPECT_EQ(signUp(username).substr(0, 8), "ERROR - ") << username;
  EXPECT_EQ(ends([] { parseHandlerPBF->logoutUser(Json::object()); }), "ERROR - Nobody is signed in.");
}

TEST_F(AppAccounts, KeepTheirRecordsInCipher) {
  use("tablet");
  EXPECT_EQ(usersessiondata["userrole"], "Student");
  EXPECT_EQ(listFolder(documents / ""), std::vector<std::string>{"appglobal_online.cfg"});
  EXPECT_EQ(gAppGlobalData["globalsAndBgAdPollFreqLastQueryTime"], 21600);

  gAppGlobalData["globalsAndBgAdPollFreq"] = "";
  parseHandlerPBF->queryGlobals("com.tallowin.MintChildrenBook", "PlayStore");
  finishWork();
  EXPECT_EQ(parseHandlerPBF->loadAppGlobalData()->at("globalsAndBgAdPollFreq"), 360);

  signUp("global.ada");
  auto stored = readFile(documents / "ada_userdata.cfg").value_or("");
  EXPECT_EQ(stored.find("ada"), stored.npos);
  ASSERT_TRUE(writeFile(documents / "ada_userdata.cfg", stored.substr(9)));
  use("tablet");
  EXPECT_FALSE(isIn());
}

TEST_F(AppAccounts, ExchangeMessagesWithTheService) {
  use("tablet");
  signUp("global.lou");
  EXPECT_FALSE(parseHandlerPBF->getUserCommentsParams("status"));
  cloud->desk({"set", "_User", "lou", "msg2user=It is here/nHello"});
  EXPECT_TRUE(
      parseHandlerPBF->getMsg2UserSinceLast(usersessiondata, "updatedAt", "2024-03-05T09:07:02.0000"));
  finishWork();
  EXPECT_EQ(parseHandlerPBF->getUserCommentsParams("msg"), "It is here/nHello");
  EXPECT_EQ(parseHandlerPBF->getUserCommentsParams("status"), "false");
  parseHandlerPBF->writeUserComments("", "seen");
  EXPECT_EQ(parseHandlerPBF->getUserCommentsParams("status"), "true");

  EXPECT_EQ(says([] { parseHandlerPBF->putMsgFromUser(usersessiondata, "Thank you!"); }).substr(0, 37),
            "Thank you for sharing your feedback t");
  EXPECT_NE(cloud->desk({"show", "_User", "lou"}).find("Thank you!"), std::string::npos);

  const Json school{{"fullname", "Hill School"},
                    {"location", "Bern"},
                    {"adminname", "Ida"},
                    {"adminemail", "ida@example.org"}};
  EXPECT_EQ(ends([&] { parseHandlerPBF->registerSchool(school); }), "");
  EXPECT_EQ(ends([&] { parseHandlerPBF->registerSchool(school); }).substr(0, 42),
            "ERROR - You have already submitted a sign-");
  EXPECT_EQ(ends([&] { parseHandlerPBF->registerSchool(Json::object()); }).substr(0, 8), "ERROR - ");
}

}  // namespace app
