// The account pages of the reader and the creator, and the page for rating a book. Each of the two has its
// own `DialogPages`: its pictures and fields, and the pages that are open.
#pragma once

#include "app/globals.h"

namespace app {

struct DialogPages;

class Dialogs {
 public:
  explicit constexpr Dialogs(DialogPages& pages) : pages_(pages) {}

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
  DialogPages& pages_;
};

inline std::function<void()> closeReaderFromRatingPage;  // set when the first book is opened

extern const Dialogs readerDialogs, creatorDialogs;

}  // namespace app
