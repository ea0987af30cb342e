#include "app/modules.h"

#include "app/menu.h"

namespace app {

std::vector<engine::Module> allModules() {
  return {
      // The title page: reading, creating, and the account corner.
      {.path = "menu", .load = menu::load, .create = menu::create, .exit = menu::exit},
  };
}

}  // namespace app
