#include "app/creator/project.h"

#include <algorithm>
#include <array>

namespace app::creator {

void squeezeProject() {
  for (auto& page : arr)
    for (auto& row : page) {
      std::erase_if(row, [](auto& element) { return element.kind() == Kind::none; });
      for (std::size_t i = 0; i < row.size(); ++i) row[i].index = int(i) + 1;
    }
}

const BookScreens& screensOf(std::string_view bookType) {
  static constexpr std::array screens{
      BookScreens{"Comic Book", "creator.work_space_comic", "creator.preview"},
      BookScreens{"Single Panel Book", "creator.work_space_small_panel", "creator.preview_small_panel"},
      BookScreens{"", "creator.work_space_singlepanel", "creator.preview_singlepanel"}};
  return *std::ranges::find_if(screens, [&](auto& of) { return of.type == bookType || !*of.type; });
}

}  // namespace app::creator
