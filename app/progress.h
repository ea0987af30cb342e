// The busy dialog. A cloud operation never hands a result to its caller: it ends by stopping this dialog with
// a code, which the dispatcher here carries to the screen that asked, or with a message for the user.
#pragma once

#include "app/fields.h"

namespace app {

// `notice`: a bubble that asks to wait, too. It goes when the dialog does.
void startProgressDialog(const std::string& text, const Group& notice = {});

struct ProgressResult {
  std::string value1{}, value2{};
  Json payload{};
};
void stopProgressDialog(const std::string& code, const ProgressResult& result = {});  // "": nothing to tell
void removeProgressDialog();

// Whether it covers the screen at this moment.
bool progressDialogShown();

}  // namespace app
