// The pack of the open class or tutorial: its topics and their items, which children read, make or answer.
// Each user has a copy in the documents folder.
#pragma once

#include <set>

#include "app/globals.h"

namespace app::course {

std::string packFolder();                 // "sch001.mia_7B/"
bool hasPack(const std::string& folder);  // whether the folder has a pack that can be read

struct Topic {
  std::string dir, icon, name;
};

struct Item {
  int number = 0;    // in its topic, from 1 on
  std::string kind;  // "overview", "readbook", "createbook", "createplotbook" or "quiz"
  std::string name, icon, description;
  std::string type, dir;  // a book's type and folder; for a quiz, `dir` is the path of its file
  std::string path;       // of a quiz's package on the web server
  std::string gradesXml;  // name of its grading template; "": it isn't graded
  bool isSubmit = false;  // children hand it in
  bool isShowFrame = false, isShowPlotGenerator = false;
  std::optional<std::string> assetsToShow;

  bool isOverview() const { return kind == "overview"; }
};

// These three functions return nullopt if the pack can't be read.
std::optional<std::vector<Topic>> topics();
std::optional<std::vector<Item>> itemsOfTopic();    // the items of the open topic
std::optional<std::set<std::string>> activities();  // the folders of all books to make

// Returns the item of the open topic that the user has chosen. Its number is in the global variable `index`.
// Returns nullopt if there is no such item, or if it is an overview, which is only a text.
std::optional<Item> chosenItem();

// Returns the picture in this size, or a white rectangle if the pack doesn't have it.
Object packPicture(const Path& file, double width, double height);

// Returns the open class (`classCode`) if it is in the user's own list of classes. Returns nullopt for
// tutorials and individual accounts, which have no teacher.
std::optional<Json> findOpenClass();
inline bool isInClass() { return findOpenClass().has_value(); }

}  // namespace app::course
