// The desktop build's encryption, the usage counters and the debug console.
#include "app/EncryptionNDecryptionHandler.h"
#include "app/creator/xml.h"
#include "app/debugconsole.h"
#include "app/parse/parsehandler.h"
#include "app/usage.h"
#include "tests/support/app.h"

using namespace engine;

TEST(Desktop, EncryptsAndDecryptsProjects) {
  App app({.beforeStart = [] { app::deviceName = "Win32"; }, .settings = {{"pageKey", "0123456789abc"}}});
  app.write("documents/Project/arr.xml", "<arr page=\"1\"/>");
  app.write("documents/Project/unpacked.xml", "<arr page=\"2\"/>");
  Json read = app.run([](const Json&) -> Json {
    bool done = app::ENDHandler->encryptXmlData("Project/arr.xml", documents) == true;
    auto text = readFile(documents / "Project/arr.xml").value();
    return {done,
            text.find('<') == text.npos,
            (*app::creator::loadXml("Project/arr.xml"))["page"],
            (*app::creator::loadXml("Project/unpacked.xml"))["page"],
            app::ENDHandler->encryptXmlData("Project/none.xml", documents).has_value(),
            app::legacyDesktopCipher.decryptXmlData("Project/arr.xml", documents).value()};
  });
  EXPECT_EQ(read, Json({true, true, "1", "2", false, "<arr page=\"1\"/>"}));

  for (auto page : {"page0.jpg", "page1.png", "page2.pnge", "notes.txt"})
    app.write("caches/Lion/pages/"s + page, page);
  Json pages = app.run([](const Json&) -> Json {
    app::ENDHandler->EncryptPages("Lion");
    bool back = app::ENDHandler->DecryptPages("Lion/pages/page1.pnge", "Lion/page1.png");
    return {listFolder(caches / "Lion/pages"), back, readFile(caches / "Lion/page1.png").value()};
  });
  EXPECT_EQ(pages, Json({{"notes.txt", "page0.jpge", "page1.pnge", "page2.pnge"}, true, "page1.png"}));
}

TEST(Usage, CountsHowLongTheAppIsUsed) {
  App app;
  app.run([] {
    app::gAppGlobalData["lifeTimeDuration"] = 100;
    app::gAppGlobalData["appLaunchCounter"] = 2;
  });
  app.advance(50s);
  app.suspend();
  EXPECT_NE(app.read("caches/analytics.log").find("Lifetime Duration | On | 250"), std::string::npos);
  app.resume();
  app.suspend();  // after less than a second, so this use of the app isn't counted
  auto counted = [&] {
    app.start();
    return app.run([](const Json&) -> Json {
      return {app::gAppGlobalData["lifeTimeDuration"], app::gAppGlobalData["appLaunchCounter"]};
    });
  };
  EXPECT_EQ(counted(), Json({150.0, 3.0}));
  app.advance(20s);
  // `counted` closes the window before it starts the app again. The time is saved then, too.
  EXPECT_EQ(counted(), Json({170.0, 4.0}));
}

TEST(DebugConsole, ShowsTheLastLinesWhenTheDeviceIsShaken) {
  App app;
  app.run([] {
    app::debugconsole::enableDebugPrint();
    app::debugconsole::enableDebugPrintConsole();
    for (int i = 1; i <= 150; ++i) print("line " + std::to_string(i));  // 100 are kept
    shakeEvent();
  });
  EXPECT_FALSE(app.find("line 50"));
  EXPECT_TRUE(app.find("line 51"));
  ObjectSnapshot last = app.find("line 150");
  EXPECT_NEAR(last.bounds.bottom, canvasHeight, 1);
  app.run([] { shakeEvent(); });
  EXPECT_FALSE(app.find("line 150"));
}
