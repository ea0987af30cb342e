// The busy dialog. A cloud operation never hands a result to its caller: it ends by stopping this dialog with
// a code, which results.h carries to the screen that asked, or with a message for the user.
#pragma once

#include "app/fields.h"
#include "app/results.h"

namespace app {

// `notice`: a bubble that asks to wait, too. It goes when the dialog does.
void startProgressDialog(const std::string& text, const Group& notice = {});

void stopProgressDialog(const std::string& code, const ProgressResult& result = {});  // "": nothing to tell
void removeProgressDialog();
// While it is set it hears each code, and nothing else happens: the dialog stays, and no screen is told.
inline std::function<void(const std::string& code)> stopProgressDialogInstead;

// Whether it covers the screen at this moment.
bool progressDialogShown();

}  // namespace app
