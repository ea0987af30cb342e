// The open creator project: what stands on its pages, and what its cover says. The workspaces change it in
// place, the previews and the review read it, and its three files keep it (files.h).
#pragma once

#include <set>

#include "app/effects/objectAnimation.h"

namespace app::creator {

// A frame of a page of 1024 by 1024 units; in a single-panel book it counts in the panel's 512 by 512.
struct projectFrame {
  double frameX = 0, frameY = 0, frameWidth = 0, frameHeight = 0;
  bool operator==(const projectFrame&) const = default;
};

enum class Kind { none, picture, character, text };

// An element. Each kind has identity fields of its own.
struct projectObject {
  std::string object;                           // a picture's path among the documents
  std::string jsonPath, assetsPath, animation;  // a character's
  std::string textstr, textSizeType = "text";   // a text's, with its drawn size and its colour
  double width = 0, height = 0;
  double r = 0, g = 0, b = 0;
  bool isText = false;

  double x = 0, y = 0, xScale = 1, yScale = 1, rotation = 0, alpha = 1;
  bool isLocked = false;
  int index = 0;       // its place in the row's list, from 1 on
  projectFrame frame;  // the frame that it belongs to, as it was when it was added
  int frameNum = 1;    // of that frame in its row: 1 left or only, 2 right
  int panelType = 1;   // frames that the row had then
  objectAnimation effect;

  // A deleted element leaves an empty slot, so that the others keep their index until the project is
  // squeezed.
  Kind kind() const {
    if (!object.empty()) return Kind::picture;
    if (!jsonPath.empty()) return Kind::character;
    return isText ? Kind::text : Kind::none;
  }
  bool isBorder() const { return object.starts_with("Common/Frames/"); }
};

// The kinds of text, and the shelf's picture that stands for each.
struct TextKind {
  const char *textSizeType, *shelfPicture;
  double size, width = 0;  // it wraps there; 0: one line
};
extern const std::vector<TextKind> textKinds;
const TextKind& textKindOf(std::string_view textSizeType);  // the first one for what it doesn't know

// Pages hold rows, from the top; a row lists its elements from the bottom up, or its frames from the left.
// Both have the same pages and rows. Numbers that are shown or stored count from 1, these from 0.
template <class Part>
using Pages = std::vector<std::vector<std::vector<Part>>>;
inline Pages<projectObject> arr;
inline Pages<projectFrame> frame;

void squeezeProject(Pages<projectObject>& pages = arr);  // drops the empty slots, and numbers what is left

// What a book file says of its book.
struct BookDetails {
  std::string ActualProjectName;  // the title; "" when there is no book file
  std::string penName = "none";   // "none": nobody has given one, and the user's own name stands for it
  std::string bookDescription, bookLanguage, bookCategory;
  std::string bookType;
  std::string grade = "NA", feedback = "NA";
  std::string creatorEndDate = "none";  // a contest's deadline
  bool isBookPublished = false, forCompetition = false;

  // What a review keeps of somebody else's book, and what its editor says to the store.
  std::string authorFullName, bookPlatform = "NA", bookAppName = "NA";
  bool isFreeValue = true, isFeaturedValue = false;
};
// The store's shelves.
inline const std::vector<std::string> publishCategories{
    "AnimalTales", "FairyTales", "MoralTales", "HumorTales",       "MythologyTales",
    "FolkTales",   "Jokes",      "Quotes",     "Riddles",          "Math",
    "Science",     "Language",   "Sci-Fi",     "Action/Adventure", "Others"};

// Of the open project. Its folder is `toplevelPath` + `projectName`, and `bookType` (fields.h) the screens'
// own copy of its type.
inline BookDetails book;

// A whole project. The open one is one of several: copies and other people's books are written, too.
struct Project {
  Pages<projectObject> arr;
  Pages<projectFrame> frame;
  BookDetails book;
  std::string plot;         // "": the first
  Json categories, grades;  // by what it is graded, and the stars of each
};
Project openProject();

// The folders of packs ("Assets/Farm") that a book's pictures and characters come from, and that this device
// lacks.
std::set<std::string> missingPacks(const Pages<projectObject>& pages);

inline bool isItANewProject = true;  // made a moment ago: the workspace shows its layouts first

// The types of books that children make, a row for each. What their workspaces and previews do differently
// are rows of tables there (editor/workspaces.h, preview/forms.h).
struct BookType {
  const char *type, *label;                        // in the files, and for the child
  const char *workspace, *preview;                 // the screens that open it
  std::vector<std::vector<projectFrame>> newPage;  // its rows; the first frame's height tells the type
  bool hasStoryIdeas = false;                      // the plot generator offers them
};
const std::vector<BookType>& bookTypes();
const BookType& screensOf(std::string_view bookType);  // books of any other type open as the last row says
const BookType& typeOfFrames(double height);           // the last row, too, has pages of any other height

}  // namespace app::creator
