// Feature flags ("doors") and access checks for the parts of the app.
#pragma once

#include "app/globals.h"

namespace app {

inline const std::string filesMissing =
    "ERROR - Failed to find all the required files. Please reinstall the app.";

inline bool areAllFeaturesEnabled = false;  // enables all features, regardless of the settings

// Whether a feature is enabled: "classrooms", "learn", "reviews" or "publish". The setting "doors" lists the
// enabled features; cloud/program.cpp writes it for schools.
bool isFeatureEnabled(std::string_view name);

enum class Account { required, optional };
// Calls `open` if the user is signed in, or if `account` is `optional`. Otherwise opens the parental gate,
// and then the page for signing in. The offline edition always requires that the account "offline" is signed
// in. If it isn't, a message says that files are missing.
void openIfAllowed(const std::function<void()>& open, Account account = Account::required);

void openCreator();  // with the user's own books

}  // namespace app
