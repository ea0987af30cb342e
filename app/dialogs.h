// The account pages, and the page for rating a book. The reader and the creator each have their own
// `DialogPages`, with their pictures, fields and open pages.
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

inline std::function<void()> closeReaderFromRatingPage;  // called after a rating; set by the reader

extern const Dialogs readerDialogs, creatorDialogs;

}  // namespace app
