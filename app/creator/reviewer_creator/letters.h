// The usual letters from editors to authors. "/n" becomes a line break when the author reads them.
#pragma once

#include <string>
#include <vector>

namespace app::creator {

std::vector<std::string> bookApprovalMsgs();
std::vector<std::string> bookRejectedMsgs();

}  // namespace app::creator
