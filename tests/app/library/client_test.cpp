// The library's client: lists that it loads as a whole, covers, and records in the database.
#include "app/Reader/parsehandler.h"
#include "app/parse/parsehandler.h"
#include "tests/app/library/store.h"

using namespace engine;

TEST(LibraryClient, ReadsCompleteLists) {
  Store store(
      {book("Fox", {{"ratingVal", 10}, {"numUsersRated", 4}}), book("Mia", {{"category", "Toddler"}})});
  Child app(store);
  auto lists = [&](void (*request)()) {
    app.run(request);
    app.settle(100ms);
    return app.run([] {
      Texts books;
      for (auto& book : std::exchange(app::Reader::allBooksArr, {}))
        books.push_back(book.objectId + " " + formatNumber(book.rating) + " " + book.bookUrl);
      return books;
    });
  };
  const std::string fox = "Fox 2.5 books/Fox.zip", mia = "Mia 0 books/Mia.zip";
  EXPECT_EQ(lists([] { app::parseHandler->queryAllBooksFromIndex({}, 1); }), Texts{fox});
  EXPECT_EQ(lists([] { app::parseHandler->queryBooksSinceLast("updatedAt", "2014-03-27T18:07:27.0000"); }),
            (Texts{fox, mia}));
  EXPECT_EQ(lists([] { app::parseHandler->queryBooksSinceLast("updatedAt", "2999-03-27T18:07:27.0000"); }),
            Texts{});
  app.advance(200ms);
  EXPECT_EQ(app.toasts(), Texts{"Book catalogue has been downloaded. Happy Reading !"});
}

TEST(LibraryClient, StoresTheCoversOfDownloadedBooks) {
  App app;
  app.run([] {
    engine::load("Reader.ReaderMain");
    for (auto name : {"Fox", "Owl"}) EXPECT_TRUE(writeFile(temporary / (".temp1/"s + name + ".png"), dot()));
    app::Reader::writeDatabase("MyLibrary", {.objectId = "Fox", .bookIconName = "Fox.png"}, "DOWNLOADED", "");
    app::Reader::saveCover("Fox");
  });
  app.end();
  EXPECT_TRUE(app.has("temporary/Fox.png"));
  EXPECT_FALSE(app.has("temporary/.temp1/Owl.png"));
}

TEST(LibraryClient, StoresTextsWithQuotationMarks) {
  App app;
  app.run([] {
    using namespace app::Reader;
    const Book book{.objectId = "1", .title = "It's 'Cat'; -- \"?", .bookIconName = "1.jpg", .rating = 3.2};
    EXPECT_TRUE(writeDatabase("MyLibrary", book, "DOWNLOAD", "false"));
    auto row = app::StorymintGlobalDb.rows("SELECT * FROM MyLibrary")[0];
    EXPECT_EQ(row["rating"], "3.2");
    EXPECT_EQ(bookFrom(row).title, book.title);
    EXPECT_EQ(getBookIconNameWithId("MyLibrary", "1"), "1.jpg");
    EXPECT_TRUE(getBookRatedStatus("MyLibrary", "1"));
    EXPECT_EQ(getUrl("MyLibrary", "1", "cover"), std::nullopt);

    EXPECT_EQ(formatString("the Kings'", "addExtra", "'", "'"), "the Kings''");
    EXPECT_EQ(formatString("'abc'", "removeExtra", "'"), "abc");
    EXPECT_EQ(formatString("a-b-", "replace", "-", "+"), "a+b+");
    EXPECT_EQ(formatString("abc", "other", "b"), "");
  });
}
