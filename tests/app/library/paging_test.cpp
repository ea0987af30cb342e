// Long lists: paging through the store's batches in both directions, with an unreliable network.
#include "tests/app/library/store.h"

#include <set>

using namespace engine;

namespace {

std::vector<BookRecord> manyBooks(int count) {
  std::vector<BookRecord> books;
  for (int i = 1; i <= count; ++i)
    books.push_back(book("b" + std::to_string(i), {{"downloadCount", i / 50}}));
  return books;
}

bool isConnecting(Child& app) {
  Texts toasts = app.toasts();
  return std::ranges::count(toasts, "Connecting to Jubra N Grow Store...") > 0;
}

}  // namespace

TEST(Store, PagesThroughAllBooks) {
  Store store(manyBooks(200));
  Child app(store);
  app.openLibrary();
  app.openCategory("AnimalTales");
  std::vector<Texts> pages{app.books()};
  for (app.turn(); pages.back() != app.books(); app.turn()) pages.push_back(app.books());
  EXPECT_EQ(app.toasts().back(), "No more books to display in this category.");
  ASSERT_EQ(pages.size(), 25u);
  std::set<std::string> all;
  for (auto& page : pages) all.insert(page.begin(), page.end());
  EXPECT_EQ(all.size(), 200u);

  // The store can't be reached when the child pages back.
  store.cloud.fail({{.service = "web", .path = "getobjects", .how = "503"}});
  app.turn(false);
  EXPECT_EQ(app.toasts().back(), "Failed to connect to Jubra N Grow Store. Please try again.");
  EXPECT_EQ(app.books(), Texts{});
  store.cloud.heal();
  app.turn(false);
  EXPECT_EQ(app.books(), pages[23]);

  // When the child closes a book, the store shows the same page again, and the child can turn to the next
  // one. It doesn't matter if replies of the store have arrived while the book was open.
  app.settle(4s);
  app.touch(1000, 640);
  app.advance(500ms);
  app.touch(20, 640);
  app.advance(500ms);
  app.run([] { goTo("Reader.simple_reader"); });
  app.settle(4s);
  app.run([] { goTo("Reader.store_main"); });
  app.settle(500ms);
  EXPECT_EQ(app.books(), pages[23]);
  EXPECT_FALSE(isConnecting(app));
  app.settle(10s);  // the card that recommends a book closes
  app.turn();
  EXPECT_EQ(app.books(), pages[24]);

  for (int page = 23; page >= 0; --page) {
    app.turn(false);
    ASSERT_EQ(app.books(), pages[page]) << page;
  }
  app.turn(false);
  EXPECT_EQ(app.toasts().back(), "No more books present.");
  EXPECT_EQ(app.books(), pages[0]);

  for (int tap = 0; tap < 2; ++tap) app.touch(1000, 640), app.advance(150ms);  // children tap twice
  app.settle(1s);
  EXPECT_EQ(app.books(), pages[1]);
  for (int page = 2; page <= 11; ++page) app.turn();
  // If the child turns a page and back again before the store has replied, the same page is shown.
  for (int page : {11, 12}) {
    EXPECT_EQ(app.books(), pages[page]);
    store.cloud.fail({{.service = "web", .path = "getobjects", .how = "wait"}});
    for (bool forward : {page == 11, page == 12}) {
      app.touch(forward ? 1000 : 20, 640);
      app.advance(700ms);
    }
    store.cloud.heal();
    app.settle(1s);
    EXPECT_EQ(app.books(), pages[page]);
    app.turn();
  }
}

TEST(Store, ShowsTheLatestListAndSearchResults) {
  Store store({book("Fox"), book("Why", {{"category", "Jokes"}}), book("Owl", {{"title", "Cat and Owl"}}),
               book("Elk", {{"title", "The Owl's Elk - Animated"}, {"category", "Math"}}),
               book("Emu", {{"title", "Emu - Animated"}, {"category", "Math"}, {"fullname", "Ben"}})});
  Child app(store);
  app.openLibrary();
  store.cloud.fail({{.service = "web", .path = "getobjects", .how = "wait", .count = 1}});
  app.touch("AnimalTales");
  app.advance(1s);
  ASSERT_TRUE(waitUntil([&] { return store.cloud.hasHeldRequest(); }));
  app.touch("assets/back.png");
  app.touch("Jokes");
  ASSERT_TRUE(app.waitFor("Why.png"));
  store.cloud.heal();
  app.settle(1s);
  EXPECT_EQ(app.books(), Texts{"Why"});

  // A search in the store is limited to the category, a search on the home screen is not.
  auto search = [&](const std::string& field, const std::string& words) {
    app.touch("Reader/assets/search_button.png");
    app.fill(field, words);
    app.touch("Reader/assets/ok.png");
    app.settle(1s);
  };
  app.settle(3s);
  search("Enter title", "owl");
  EXPECT_EQ(app.toasts(), Texts{"No record matching this query found"});  // the "Connecting" message is gone
  search("Enter author name", "o'neil");
  EXPECT_EQ(app.books(), Texts{"Why"});
  app.touch("assets/back.png");
  app.settle(10s);
  search("Enter title", "cat and OWL");
  EXPECT_EQ(app.books(), Texts{"Owl"});

  app.touch("assets/back.png");
  app.settle(10s);
  app.openCategory("AnimatedBooks");
  EXPECT_EQ(app.books(), (Texts{"Emu", "Elk"}));
  search("Enter title", "owl");
  EXPECT_EQ(app.books(), Texts{"Elk"});
  search("Enter author name", "ben");
  EXPECT_EQ(app.books(), Texts{"Emu"});
}
