// A child in the library, from the title page to the last page of a book and back.
#include "tests/app/library/store.h"

using namespace engine;

TEST(Library, GivesAChildItsBooksForGood) {
  Store store({book("Fox"), book("Owl", {{"category", "Jokes"}})});
  Child app(store);
  app.openLibrary();
  EXPECT_TRUE(app.shows("AnimalTales (1)"));
  app.openCategory("AnimalTales");
  EXPECT_EQ(app.books(), Texts{"Fox"});

  app.download("Fox");
  EXPECT_EQ(app.status("Fox"), "DOWNLOADED");
  app.touch("Reader/assets/open_button.png");
  app.pass(500ms);
  app.touch("Reader/assets/help_page.jpg");
  EXPECT_EQ(app.screen(), "Reader.simple_reader");
  EXPECT_TRUE(app.has("caches/Fox/coordinates.xml"));
  app.touch("Reader/assets/home.png");
  app.touch("Reader/assets/registration/empty_star.png");
  app.touch("Reader/assets/registration/rate.png");
  app.settle(10s);  // the house's card goes
  EXPECT_EQ(app.books(), Texts{"Fox"});

  store.cloud.stop();
  app.start();
  app.openLibrary();
  app.touch("Reader/assets/my_books_button.png");
  EXPECT_EQ(app.books(), Texts{"Fox"});
  EXPECT_TRUE(app.shows("Fox.png")) << "its cover";
  app.openDetails("Fox");
  EXPECT_TRUE(app.shows("Reader/assets/open_button.png"));
}
