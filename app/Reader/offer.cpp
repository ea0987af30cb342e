#include "app/Reader/offer.h"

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

// One that can be read at once; else one that the child has seen in the store.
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

void leaveWithNextTouch() {
  Object around = rectangle(canvasWidth, canvasHeight).at(centreX, centreY).fill(clear);
  around.into(card.group()).toBack().onTouch([](const Touch& touch) {
    if (touch.began()) card.remove();
    return false;  // it is for what lies below
  });
}

// On the floor before the shelf, for a while; a touch leads to the book's details. False: there is none to
// show.
bool offerBook() {
  const auto books = booksToOffer();
  if (course::output != wholeLibrary || books.empty()) return false;
  const Book& book = books[std::size_t(random(1, int(books.size()))) - 1];
  mustBeMeant(card.open("assets/house_card.png", 0)).at(centreX, 644).onRelease([=] {
    card.remove();
    showAppDetails(book);
  });
  coverPicture(book).at(278, 644).scale(0.4).into(card.group());
  const TextStyle letters{.size = 20, .width = 310, .colour = look::ink, .bold = true};
  card.text(shortened(book.title, letters, 1), 320, 656, letters).anchor(left);
  card.closeButton("Reader/assets/close_button.png", 36, 38);
  leaveWithNextTouch();
  after(8s, [shown = card.group()] { shown.remove(); });
  return true;
}

constexpr double rarest = 20 * 60;  // seconds: whoever comes back from a book looks for the next one
std::int64_t lastShown = 0;

}  // namespace

void hideKidozAd() {}

void showAd(const std::string& kind) {
  if (!loadRecords()) return;
  if (kind != "Admob") return hideKidozAd();

  auto pause = numberAt(gAppGlobalData, "admobAdPollFreq");
  if (!pause || std::abs(clockTime() - lastShown) < std::max(*pause, rarest) || platform().simulator) return;
  // No advertising service serves this app.
  if (deviceName != "Win32" && offerBook()) lastShown = clockTime();
  ++perLaunchImpression;
}

}  // namespace app
