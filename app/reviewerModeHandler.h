// The review screen: submitted books, for the store's editors and reviewers.
#pragma once

namespace app::reviewerModeHandler {

void load();
void create();
void exit();

}  // namespace app::reviewerModeHandler
