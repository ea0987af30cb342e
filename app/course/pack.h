// The pack of the open class or tutorial: its topics, and what children read, make and answer in each. It
// lies in the documents, one copy for each user, and the app never writes into its description.
#pragma once

#include <set>

#include "app/fields.h"

namespace app::course {

std::string packFolder();                 // "sch001.mia_7B/"
bool hasPack(const std::string& folder);  // that can be read

struct Topic {
  std::string dir, icon, name;
};

struct Item {
  int number = 0;    // in its topic, from 1 on
  std::string kind;  // "overview", "readbook", "createbook", "createplotbook" or "quiz"
  std::string name, icon, description;
  std::string type, dir;  // of the book; `dir` may also be a quiz's file
  std::string path;       // where a quiz is to be had
  std::string gradesXml;  // the template by which a teacher grades it; "": it isn't graded
  bool isSubmit = false;  // children hand it in
  bool isShowFrame = false, isShowPlotGenerator = false;
  std::optional<std::string> assetsToShow;

  bool isOverview() const { return kind == "overview"; }
};

// None: the pack can't be read.
std::optional<std::vector<Topic>> topics();
std::optional<std::vector<Item>> itemsOfTopic();  // of `topicName`

std::optional<std::set<std::string>> activities();  // the folders of all books to make

std::optional<Item> chosenItem();  // by `topicName` and `index`; none for an overview

// A white plate where the pack has come without this picture.
Object packPicture(const Path& file, double width, double height);

// The class of the user's school with this `classCode`, and with it a teacher. Tutorials and accounts at home
// have none.
std::optional<Json> openClass();
inline bool isInClass() { return openClass().has_value(); }

}  // namespace app::course
