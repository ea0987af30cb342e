// The busy dialog. Most cloud operations don't return a result to their caller. Instead, they stop this
// dialog with a result code or with a message for the user. results.h passes each result code to the screen
// that handles it.
#pragma once

#include "app/globals.h"
#include "app/results.h"

namespace app {

// `notice`: a message bubble that is removed together with the dialog.
void startProgressDialog(const std::string& text, const Group& notice = {});

// Closes the dialog. `code` is a result code or a message for the user. If it is "", the dialog only closes.
void stopProgressDialog(const std::string& code, const ProgressResult& result = {});
void removeProgressDialog();
void raiseProgressDialog();  // in front of objects that were created after it
// If set, `stopProgressDialog` only calls this function: the dialog stays open and no screen gets the result.
inline std::function<void(const std::string& code)> stopProgressDialogOverride;

bool progressDialogShown();

}  // namespace app
