// The pages for accounts: sign-up, sign-in, passwords and messages.
#include <QCoreApplication>
#include <QInputMethodQueryEvent>

#include "app/controls/overlay.h"
#include "app/dialogs.h"
#include "app/main.h"
#include "app/menu.h"
#include "app/parentalGate.h"
#include "app/parse/parsehandler.h"
#include "app/progress.h"
#include "app/registration_handler.h"
#include "engine/text/typing.h"
#include "tests/app/sign_in.h"
#include "tests/support/cloud.h"

using namespace engine;

namespace {

using app::newestToast;

const std::string pictures = "assets/registration/";

void signUp(App& app) {
  app.run(app::registration_handler::showSignUpPage);
  for (auto typed : {"Anna Smith", "anna.smith@example.org", "annasmith", "sunshine"}) {
    app.key("tab");
    app.type(typed);
  }
  app.touch(pictures + "signup.png");
  app.settle();
}

}  // namespace

TEST(AccountPages, AChildSignsUpWritesChangesThePasswordAndComesBackAWeekLater) {
  Cloud cloud;
  App app({.cloud = &cloud});
  signUp(app);
  EXPECT_EQ(newestToast(app), "Sign-up successful. ");
  EXPECT_FALSE(app.find(pictures + "register_page.png"));
  EXPECT_TRUE(app.shows("annasmith"));

  // A message to the service, and the reply.
  app.touch(pictures + "user_icon.png");
  app.touch("assets/contact_us.png");
  app.touch("creator/submit_button.png");
  EXPECT_EQ(newestToast(app), "Please enter your message.");
  app.fill("Enter Feedback here", "I like the fox");
  app.touch("creator/submit_button.png");
  app.settle();
  EXPECT_TRUE(app.read("documents/msgFromUser.txt").ends_with(":-\r\nI like the fox\r\n\r\n\r\n"));
  EXPECT_FALSE(app.find("Your Feedback: "));
  EXPECT_NE(cloud.adminCommand({"list", "_User", "username=annasmith"}).find("I like the fox"),
            std::string::npos);
  cloud.adminCommand({"set", "_User", "annasmith", "msg2user=Thank you!/nThe fox"});

  // A new password: first with a wrong old one.
  app.touch(pictures + "change_password.png");
  for (auto old : {"moonshine", "sunshine"}) {
    app.fill("Old password", old);
    app.fill("New password", "starlight");
    app.fill("Confirm password", "starlight");
    app.touch(pictures + "change_password.png");
    app.settle();
    EXPECT_EQ(newestToast(app), old == "sunshine"s ? "Password updated successfully."
                                                   : "ERROR - Your old password is incorrect.");
    app.advance(5s);
  }
  EXPECT_FALSE(app.find("Old password"));

  // Eight days later the child is still signed in, and the reply has arrived.
  app.end();
  App later({.cloud = &cloud, .clock = 1'709'629'622 + 8 * 86400, .folder = app.folder()});
  later.settle();
  later.run([] { app::menu::refreshSession(); });
  EXPECT_TRUE(later.shows("annasmith"));
  EXPECT_TRUE(later.shows("creator/notify.png"));
  later.touch(pictures + "user_icon.png");
  EXPECT_TRUE(later.shows("Thank you!"));
  EXPECT_TRUE(later.shows("The fox"));
  EXPECT_FALSE(later.find("creator/notify.png"));

  // Signs out and in again, with a wrong password first.
  later.touch(pictures + "signout.png");
  later.settle();
  EXPECT_TRUE(later.shows(pictures + "signin.png"));
  later.run(app::registration_handler::showSignInPage);
  EXPECT_EQ(later.find("Username").text, "annasmith");
  for (auto password : {"sunshine", "starlight"}) {
    later.fill("Password", password);
    later.touch(pictures + "signin.png");
    later.settle();
    EXPECT_EQ(later.shows("Password"), password == "sunshine"s);
  }
  EXPECT_TRUE(later.shows("annasmith"));
}

TEST(AccountPages, EachFieldOfTheSignUpIsTestedInTurn) {
  App app;
  app.run(app::registration_handler::showSignUpPage);
  struct Case {
    const char *field, *text, *message;
  } cases[] = {{nullptr, "", "ERROR - Full name cannot be empty."},
               {"Full Name", "Anna; DROP", "ERROR - Full name cannot contain special characters."},
               {"Full Name", "Anna", "ERROR - Email cannot be empty."},
               {"Email address", "anna@example.c", "ERROR - Email is not valid"},
               {"Email address", "to anna@example.org, please", "ERROR - Username cannot be empty."},
               {"Username", "anna_1", "ERROR - Username can only have alphabets and numbers."},
               {"Username", "anna1", "ERROR - Password cannot be empty."}};
  for (auto& [field, text, message] : cases) {
    if (field) app.fill(field, text);
    app.touch(pictures + "signup.png");
    EXPECT_EQ(newestToast(app), message);
    app.advance(3s);
  }
  app.fill("Password", "x");
  app.key("enter");  // only hides the keyboard
  app.settle();
  EXPECT_FALSE(app.shows("Signing up ...."));
  app.touch("Reader/assets/close_button.png");
  EXPECT_FALSE(app.find("Username"));
}

TEST(AccountPages, ShowAnErrorIfTheServiceDoesNotReply) {
  Cloud cloud(Cloud::empty);
  App app({.cloud = &cloud});
  cloud.stop();
  signUp(app);
  EXPECT_EQ(newestToast(app), "ERROR - Failed to sign-up. Please check your Internet connection.");
  EXPECT_FALSE(app.shows("Signing up ...."));
  EXPECT_EQ(app.find("Username").text, "annasmith");
}

TEST(AccountPages, APasswordCanBeResetByEmailAddress) {
  Cloud cloud(Cloud::empty);
  App app({.cloud = &cloud, .settings = {{"localServices", "true"}}});
  signUp(app);
  app.run(app::registration_handler::showSignInPage);
  app.touch(pictures + "reset_password.png");
  app.fill("Username", "anna.smith@example.org");
  app.touch(pictures + "reset_password.png");
  app.settle();
  EXPECT_EQ(newestToast(app), "Password reset request sent. Please check your email for the new password.");
  ASSERT_EQ(app.alerts().size(), 1u) << "at home there is no mail server";
  EXPECT_TRUE(app.alerts()[0].ends_with("/services/outbox"));
}

TEST(AccountPages, DisableAutomaticCapitalsInUsernames) {
  App app;
  void (*const pages[])() = {
      app::registration_handler::showSignInPage, app::registration_handler::showSignUpPage,
      [] { app::readerDialogs.showLoginPage(); }, [] { app::creatorDialogs.showRegistrationPage(); }};
  for (auto open : pages) {
    app.run(open);
    app.touch("Username");
    EXPECT_TRUE(app.run([] {
      QInputMethodQueryEvent asked(Qt::ImHints);
      QCoreApplication::sendEvent(typingTarget(), &asked);
      app::closeOverlays();
      return bool(asked.value(Qt::ImHints).toInt() & Qt::ImhNoAutoUppercase);
    }));
  }
}

TEST(AccountPages, ReturnHidesTheKeyboardAtTheParentalGate) {
  App app;
  app.run([] { app::creatorGate.initialize("MainRegistration"); });
  app.touch(565, 344);
  EXPECT_TRUE(app.run([] { return typingTarget() != nullptr; }));
  app.key("enter");
  EXPECT_TRUE(app.run([] { return typingTarget() == nullptr; }));
}

TEST(AccountPages, ASchoolAccountCannotSendMessages) {
  App app;
  app.run([] {
    app::usersessiondata = {{"username", "sch001.tom"},
                            {"isGlobalUser", false},
                            {"isLoggedIn", true},
                            {"userrole", "Teacher"},
                            {"schoolObjectId", "abc123"}};
    app::registration_handler::showUserInfoPage();
  });
  app.touch("assets/clipboard_copy.png");
  EXPECT_EQ(app.clipboard(), "abc123");
  app.touch("assets/contact_us.png");
  app.type("Hello");
  app.touch("creator/submit_button.png");
  EXPECT_NE(newestToast(app).find("individual account"), std::string::npos);
  app.touch("creator/submit_button.png");  // another attempt is possible
  EXPECT_TRUE(app.read("documents/msgFromUser.txt").ends_with("Hello\r\n\r\n\r\n"));
}

TEST(AccountPages, AnUnsentMessageIsRestored) {
  Cloud cloud(Cloud::empty);
  App app({.cloud = &cloud});
  signUp(app);
  app.touch(pictures + "user_icon.png");
  app.touch("assets/contact_us.png");
  app.type("The fox is lovely");
  cloud.fail({{.service = "web", .path = "updateuser", .how = "refused"}});
  app.touch("creator/submit_button.png");
  app.settle();
  EXPECT_EQ(newestToast(app), "Error: Network Error. Please try again later...");

  cloud.heal();
  app.touch("creator/close.png");
  app.touch("assets/contact_us.png");
  app.touch("creator/submit_button.png");
  app.settle();
  EXPECT_FALSE(app.find("Your Feedback: "));
  const std::string file = app.read("documents/msgFromUser.txt"),
                    entry = ":-\r\nThe fox is lovely\r\n\r\n\r\n";
  EXPECT_TRUE(file.ends_with(entry));
  EXPECT_EQ(file.find(entry), file.rfind(entry)) << "the message is stored twice";
  app.touch("assets/contact_us.png");
  EXPECT_EQ(app.find("Enter Feedback here").text, "");
}

TEST(AccountPages, AccountsHaveSeparateMessages) {
  Cloud cloud(Cloud::empty);
  App app({.cloud = &cloud});
  auto sendMessage = [&](const std::string& message) {
    app.touch(pictures + "user_icon.png");
    app.touch("assets/contact_us.png");
    app.type(message);
    app.touch("creator/submit_button.png");
    app.settle();
    app.touch(pictures + "signout.png");
    app.settle();
  };
  for (std::string name : {"annasmith", "bensmith", "annasmith"}) {
    app.run(
        [](std::string name) {
          app::startProgressDialog("Signing up ....");
          app::parseHandlerPBF->createUser("global." + name, "sunshine", name + "@example.org", name,
                                           "Student", "", "", app::gAppGlobalData);
        },
        name);
    app.settle();
    sendMessage(name == "bensmith" ? "More dragons!" : "I like the fox");
  }
  const std::string annas = cloud.adminCommand({"list", "_User", "username=annasmith"}),
                    bens = cloud.adminCommand({"list", "_User", "username=bensmith"});
  EXPECT_NE(annas.find("fox"), annas.rfind("fox")) << "both of her messages are sent";
  EXPECT_EQ(annas.find("dragons"), annas.npos);
  EXPECT_NE(bens.find("dragons"), bens.npos);
  EXPECT_EQ(bens.find("fox"), bens.npos);
}

// In older versions of the app, all accounts of a device shared one message file.
TEST(AccountPages, AnOldMessageFileIsContinuedIfThereIsOnlyOneAccount) {
  for (bool isOnly : {true, false}) {
    App app;
    app.write("documents/msgFromUser.txt", "begun\r\n\r\n\r\nI like the fox\r\n\r\n\r\n");
    if (!isOnly) app.write("documents/ben_userdata.cfg", "");
    app::signIn(app);
    app.touch(pictures + "user_icon.png");
    app.touch("assets/contact_us.png");
    app.type("Hello");
    app.touch("creator/submit_button.png");
    const std::string messages =
        app.read(isOnly ? "documents/msgFromUser.txt" : "documents/anna_msgFromUser.txt");
    EXPECT_NE(messages.find("Hello"), messages.npos);
    EXPECT_EQ(messages.find("fox") != messages.npos, isOnly);
  }
}

TEST(AccountPages, TheDesktopsReferralCodeIsCopiedByKeyboard) {
  App app({.beforeStart = [] { app::deviceName = "Win32"; }});
  app.run([] {
    app::usersessiondata = {{"username", "sch001.tom"},
                            {"isGlobalUser", false},
                            {"userrole", "Teacher"},
                            {"schoolObjectId", "2qhDKlsiNbGfSPPn"}};
    app::registration_handler::showUserInfoPage();
  });
  // The text field handles Ctrl+C, since its text is selected.
  EXPECT_TRUE(app.run([] { return typeKey({.name = "c", .control = true}, ""); }));
  app.key("escape");
  EXPECT_FALSE(app.find(pictures + "user_info_page.png"));
}

TEST(AccountPages, OrdersShowTheirStateAndNotes) {
  App app;
  app.run([] {
    app::startProgressDialog("Fetching your order(s) status ...");
    app::stopProgressDialog(
        "SalesQuerySuccess",
        {.payload = {{{"activityname", "My first book"}, {"status", "NewRequest"}, {"msg2user", ""}},
                     {{"activityname", "A book with a title so long that it takes two lines"},
                      {"status", "Completed"},
                      {"msg2user", "Printed/nand sent"}}}});
  });
  app.touch("NewRequest");
  EXPECT_EQ(app.alerts(), Texts{"Please wait till we update you with the status of your order."});
  app.pressAlert("OK");
  app.touch("Completed");
  EXPECT_EQ(app.alerts(), Texts{"Printed\nand sent\n"});
}

TEST(AccountPages, AnUpgradeAsksForANewPasswordAndAnAge) {
  App app;
  app.run([] { app::registration_handler::showChangePasswordPageForUpgrade("anna"); });
  app.fill("New Password", "starlight");
  app.fill("Confirm Password", "starlight");
  app.touch("Reader/assets/ok_button.png");
  EXPECT_EQ(newestToast(app), "ERROR - Please select child's age group from the drop-down.");
  app.touch("Select Age");
  app.touch("Less than 9");
  EXPECT_TRUE(app.shows("Less than 9"));
  EXPECT_FALSE(app.shows("Less than 6"));
  app.advance(3s);
  app.touch("Reader/assets/ok_button.png");
  app.settle();
  EXPECT_EQ(newestToast(app), "Error: Please check your Internet connection...");
  EXPECT_TRUE(app.shows("New Password"));
}

TEST(Dialogs, HaveDifferentFieldsInTheReaderAndTheCreator) {
  App app;
  app.run([] {
    app::registrationCreator = &app::creatorDialogs;
    app::creatorDialogs.showRegistrationPage();
  });
  app.fill("E-mail", "anna@example.org");
  app.key("enter");
  app.type("anna");
  EXPECT_EQ(app.find("Username").text, "anna");
  app.fill("Child's age", "7");
  app.touch("creator/assets/registration/signup_button.png");
  EXPECT_EQ(newestToast(app), "Please enter fullname");
  app.touch("creator/assets/close_button.png");

  app.run([] {
    app::registration = &app::readerDialogs;
    app::readerDialogs.showOffersPage();
  });
  for (bool byKey : {false, true}) {
    app.touch("Reader/assets/registration/login_button1.png");
    byKey ? app.key("escape") : app.touch("Reader/assets/cancel_button.png");
    EXPECT_FALSE(app.find("Reader/assets/cancel_button.png"));
    EXPECT_TRUE(app.shows("Reader/assets/registration/features_page.png"));
  }
}

// The labels are part of the pictures, which are the same on all builds.
TEST(Dialogs, HaveTheirFieldsNextToTheLabelsOnEveryBuild) {
  App tablet, desktop({.beforeStart = [] { app::deviceName = "Win32"; }});
  for (auto show :
       {+[] { app::readerDialogs.showRegistrationPage(); },
        +[] { app::creatorDialogs.showRegistrationPage(); }, +[] { app::readerDialogs.showLoginPage(); }}) {
    tablet.run(show);
    desktop.run(show);
    for (auto field : {"E-mail", "Username", "Password", "Confirm password"})
      EXPECT_EQ(tablet.find(field).y, desktop.find(field).y) << field;
  }
}

TEST(Dialogs, CloseWhenTheServiceHasSucceeded) {
  struct Page {
    void (*show)();
    Texts typed;
    const char *button, *message;
  } pages[] = {{[] { app::creatorDialogs.showRegistrationPage(); },
                {" ben@example.org ", "Ben", "7", "benny", "sunshine", "sunshine"},
                "creator/assets/registration/signup_button.png",
                "Sign-up successful. "},
               {[] { app::readerDialogs.showLoginPage(); },
                {"benny", "sunshine"},
                "Reader/assets/registration/login_button.png",
                ""},
               {[] { app::readerDialogs.showResetPasswordPage(); },
                {"My address: ben@example.org "},
                "Reader/assets/ok_button.png",
                "Password reset request sent. Please check your email for the new password."}};
  Cloud cloud;
  App app({.cloud = &cloud});
  for (auto& page : pages) {
    // The offers page stays open below the other pages until the user signs in.
    app.run([] { app::readerDialogs.showOffersPage(); });
    app.run(page.show);
    for (auto& text : page.typed) {
      app.key("tab");
      app.type(text);
    }
    app.touch(page.button);
    app.settle();
    EXPECT_EQ(newestToast(app), page.message);
    EXPECT_FALSE(app.find(page.button));
    const bool isSignedIn = page.typed.size() > 1;
    EXPECT_NE(app.shows("Reader/assets/registration/features_page.png"), isSignedIn);
    app.advance(7s);
  }
  EXPECT_TRUE(app.shows("benny"));
  EXPECT_NE(cloud.adminCommand({"list", "_User", "username=benny"}).find("7-9"), std::string::npos);
}

TEST(Dialogs, StoreThatABookWasRated) {
  App app;
  app.run([] {
    app::bookObjectId = "book1";
    app::StorymintGlobalDb.run("INSERT INTO MyLibrary (objectId) VALUES ('book1')");
    app::readerDialogs.showRatingPage();
  });
  app.touch("Reader/assets/registration/rate.png");
  EXPECT_EQ(newestToast(app), "Please select the stars to rate this book.");
  app.touch(608, 330);
  app.touch(416, 330);
  int filled = 0;
  for (auto& star : app.findAll("Reader/assets/star.png")) filled += star.visible;
  EXPECT_EQ(filled, 2);
  app.touch("Reader/assets/registration/rate.png");
  EXPECT_FALSE(app.find("Reader/assets/registration/rate.png"));
  EXPECT_EQ(app.run([](const Json&) -> Json {
    return app::StorymintGlobalDb.rows("SELECT isBookRated FROM MyLibrary").at(0)["isBookRated"];
  }),
            "true");
}

TEST(AccountPages, OfferTheRolesInAList) {
  App app;
  app.run([] { app::registration_handler::getUserRole(); });
  app.touch("Select Role");
  app.touch("Parent");
  EXPECT_TRUE(app.shows("Parent"));
  app.touch(pictures + "signup.png");
  EXPECT_TRUE(app.shows(pictures + "register_page.png"));
}
