#include "app/features.h"

#include "app/creator/opening.h"
#include "app/parentalGate.h"
#include "app/toast.h"
#include "app/user.h"

namespace app {

bool isFeatureEnabled(std::string_view name) {
  std::istringstream features(setting("doors"));
  for (std::string feature; features >> feature;)
    if (feature == name) return true;
  return areAllFeaturesEnabled;
}

void openIfAllowed(const std::function<void()>& open, Account account) {
  if (!isOffline && !user().isSignedIn() && account == Account::required)
    return creatorGate.initialize("MainRegistration");
  if (isOffline && !user().isSignedIn()) {
    toast->show(filesMissing, 2000ms);
  } else if (isOffline && user().name() != "offline") {
    toast->show("ERROR - Failed to find the necessary files. Please reinstall the app.", 2000ms);
  } else if (!isOffline && user().name() == "offline") {
    creatorGate.initialize("MainRegistration");
  } else {
    open();
  }
}

void openCreator() {
  creator::prepare({.root = "Project/" + user().name() + "/",
                    .type = "singlepanel",
                    .isEditable = true,
                    .isShowPlotGenerator = true});
  goTo("creator.intermediate");
}

}  // namespace app
