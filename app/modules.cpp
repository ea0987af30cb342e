#include "app/modules.h"

#include "app/Reader/simple_reader.h"
#include "app/creator/intermediate.h"
#include "app/creator/project_page.h"
#include "app/editor/scene.h"
#include "app/menu.h"

namespace app {

std::vector<engine::Module> allModules() {
  return {
      // The title page: reading, creating, and the account corner.
      {.path = "menu", .load = menu::load, .create = menu::create, .exit = menu::exit},

      // Reading: a book page by page, with its narration.
      {.path = "Reader.simple_reader",
       .create = Reader::simple_reader::create,
       .exit = Reader::simple_reader::exit},

      // The creator: its door, and its home with the child's books.
      {.path = "creator.intermediate",
       .load = creator::intermediate::load,
       .create = creator::intermediate::create,
       .exit = creator::intermediate::exit},
      {.path = "creator.project_page",
       .load = creator::project_page::load,
       .create = creator::project_page::create,
       .exit = creator::project_page::exit},

      // Where children make the pages of their books: one editor, in three forms.
      {.path = "creator.work_space_comic",
       .create = [] { editor::open(editor::comic); },
       .exit = editor::close},
      {.path = "creator.work_space_small_panel",
       .create = [] { editor::open(editor::smallPanel); },
       .exit = editor::close},
      {.path = "creator.work_space_singlepanel",
       .create = [] { editor::open(editor::singlePage); },
       .exit = editor::close},
  };
}

}  // namespace app
