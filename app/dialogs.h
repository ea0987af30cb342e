// The reader's and the creator's own account pages, and the rating of a book. One table holds what they
// differ in.
#pragma once

#include "app/fields.h"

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
  void showRatingPage() const;  // the reader's only
  void removeRatingPage() const;
  bool asksForRating() const;

 private:
  DialogLook& look_;
};

inline std::function<void()> closeReaderFromRatingPage;  // set by the first book that opens

extern const Dialogs readerDialogs, creatorDialogs;

}  // namespace app
