#include "app/Reader/recommendation.h"

#include <cmath>

#include "app/Reader/store_main/parts.h"
#include "app/controls/overlay.h"
#include "app/look.h"
#include "app/session.h"
#include "app/usage.h"

namespace app {

using namespace Reader;

namespace {

Overlay card;

// Returns the downloaded books, except for the book that was opened last and books whose cover isn't on this
// device. If no book is left, returns the books that the store has sent last, with the same exceptions.
std::vector<Book> booksToOffer() {
  std::vector<Book> books;
  auto add = [&](const Book& book) {
    if (book.objectId != bookObjectId && coverOf(book)) books.push_back(book);
  };
  for (auto& row : StorymintGlobalDb.rows("SELECT * FROM MyLibrary WHERE status = 'DOWNLOADED'"))
    add(bookFrom(row));
  if (books.empty())
    for (auto& book : allBooksArr) add(book);
  return books;
}

void closeOnNextTouch() {
  Object touchLayer = rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(clear);
  touchLayer.into(card.group()).toBack().onTouch([](const Touch& touch) {
    if (touch.began()) card.remove();
    return false;  // objects below get the touch, too
  });
}

// Recommends a random book on a card at the lower edge of the screen, for 8 seconds or until the next touch.
// A tap on the card opens the page about the book. Returns false if the child is in a course or if there is
// no book to recommend.
bool offerBook() {
  const auto books = booksToOffer();
  if (course::output != wholeLibrary || books.empty()) return false;
  const Book& book = books[std::size_t(random(1, int(books.size()))) - 1];
  ignoreAccidentalTaps(card.open("assets/house_card.png", 0)).at(centreX, 644).onRelease([=] {
    card.remove();
    showAppDetails(book);
  });
  coverPicture(book).at(278, 644).scale(0.4).into(card.group());
  const TextStyle letters{.size = 20, .width = 310, .colour = look::ink, .bold = true};
  card.text(shortened(book.title, letters, 1), 320, 656, letters).anchor(left);
  card.closeButton("Reader/assets/close_button.png", 36, 38);
  closeOnNextTouch();
  after(8s, [shown = card.group()] { shown.remove(); });
  return true;
}

// The shortest time between two recommendations, in seconds. It is long, because children who have closed a
// book want to choose the next one themselves.
constexpr double minInterval = 20 * 60;
std::int64_t lastShown = 0;

}  // namespace

void hideKidozAd() {}

void showAd(const std::string& kind) {
  if (!loadRecords()) return;
  if (kind != "Admob") return hideKidozAd();

  auto interval = numberAt(gAppGlobalData, "admobAdPollFreq");
  if (!interval || std::abs(unixTime() - lastShown) < std::max(*interval, minInterval) ||
      platform().simulator)
    return;
  // The app shows no advertisements. It recommends a book instead.
  if (deviceName != "Win32" && offerBook()) lastShown = unixTime();
  ++perLaunchImpression;
}

}  // namespace app
