// The account pages of the reader and the creator, and the page for rating a book. `DialogLook` holds the
// differences between the two, and the pages that are open.
#pragma once

#include "app/globals.h"

namespace app {

struct DialogLook;

class Dialogs {
 public:
  explicit constexpr Dialogs(DialogLook& look) : look_(look) {}

  void showOffersPage() const;
  void removeOffersPage() const;
  void showRegistrationPage() const;
  void removeRegistrationPage() const;
  void showLoginPage() const;
  void removeLoginPage() const;
  void showResetPasswordPage() const;
  void removeResetPasswordPage() const;
  void showUserInfoPage() const;
  void removeUserInfoPage() const;
  void showRatingPage() const;  // reader only
  void removeRatingPage() const;
  bool asksForRating() const;

 private:
  DialogLook& look_;
};

inline std::function<void()> closeReaderFromRatingPage;  // set when the first book is opened

extern const Dialogs readerDialogs, creatorDialogs;

}  // namespace app
