// Accounts: signing up and in, passwords and messages, with the calls that the app's forms make.
#include "app/menu.h"
#include "tests/app/client/person.h"

namespace app {
namespace {

void signUp(const Json& username, const std::string& password = "moonlight") {
  const std::string name = username;
  parseHandlerPBF->createUser(name, password, name + "@example.org", "Kim Lund", "Student", "7-9", "",
                              gAppGlobalData);
}
void signUp(const Json& username) { signUp(username, "moonlight"); }
void signUpAsAnother(const Json& username) { signUp(username, "starlight"); }
void logIn(const Json& in) { parseHandlerPBF->loginUser(in[0], in[1], "Student", gAppGlobalData); }
void logOut(const Json&) { parseHandlerPBF->logoutUser(usersessiondata); }
void changePassword(const Json& in) { parseHandlerPBF->changePasswordUser(usersessiondata, in[0], in[1]); }
void resetPassword(const Json& username) { parseHandlerPBF->resetPasswordUser(username, "Student"); }

const std::string
    wrong = "ERROR - Wrong username/password",
    wrongOld = "ERROR - Your old password is incorrect.",
    refused =
        "ERROR - Failed to sign-in. The user name, the e-mail address or the password is wrong. "
        "Please try again.",
    changed = "Password updated successfully.",
    mailed = "Password reset request sent. Please check your email for the new password.";

}  // namespace

// The tests of this suite run three times: with the client that the app uses (""), and with two older ones.
class AccountsWithEachClient : public testing::TestWithParam<const char*> {};
INSTANTIATE_TEST_SUITE_P(App, AccountsWithEachClient,
                         testing::Values("", "parsehandler_Kmt", "parsehandler_sat_eve"));

TEST_P(AccountsWithEachClient, IndividualUsersSignUpInAndOut) {
  Cloud cloud;
  Person kim(cloud, GetParam());
  EXPECT_EQ(kim.resultOf(signUp, "global.kim"), "Sign-up successful. ");
  EXPECT_EQ(kim.session()["isLoggedIn"], true);
  EXPECT_EQ(kim.resultOf(signUpAsAnother, "global.kim"),
            "ERROR - Username or Email Id already exists. Please try some other username/email");
  EXPECT_EQ(kim.messagesOf(changePassword, {"starlight", "sunshine"}), wrongOld);
  EXPECT_EQ(kim.messagesOf(changePassword, {"moonlight", "sunshine"}), changed);
  EXPECT_EQ(kim.messagesOf(changePassword, {"sunshine", "daylight"}), changed);
  EXPECT_EQ(kim.messagesOf(changePassword, {"daylight", std::string(25, 'x')}),
            "ERROR - The password is too long. Please choose one of up to 24 letters.");

  EXPECT_EQ(kim.resultOf(logOut), "");
  EXPECT_EQ(kim.resultOf([](auto&) { parseHandlerPBF->getSalesStatus(usersessiondata); }),
            "ERROR - Failed to get order status. Please sign in first.");
  kim.start();
  EXPECT_EQ(kim.session()["username"], "kim");
  EXPECT_EQ(kim.session()["isLoggedIn"], false);
  EXPECT_EQ(kim.resultOf(logIn, {"global.kim", "moonlight"}), refused);
  EXPECT_EQ(kim.resultOf(logIn, {"global.kim", "daylight"}), "");
  kim.start();
  EXPECT_EQ(kim.session()["isLoggedIn"], true);

  Person other(cloud);
  EXPECT_EQ(other.resultOf(logIn, {"global.nobody", "daylight"}), wrong);
  EXPECT_EQ(other.resultOf(resetPassword, "global.nobody"),
            "ERROR - Failed to reset the password. Please try later.");
  EXPECT_EQ(other.resultOf(resetPassword, "global.kim"), mailed);
  EXPECT_EQ(other.resultOf(logIn, {"global.kim", "daylight"}), "");
}

TEST(AppAccounts, SignInAfterAChangeOfTheirEmailAddress) {
  Cloud cloud;
  Person kim(cloud);
  kim.resultOf(signUp, "global.kim");
  kim.resultOf(logOut);
  cloud.adminCommand({"set", "_User", "kim", "email=kim@new.example"});
  Person lou(cloud);
  lou.resultOf(signUpAsAnother, "global.lou");
  cloud.adminCommand({"set", "_User", "lou", "email=global.kim@example.org"});  // kim's old address
  for (auto password : {"sunshine", "starlight"})
    EXPECT_EQ(kim.resultOf(logIn, {"global.kim", password}), refused);
  EXPECT_EQ(kim.resultOf(logIn, {"global.kim", "moonlight"}), "");
  EXPECT_EQ(kim.session()["email"], "kim@new.example");
}

TEST_P(AccountsWithEachClient, SchoolAccountsSignUpInAndOut) {
  Cloud cloud;
  Person kim(cloud, GetParam());
  const std::string welcome = *GetParam() ? "" : "User creation and sign-in successful. ";
  EXPECT_EQ(kim.resultOf(signUp, "sch002.kim"), "ERROR - Failed to sign-up. Please check your username.");
  EXPECT_EQ(kim.resultOf(signUp, "sch001.kim"),
            welcome + "Your school first has to confirm that you are a pupil.");
  cloud.adminCommand({"set", "Students1", "sch001.kim", "confirmed:=true"});
  EXPECT_EQ(kim.session()["folder"], "sch001");
  EXPECT_EQ(kim.resultOf(signUpAsAnother, "sch001.kim"),
            "ERROR - Username already exists. Please try some other username");
  EXPECT_EQ(kim.messagesOf(changePassword, {"starlight", "sunshine"}), wrongOld);
  EXPECT_EQ(kim.messagesOf(changePassword, {"moonlight", "sunshine"}), changed);
  EXPECT_EQ(kim.messagesOf(changePassword, {"sunshine", "daylight"}), changed);

  EXPECT_EQ(kim.resultOf(logOut), "");
  EXPECT_EQ(kim.session()["isLoggedIn"], false);
  // The sign-in form puts "global." before every name.
  EXPECT_EQ(kim.resultOf(logIn, {"global.sch001.kim", "sunshine"}), wrong);
  EXPECT_EQ(kim.resultOf(logIn, {"global.sch001.kim", "daylight"}), "");
  EXPECT_EQ(kim.session()["isLoggedIn"], true);
  EXPECT_EQ(kim.resultOf(resetPassword, "global.sch001.kim"), mailed);
}

// The service has created the account or changed its password, but the reply is lost. When the user tries
// again, the app reports success.
TEST(AppAccounts, AreFoundWhenAReplyWasLost) {
  Cloud cloud;
  Person kim(cloud);
  for (auto [name, call] : {std::pair("global.kim", "register"), std::pair("sch001.kim", "create")}) {
    cloud.fail({{.service = "web", .path = call, .how = "cut", .count = 1}});
    EXPECT_EQ(kim.resultOf(signUp, name),
              "ERROR - Failed to sign-up. Please check your Internet connection.");
    EXPECT_NE(kim.resultOf(signUp, name).find("successful"), std::string::npos);
    EXPECT_EQ(kim.session()["isLoggedIn"], true);

    cloud.fail({{.service = "web", .path = "update", .how = "cut", .count = 1}});
    EXPECT_EQ(kim.messagesOf(changePassword, {"moonlight", "sunshine"}).substr(0, 42),
              "ERROR - Failed to change the password. Ple");
    EXPECT_EQ(kim.messagesOf(changePassword, {"moonlight", "sunshine"}), changed);
  }
}

// When an account is renamed, the folders on the user's tablet still have the old name. After the next
// sign-in the app moves the books to the new name.
TEST(AppAccounts, KeepTheirBooksWhenTheyAreRenamed) {
  Cloud cloud;
  Person anna(cloud);
  anna.signIn("anna");
  anna.write("documents/Project/anna/Fox/Fox.xml", "her book");
  anna.write("documents/anna_content_org_basic/My_Day/Owl/Owl.xml", "from a tutorial");
  anna.write("documents/anna_msgFromUser.txt", "her letter");
  anna.write("documents/anna_b_userdata.cfg", "her sister");
  anna.write("documents/anna_b_owls/content_org.xml", "her sister's");
  anna.run([] {
    EXPECT_TRUE(
        StorymintGlobalDb.run("INSERT INTO CreatedBooksStats (title, field1) VALUES ('Fox', 'anna')"));
  });
  cloud.adminCommand({"set", "_User", "anna", "username=annabel"});
  anna.resultOf([](auto&) { parseHandlerPBF->getSalesStatus(usersessiondata); });
  EXPECT_EQ(anna.alerts(),
            Texts{"You have been signed out. This happens when a name or a password is changed."});
  anna.pressAlert("OK");
  anna.resultOf(logIn, {"global.annabel", cloud.password("anna")});
  anna.start();
  EXPECT_EQ(anna.read("documents/Project/annabel/Fox/Fox.xml"), "her book");
  EXPECT_EQ(anna.read("documents/annabel_content_org_basic/My_Day/Owl/Owl.xml"), "from a tutorial");
  EXPECT_EQ(anna.read("documents/annabel_msgFromUser.txt"), "her letter");
  EXPECT_EQ(anna.read("documents/anna_b_owls/content_org.xml"), "her sister's");
  anna.run([] {
    EXPECT_EQ(StorymintGlobalDb.rows("SELECT ID FROM CreatedBooksStats WHERE field1 = 'annabel'").size(), 1u);
  });
}

// The service ends all other sessions when a password changes.
TEST(AppAccounts, NoticeThatTheirPasswordWasChangedElsewhere) {
  Cloud cloud;
  for (const std::string name : {"global.kim", "sch001.kim"}) {
    Person kim(cloud), tablet(cloud);
    kim.resultOf(signUp, name);
    tablet.resultOf(logIn, {name, "moonlight"});
    EXPECT_EQ(kim.messagesOf(changePassword, {"moonlight", "sunshine"}), changed);
    EXPECT_EQ(tablet.messagesOf(changePassword, {"sunshine", "daylight"}), changed);

    EXPECT_EQ(kim.resultOf([](auto&) { parseHandlerPBF->getSalesStatus(usersessiondata); }),
              "ERROR - Failed to get order status. Please sign in first.");
    EXPECT_EQ(kim.alerts(),
              Texts{"You have been signed out. This happens when a name or a password is changed."});
    EXPECT_EQ(kim.session()["isLoggedIn"], false);
    kim.pressAlert("OK");
    EXPECT_TRUE(kim.shows("Please solve this."));
    kim.start();
    EXPECT_EQ(kim.session()["isLoggedIn"], false);
  }
}

TEST(AppAccounts, NoticeANewPasswordByARequestToTheStorage) {
  Cloud cloud;
  Person mia(cloud);
  mia.signIn("sch001.mia");
  cloud.adminCommand({"set", "Students1", "sch001.mia", "password=sunshine"});
  mia.resultOf([](auto&) {
    parseHandlerPBF->checkTeacherFeedbackForActivity(usersessiondata, "owls", "lion", "sch001.mia.zip",
                                                     "none");
  });
  EXPECT_EQ(mia.alerts(),
            Texts{"You have been signed out. This happens when a name or a password is changed."});
  EXPECT_EQ(mia.session()["isLoggedIn"], false);
}

// If the disk is full, the app can't remove the ended session from the user's file. It must not load this
// session again: the services would reject it again, and the message would appear a second time.
TEST(AppAccounts, NoticeANewPasswordOnceIfTheDiskIsFull) {
  Cloud cloud;
  Person tim(cloud);
  tim.signIn("sch001.tim");
  tim.run([] { goTo("classrooms"); });
  tim.settle(1s);
  cloud.adminCommand({"set", "Students1", "sch001.tim", "password=sunshine"});
  tim.fillDiskAtOperation(1);
  tim.run([] { parseHandlerPBF->getSalesStatus(usersessiondata); });
  tim.settle();
  EXPECT_EQ(tim.alerts().size(), 1u);
}

TEST(AppAccounts, StaySignedInWhenTheButtonIsTouchedTwice) {
  Cloud cloud;
  Person kim(cloud);
  kim.resultOf(signUp, "sch001.kim");
  EXPECT_EQ(kim.messagesOf([](auto&) {
    for (int touch = 0; touch < 2; ++touch) changePassword({"moonlight", "sunshine"});
  }),
            "Please wait.. | " + changed);
  EXPECT_EQ(kim.session()["isLoggedIn"], true);
}

TEST(AppAccounts, ShowTheirMessageOnceOnEachTablet) {
  Cloud cloud;
  Person first(cloud), second(cloud);
  first.resultOf(signUp, "global.kim");
  cloud.adminCommand({"set", "_User", "kim", "msg2user=Hello Kim"});
  second.resultOf(signUp, "global.lou");
  second.resultOf(logIn, {"global.kim", "moonlight"});
  for (bool isNews : {true, false}) {
    second.start();
    second.settle();
    second.run([] { menu::refreshSession(); });
    EXPECT_EQ(second.shows("creator/notify.png"), isNews);
    second.run([] { parseHandlerPBF->writeUserComments("", "seen"); });
  }
}

// Requests that are pending at the sign-out must not change anything for the next user.
TEST(AppAccounts, GetOnlyTheirOwnReplies) {
  Cloud cloud;
  Person tablet(cloud);
  tablet.resultOf(signUp, "global.lou");
  const Json lou = tablet.session();
  tablet.resultOf(signUp, "global.kim");
  cloud.adminCommand({"set", "_User", "kim", "msg2user=Hello Kim"});
  tablet.messagesOf([](auto&) {
    parseHandlerPBF->changePasswordUser(usersessiondata, "moonlight", "sunshine");
    parseHandlerPBF->getMsg2UserSinceLast(usersessiondata, "updatedAt", "2024-03-05T09:07:02.0000");
    gAppGlobalData["lastloggedinuser"] = "lou";
    parseHandlerPBF->saveAppGlobalData(gAppGlobalData);
    menu::refreshSession();
  });
  EXPECT_EQ(tablet.session(), lou);
  EXPECT_EQ(tablet.run([](const Json&) -> Json { return *parseHandlerPBF->getUserCommentsParams("msg"); }),
            "");

  tablet.resultOf(logIn, {"global.kim", "sunshine"});
  tablet.messagesOf([](auto&) {
    parseHandlerPBF->changePasswordUser(usersessiondata, "sunshine", "daylight");
    parseHandlerPBF->logoutUser(usersessiondata);
  });
  tablet.start();
  EXPECT_EQ(tablet.session()["isLoggedIn"], false);
}

TEST(AppAccounts, RefuseInvalidNamesAndPasswords) {
  Cloud cloud;
  Person kim(cloud);
  // Every request fails with this error. So the app's message shows whether it has sent a request.
  cloud.fail({{.service = "web", .how = "503"}});
  const std::string sent = "ERROR - Failed to sign-in. Error = Server Error - Check Logs Please try again.",
                    seventeen(17, 'k');
  const std::tuple<std::string, std::string, std::string> logins[] = {
      {"global." + seventeen, "moonlight", sent},
      {"global." + seventeen + "k", "moonlight", wrong},
      {"global_kim", "moonlight", wrong},
      {"kim", "moonlight", wrong},
      {"global.kim", std::string(25, 'x'), wrong}};
  for (auto& [username, password, message] : logins)
    EXPECT_EQ(kim.resultOf(logIn, {username, password}), message) << username;
  for (auto username : {"kim", "KIM", "global_kim", "global.kkkkkkkkkkkkkkkkkk"})
    EXPECT_EQ(kim.resultOf(signUp, username).substr(0, 8), "ERROR - ") << username;
  for (auto username : {"global.little.fox", "global.a/b", "global...", "global.anna "})
    EXPECT_EQ(kim.resultOf(signUp, username), "ERROR - Username can only have alphabets and numbers.")
        << username;
  EXPECT_EQ(kim.resultOf(logOut), "ERROR - Nobody is signed in.");
  cloud.heal();
  EXPECT_EQ(kim.resultOf(signUp, "global.offline"),
            "ERROR - Failed to sign-up. This user name can't be used.");
}

TEST(AppAccounts, StoreTheirRecordsEncrypted) {
  Cloud cloud;
  Person ada(cloud);
  ada.resultOf(signUp, "global.ada");
  const std::string file = "documents/ada_userdata.cfg", stored = ada.read(file);
  EXPECT_EQ(stored.find("username"), stored.npos);
  ada.write(file, stored.substr(9));
  ada.start();
  EXPECT_EQ(ada.session()["isLoggedIn"], false);
  EXPECT_TRUE(ada.printed("Can't read the record in ada_userdata.cfg"));
  ada.write(file, stored);
  ada.start();
  EXPECT_EQ(ada.session()["isLoggedIn"], true);
}

TEST(AppAccounts, ExchangeMessagesWithTheService) {
  Cloud cloud;
  Person lou(cloud);
  lou.resultOf(signUp, "global.lou");
  cloud.adminCommand({"set", "_User", "lou", "msg2user=It is here/nHello"});
  lou.messagesOf([](auto&) {
    parseHandlerPBF->getMsg2UserSinceLast(usersessiondata, "updatedAt", "2024-03-05T09:07:02.0000");
  });
  auto message = [](const Json&) -> Json {
    return *parseHandlerPBF->getUserCommentsParams("msg") + *parseHandlerPBF->getUserCommentsParams("status");
  };
  EXPECT_EQ(lou.run(message), "It is here/nHellofalse");
  lou.run([] { parseHandlerPBF->writeUserComments("", "seen"); });
  EXPECT_EQ(lou.run(message), "It is here/nHellotrue");
  EXPECT_EQ(lou.messagesOf([](auto&) { parseHandlerPBF->putMsgFromUser(usersessiondata, "It's fun!"); })
                .substr(0, 37),
            "Thank you for sharing your feedback t");
  EXPECT_NE(cloud.adminCommand({"show", "_User", "lou"}).find("It's fun!"), std::string::npos);

  // The app sends all messages of the user as one text. If it is too long, the oldest ones are left out. If
  // the last message alone is too long, nothing is sent.
  const std::string end = "\r\n\r\n\r\n";
  auto send = [](const Json& text) { parseHandlerPBF->putMsgFromUser(usersessiondata, text); };
  EXPECT_EQ(lou.messagesOf(send, std::string(70'000, 'a') + end + "The latest" + end).substr(0, 9),
            "Thank you");
  EXPECT_EQ(Json::parse(cloud.adminCommand({"show", "_User", "lou"}))["msgfromuser"], "The latest" + end);
  EXPECT_EQ(lou.messagesOf(send, "From another tablet" + end).substr(0, 9), "Thank you");
  EXPECT_EQ(lou.messagesOf(send, "The latest" + end + "One more" + end).substr(0, 9), "Thank you");
  EXPECT_EQ(Json::parse(cloud.adminCommand({"show", "_User", "lou"}))["msgfromuser"],
            "From another tablet" + end + "The latest" + end + "One more" + end);
  EXPECT_EQ(lou.messagesOf(send, std::string(70'000, 'a') + end),
            "Your message is too long. Please send it in several parts.");

  auto registerSchool = [](const Json& school) { parseHandlerPBF->registerSchool(school); };
  const Json school{{"fullname", "Hill School"},
                    {"location", "Bern"},
                    {"adminname", "Ida"},
                    {"adminemail", "ida@example.org"}};
  EXPECT_EQ(lou.resultOf(registerSchool, school), "");
  EXPECT_EQ(lou.resultOf(registerSchool, school).substr(0, 42), "ERROR - You have already submitted a sign-");
  EXPECT_EQ(lou.resultOf(registerSchool, Json::object()).substr(0, 8), "ERROR - ");

  // Only the user who has written the message is thanked.
  EXPECT_EQ(lou.messagesOf([](auto&) {
    parseHandlerPBF->putMsgFromUser(usersessiondata, "Bye!");
    usersessiondata["username"] = "ben";
  }),
            "");
}

}  // namespace app
