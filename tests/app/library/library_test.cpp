// The library, from the title page into a book and back.
#include "app/Reader/recommendation.h"
#include "app/Reader/store_main.h"
#include "app/databases.h"
#include "tests/app/library/store.h"
#include "tests/app/sign_in.h"

using namespace engine;

TEST(Library, DownloadsReadsRatesAndDeletesABook) {
  Store store({book("Fox", {{"fullname", "Ann D’Éon"}}), book("Owl", {{"category", "Jokes"}})});
  Child app(store);
  app.openLibrary();
  EXPECT_TRUE(app.shows("AnimalTales (1)"));
  app.openCategory("AnimalTales");
  EXPECT_EQ(app.books(), Texts{"Fox"});

  app.download("Fox");
  EXPECT_EQ(app.status("Fox"), "DOWNLOADED");
  app.touch("Reader/assets/open_button.png");
  app.advance(500ms);
  app.touch("Reader/assets/help_page.jpg");
  EXPECT_EQ(app.screen(), "Reader.simple_reader");
  EXPECT_TRUE(app.has("caches/Fox/coordinates.xml"));
  app.touch("Reader/assets/home.png");
  app.touch("Reader/assets/registration/empty_star.png");
  app.touch("Reader/assets/registration/rate.png");
  app.settle();  // the store counts the rating
  EXPECT_EQ(app.books(), Texts{"Fox"});
  const Json record = Json::parse(store.cloud.adminCommand({"show", "BooksPublished", "Fox"}));
  EXPECT_EQ(record["downloadCount"], 1);
  EXPECT_EQ(record["numUsersRated"], 1);

  store.cloud.stop();
  app.start();
  app.openLibrary();
  app.touch("Reader/assets/my_books_button.png");
  EXPECT_EQ(app.books(), Texts{"Fox"});
  EXPECT_TRUE(app.shows("Fox.png")) << "its cover";
  for (auto [field, words] :
       {std::pair("Enter title", "Owl"), {"Enter author name", "Zoe"}, {"Enter author name", "d'éon "}}) {
    app.advance(5s);
    app.touch("Reader/assets/search_button.png");
    app.fill(field, words);
    app.touch("Reader/assets/ok.png");
    app.advance(100ms);
    EXPECT_NE(app.shows("No book matching the search criteria."), words == "d'éon "s) << words;
  }
  app.openDetails("Fox");
  EXPECT_TRUE(app.shows("Reader/assets/open_button.png"));
  app.touch("Reader/assets/delete_button.png");
  app.closeDetails();
  EXPECT_EQ(app.books(), Texts{});
}

TEST(Library, RecommendsABookFromTimeToTime) {
  Store store({book("Fox"), book("Owl")});
  Child app(store);
  const std::string card = "assets/house_card.png";
  auto requestCard = [&] { app.run([] { app::showAd(); }); };
  app.openLibrary();
  requestCard();
  EXPECT_FALSE(app.shows(card));  // no cover has been downloaded yet
  app.openCategory("AnimalTales");
  app.download("Owl");
  app.closeDetails();
  app.run([] { app::bookObjectId = "Fox"; });  // as if it had just been read
  requestCard();
  EXPECT_TRUE(app.shows(card));
  EXPECT_GT(app.find("The Owl").order, app.find(card).order);
  app.touch(195, 270);  // a book on the shelf, which the card doesn't cover
  EXPECT_FALSE(app.find(card));
  EXPECT_TRUE(app.shows("Reader/assets/details_page.png"));
  app.closeDetails();

  app.advance(31s);
  requestCard();
  EXPECT_FALSE(app.shows(card)) << "it was shown a short time ago";
  auto comeBackLater = [&] {
    app.start();
    app.openLibrary();
    app.openCategory("AnimalTales");
    requestCard();
  };
  comeBackLater();
  app.touch(card);
  EXPECT_TRUE(app.shows("Reader/assets/open_button.png"));
  comeBackLater();
  EXPECT_TRUE(app.shows(card));
  app.advance(10s);
  EXPECT_FALSE(app.find(card));  // it closes by itself
  app.key("escape");
  EXPECT_EQ(app.alerts(), Texts{"ARE YOU SURE?"});
}

TEST(LibraryHome, TurnsPagesWithoutANetwork) {
  App app;
  auto tiles = [&] {
    int count = 0;
    for (auto& object : app.findAll()) count += object.content.starts_with("assets/categories/");
    return count;
  };
  app.touch("assets/read.png");
  app.settle(1s);
  EXPECT_EQ(tiles(), 12);
  EXPECT_FALSE(app.shows("Select language"));
  const struct {
    double from, to;
    int tiles;
  } swipes[] = {{600, 550, 12}, {600, 549, 6}, {925, 925, 6}, {300, 350, 6},
                {300, 351, 12}, {925, 975, 6}, {99, 99, 12}};
  for (auto& [from, to, expected] : swipes) {
    app.drag({{from, 660}, {to, 660}});
    app.advance(700ms);
    EXPECT_EQ(tiles(), expected) << from << " to " << to;
  }
  app.touch("Reader/assets/next.png");
  app.touch("assets/back.png");  // while the page slides
  app.advance(1s);
  EXPECT_EQ(app.screen(), "menu");
  EXPECT_EQ(tiles(), 0);
}

TEST(LibraryHome, ShowsTheNumberOfBooksInALanguage) {
  Store store({book("Fox"), book("Owl"), book("Why", {{"category", "Jokes"}}),
               book("Hans", {{"language", "de"}, {"category", "Märchen"}, {"username", "anna"}}),
               book("Witz", {{"language", "de"}, {"category", "Jokes"}})});
  Child app(store);
  app::signIn(app, "anna", {{"fullname", ""}});  // some schools set no full name
  app.openLibrary();
  EXPECT_TRUE(app.shows("AnimalTales (2)"));
  EXPECT_TRUE(app.shows("Jokes (2)"));
  app.touch("Select language");
  app.touch("Jokes");  // beside the list: this only closes it
  app.settle(1s);
  EXPECT_EQ(app.screen(), "Reader.show_scene");
  EXPECT_FALSE(app.shows("Deutsch - 2"));
  app.touch("Select language");
  app.touch("Deutsch - 2");
  app.advance(1s);
  EXPECT_TRUE(app.shows("Märchen (1)"));
  EXPECT_EQ(app.find("Märchen").content, "assets/categories/animatedbooks.png");
  app.openCategory("Jokes");
  EXPECT_EQ(app.books(), Texts{"Witz"});
  app.touch("assets/back.png");
  app.settle();
  EXPECT_TRUE(app.shows("Deutsch - 2"));

  app.openCategory("Reader/assets/my_creations_button.png");
  EXPECT_EQ(app.books(), Texts{"Hans"});
  EXPECT_FALSE(app.shows("Reader/assets/search_button.png"));

  app.run([] { goTo("Reader.show_scene_listview"); });
  EXPECT_TRUE(app.shows("Märchen (1)"));
  app.touch("Deutsch - 2");
  app.touch("All languages - 5");
  EXPECT_TRUE(app.shows("AnimalTales (2)"));
  EXPECT_TRUE(app.shows("Others"));
  app.openCategory("AnimalTales");
  EXPECT_EQ(app.books(), (Texts{"Owl", "Fox"}));
}

TEST(LibraryHome, QueriesTheLanguagesUntilTheStoreReplies) {
  Store store({book("Fox")});
  store.cloud.fail({{.service = "web", .path = "getobjects", .how = "503"}});
  Child app(store);
  app.openLibrary();
  EXPECT_FALSE(app.shows("Select language"));
  store.cloud.heal();
  app.touch("assets/back.png");
  app.settle(1s);
  app.openLibrary();
  EXPECT_TRUE(app.shows("Select language"));
  EXPECT_TRUE(app.shows("AnimalTales (1)"));

  // The app stays open overnight.
  store.cloud.adminCommand({"set", "BooksPublished", "Fox", "language=de"});
  app.run([] { setUnixTime(unixTime() + 24 * 3600); });
  app.touch("assets/back.png");
  app.settle(1s);
  app.openLibrary();
  app.touch("Select language");
  EXPECT_TRUE(app.shows("Deutsch - 1"));
}

TEST(LibraryHome, SearchesOnEnterAndClosesTheSearchOnBack) {
  Store store({book("Fox"), book("Owl")});
  Child app(store);
  app.run([] {
    app::course::output = app::wholeLibrary;
    goTo("Reader.ReaderMain");
  });
  app.settle(500ms);
  app.touch("Reader/assets/search_button.png");
  app.key("escape");
  EXPECT_FALSE(app.shows("Reader/assets/search_page.png"));
  EXPECT_EQ(app.alerts(), Texts{});
  app.touch("Reader/assets/search_button.png");
  app.type("fox");
  app.key("enter");
  app.settle(500ms);
  EXPECT_EQ(app.books(), Texts{"Fox"});
}

TEST(LibraryHome, HandlesTheKeysOfTheDesktop) {
  Store store({book("Fox")});
  Child app(store, {.beforeStart = [] { app::deviceName = "Win32"; }});
  app.run([] {
    app::course::output = app::wholeLibrary;
    goTo("Reader.ReaderMain");
  });
  app.settle(500ms);
  app.touch("Reader/assets/search_button.png");
  app.type("fox");
  app.key("enter");
  app.settle(500ms);
  EXPECT_EQ(app.books(), Texts{"Fox"});
  app.key("left");
  app.advance(300ms);
  EXPECT_EQ(app.toasts().back(), "No more books present.");
  app.download("Fox");
  app.touch("Reader/assets/delete_button.png");
  app.key("enter");
  EXPECT_FALSE(app.shows("Reader/assets/help_page.jpg")) << "the book was deleted";
  app.touch("Reader/assets/download_button.png");
  app.settle(10ms);
  app.key("enter");
  app.advance(500ms);
  for (auto key : {"escape", "left", "enter"}) app.key(key);  // the help page ignores keys
  EXPECT_TRUE(app.shows("Reader/assets/help_page.jpg"));
  app.run([] { goTo("Reader.show_scene"); });
  EXPECT_FALSE(app.shows("Reader/assets/help_page.jpg"));

  app.openCategory("AnimalTales");
  app.openDetails("Fox");
  for (auto screen : {"Reader.store_main", "Reader.show_scene", "menu"}) {
    app.key("escape");
    EXPECT_EQ(app.screen(), screen);
    app.settle(10s);
  }
}

TEST(BookDetails, StayWithTheirBookWhenTheShelvesChange) {
  Store store(
      {book("Fox", {{"ratingVal", 14}, {"numUsersRated", 3}}), book("Owl", {{"minReaderVersion", 18}})});
  Child app(store);
  app.openLibrary();
  app.openCategory("AnimalTales");
  auto replaceBooks = [&] {  // as if other books had arrived from the store
    app.run([] {
      std::ranges::reverse(app::Reader::allBooksArr);
      app::Reader::showStorePage();
    });
  };
  const ObjectSnapshot fox = app.find("Fox");
  app.finger(1, Phase::began, fox.x, fox.y);
  replaceBooks();
  app.finger(1, Phase::ended, fox.x, fox.y);
  app.openDetails("Fox");
  for (auto words : {"By: Ann O'Neil", "Category: AnimalTales", "(4.6)"}) EXPECT_TRUE(app.shows(words));
  EXPECT_EQ(app.findAll("Reader/assets/star.png").size(), 4u);
  replaceBooks();
  app.touch("Reader/assets/download_button.png");
  app.settle(1s);
  EXPECT_EQ(app.status("Fox"), "DOWNLOADED");
  EXPECT_EQ(app.status("Owl"), "none");
  app.closeDetails();

  app.download("Owl");
  app.touch("Reader/assets/open_button.png");
  EXPECT_EQ(app.alerts().size(), 1u) << "it needs a newer app";
  app.pressAlert("OK");
  app.touch("Reader/assets/delete_button.png");
  EXPECT_FALSE(app.has("caches/Owl"));
  EXPECT_TRUE(app.shows("Reader/assets/download_button.png"));
}

TEST(BookDetails, OfferADownloadIfTheStatusIsUnknown) {
  Store store({book("Fox")});
  Child app(store);
  app.openLibrary();
  app.openCategory("AnimalTales");
  app.download("Fox");
  app.settle(1s);
  app.run([] { EXPECT_TRUE(app::updateDatabase("MyLibrary", "PAUSED", "Fox", "status")); });
  for (auto button : {"open_button", "retry_button", "delete_button", "cancel_btn"})
    EXPECT_FALSE(app.shows("Reader/assets/" + std::string(button) + ".png")) << button;
  app.touch("Reader/assets/download_button.png");
  app.settle(1s);
  EXPECT_EQ(app.status("Fox"), "DOWNLOADED");
}

TEST(BookDetails, DeleteNoOtherFilesIfTheUrlIsInvalid) {
  App app;
  app.write("caches/Fox/page", "part of a book");
  app.touch("assets/read.png");
  app.advance(1s);
  for (auto url : {"books/.zip", "books/...zip", "zip"}) {
    app.run(
        [](std::string url) {
          app::StorymintGlobalDb.run("DELETE FROM MyLibrary");
          app::Reader::writeDatabase("MyLibrary", {.objectId = "odd", .bookUrl = url}, "DOWNLOADED", "false");
          app::Reader::currentTab = "myBooks";
          goTo("Reader.store_main");
        },
        std::string(url));
    app.touch("odd");
    EXPECT_TRUE(app.shows("Error: Book deleted by the system.")) << url;
    app.touch("Reader/assets/close_button.png");
    EXPECT_FALSE(app.find("odd")) << url;
    app.run([] { goTo("Reader.show_scene"); });
  }
  EXPECT_TRUE(app.has("caches/Fox/page"));
}

TEST(Library, ImportsTheBooksOfTheOlderReader) {
  App app;
  app.run([] {
    app::course::output = app::wholeLibrary;
    engine::load("Reader.ReaderMain");
    auto& database = app::StorymintGlobalDb;
    for (auto name : {"b", "a", "known"})
      database.run("INSERT INTO Books (objectId, title) VALUES (?, ?)", {name, "The "s + name});
    for (auto [name, status, rating] :
         {std::array{"a", "DOWNLOADED", "4"}, std::array{"b", "DOWNLOAD", "0"},
          std::array{"known", "DOWNLOAD", "0"}, std::array{"gone", "DOWNLOAD", "0"}})
      database.run("INSERT INTO ReadBooksStatus (objectId, status, rating) VALUES (?, ?, ?)",
                   {name, status, rating});
    app::Reader::writeDatabase("MyLibrary", {.objectId = "known"}, "DOWNLOADED", "false");
    app::doUpgrade = true;
    goTo("Reader.ReaderMain");
  });
  auto rows = [&](const std::string& table) {
    return app.run(
        [](std::string table) {
          Texts found;
          for (auto& row : app::StorymintGlobalDb.rows("SELECT * FROM " + table + " ORDER BY objectId"))
            found.push_back(row["objectId"] + " " + row["title"] + " " + row["status"] + " " +
                            row["isBookRated"]);
          return found;
        },
        table);
  };
  EXPECT_EQ(rows("MyLibrary"),
            (Texts{"a The a DOWNLOADED true", "b The b DOWNLOAD false", "known  DOWNLOADED false"}));
  EXPECT_EQ(rows("ReadBooksStatus").size(), 2u);
  EXPECT_EQ(app.read("documents/version.txt"), "17");
}
