#include "app/modules.h"

#include "app/Quiz/quiz_main.h"
#include "app/Reader/ReaderMain.h"
#include "app/Reader/show_scene.h"
#include "app/Reader/simple_reader.h"
#include "app/Reader/sound.h"
#include "app/Reader/store_main.h"
#include "app/classroom_forms.h"
#include "app/classrooms.h"
#include "app/course/screens.h"
#include "app/creator/intermediate.h"
#include "app/creator/project_page.h"
#include "app/creator/reviewer_creator.h"
#include "app/editor/scene.h"
#include "app/menu.h"
#include "app/parse/generations.h"
#include "app/preview/scene.h"
#include "app/reviewerModeHandler.h"
#include "app/spineHandler.h"

namespace app {

std::vector<engine::Module> allModules() {
  return {
      // The title page: reading, creating, and the account corner.
      {.path = "menu", .load = menu::load, .create = menu::create, .exit = menu::exit},

      // The library: its entry, its home with the categories (also as a list), and the store.
      {.path = "Reader.ReaderMain",
       .load = Reader::ReaderMain::load,
       .create = Reader::ReaderMain::create,
       .exit = Reader::ReaderMain::exit},
      {.path = "Reader.show_scene",
       .load = Reader::show_scene::load,
       .create = Reader::show_scene::create,
       .exit = Reader::show_scene::exit},
      {.path = "Reader.show_scene_listview",
       .load = Reader::show_scene_listview::load,
       .create = Reader::show_scene_listview::create,
       .exit = Reader::show_scene_listview::exit},
      {.path = "Reader.store_main",
       .load = Reader::store_main::load,
       .create = Reader::store_main::create,
       .exit = Reader::store_main::exit},

      // Reading: a book page by page, with its narration.
      {.path = "Reader.simple_reader",
       .create = Reader::simple_reader::create,
       .exit = Reader::simple_reader::exit},
      {.path = "Reader.sound", .load = Reader::sound::load},

      // The classes of a pupil or a teacher.
      {.path = "classrooms",
       .load = classrooms::load,
       .create = classrooms::create,
       .exit = classrooms::exit},

      // Learning: the tutorials, and the topics and items of a class or tutorial.
      {.path = "creator_option", .create = creator_option::create, .exit = creator_option::exit},
      {.path = "tutorials", .load = tutorials::load, .create = tutorials::create, .exit = tutorials::exit},
      {.path = "topics_layout", .create = topics_layout::create, .exit = topics_layout::exit},
      {.path = "topic_contents_layout",
       .create = topic_contents_layout::create,
       .exit = topic_contents_layout::exit},
      {.path = "launch_activity", .create = launch_activity::create, .exit = launch_activity::exit},

      // The classroom's quiz, which is presented as a train ride.
      {.path = "Quiz.quiz_main", .create = Quiz::quiz_main::create, .exit = Quiz::quiz_main::exit},

      // The creator: its entry, and its home with the child's books.
      {.path = "creator.intermediate",
       .load = creator::intermediate::load,
       .create = creator::intermediate::create,
       .exit = creator::intermediate::exit},
      {.path = "creator.project_page",
       .load = creator::project_page::load,
       .create = creator::project_page::create,
       .exit = creator::project_page::exit},

      // The editor for the pages of children's books, in three forms.
      {.path = "creator.work_space_comic",
       .load = editor::load,
       .create = [] { editor::open(editor::comic); },
       .exit = editor::close},
      {.path = "creator.work_space_small_panel",
       .load = editor::load,
       .create = [] { editor::open(editor::smallPanel); },
       .exit = editor::close},
      {.path = "creator.work_space_singlepanel",
       .load = editor::load,
       .create = [] { editor::open(editor::singlePage); },
       .exit = editor::close},

      // The review of submitted books: the list, and the details of a book.
      {.path = "reviewerModeHandler",
       .load = reviewerModeHandler::load,
       .create = reviewerModeHandler::create,
       .exit = reviewerModeHandler::exit},
      {.path = "creator.reviewer_creator",
       .load = creator::reviewer_creator::load,
       .create = creator::reviewer_creator::create,
       .exit = creator::reviewer_creator::exit},

      // The preview of the open project, in three forms.
      {.path = "creator.preview", .create = [] { preview::open(preview::comic); }, .exit = preview::close},
      {.path = "creator.preview_small_panel",
       .create = [] { preview::open(preview::smallPanel); },
       .exit = preview::close},
      {.path = "creator.preview_singlepanel",
       .create = [] { preview::open(preview::singlePage); },
       .exit = preview::close},

      // No screen loads these modules. Only tests use what they contain: a variant of spineHandler.h, and the
      // older cloud clients (parse/generations.h).
      {.path = "spineHandler1", .load = [] { spineHandler::freezesBeforeMove = false; }},
      {.path = "parse.parsehandler_Kmt", .load = [] { parsehandler_Kmt(); }},
      {.path = "parse.parsehandler_sat_eve", .load = [] { parsehandler_sat_eve(); }},
      {.path = "parse.parsehandler_ori", .load = [] { parsehandler_ori(); }},
      {.path = "parse.parsehandler_quillon", .load = [] { parsehandler_quillon(); }},
  };
}

}  // namespace app
