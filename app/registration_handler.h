// The account overlays: sign in, sign up, passwords, and what a signed-in user finds behind the own name.
// Each has a show and a remove operation; removing one that isn't shown does nothing.
#pragma once

#include "app/fields.h"

namespace app::registration_handler {

void showSignInPage();
void removesignInPage();
void askToSignInAgain();  // of a user whose session has ended: says why, and leads to the sign-in
void showSignUpPage();
void removesignUpPage();

void showChangePasswordPage();
void removeChangePasswordPage();
void showChangePasswordPageForUpgrade(const std::string& username);
void removeChangePasswordPageOnUpgrade();

void showUserInfoPage();
void removeUserInfoPage();
void showSalesStatus(const Json& orders);

void getUserRole();
void removeGetUserRole();

}  // namespace app::registration_handler
