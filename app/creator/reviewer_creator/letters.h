// What editors usually write to an author. "/n" is a new line where the author reads it.
#pragma once

#include <string>
#include <vector>

namespace app::creator {

std::vector<std::string> bookApprovalMsgs();
std::vector<std::string> bookRejectedMsgs();

}  // namespace app::creator
