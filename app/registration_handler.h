// The account overlays: sign-in, sign-up, passwords, and the page of the signed-in user. Removing an overlay
// that isn't shown does nothing.
#pragma once

#include "app/globals.h"

namespace app::registration_handler {

void showSignInPage();
void removesignInPage();
void askToSignInAgain();  // call when the session has ended: tells the user and opens the sign-in
void showSignUpPage();
void removesignUpPage();

void showChangePasswordPage();
void removeChangePasswordPage();
void showChangePasswordPageForUpgrade(const std::string& username);
void removeChangePasswordPageOnUpgrade();

void showUserInfoPage();
void removeUserInfoPage();
void showSalesStatus(const Json& orders);

void getUserRole();  // lets the user choose a role and then sign up; no screen calls it
void removeGetUserRole();

}  // namespace app::registration_handler
