// The data model of the open project: its pages and the details on its cover. The workspaces change it in
// place, and files.h saves it.
#pragma once

#include <set>

#include "app/effects/objectAnimation.h"

namespace app::creator {

// A frame of a page. A page has 1024 x 1024 units, in a single-panel book 512 x 512.
struct projectFrame {
  double frameX = 0, frameY = 0, frameWidth = 0, frameHeight = 0;
  bool operator==(const projectFrame&) const = default;
};

enum class Kind { none, picture, character, text };

// An element of a page: a picture, a character or a text. `kind` derives this from the fields that are set.
struct projectObject {
  std::string object;                           // picture: its path in the documents folder
  std::string jsonPath, assetsPath, animation;  // character
  std::string textstr, textSizeType = "text";   // text, with its drawn size and its colour
  double width = 0, height = 0;
  double r = 0, g = 0, b = 0;
  bool isText = false;

  double x = 0, y = 0, xScale = 1, yScale = 1, rotation = 0, alpha = 1;
  bool isLocked = false;
  int index = 0;  // position in the row's list, from 1
  // The frame that contains the element. After the child has changed the page's layout, these three fields
  // describe the old frame until the row is opened for editing.
  projectFrame frame;
  int frameNum = 1;   // position of the frame in its row: 1 left or only, 2 right
  int panelType = 1;  // number of frames in the row
  objectAnimation effect;

  // Returns `none` for the empty slot of a deleted element. The slot stays until `squeezeProject`, so that
  // the other elements keep their index.
  Kind kind() const {
    if (!object.empty()) return Kind::picture;
    if (!jsonPath.empty()) return Kind::character;
    return isText ? Kind::text : Kind::none;
  }
  bool isBorder() const { return object.starts_with("Common/Frames/"); }
};

// A kind of text. When the child touches its picture on the editor's shelf, such a text is added to the page.
struct TextKind {
  const char *textSizeType, *shelfPicture;
  double size, width = 0;  // font size, and the width at which it wraps; 0: one line
};
extern const std::vector<TextKind> textKinds;
const TextKind& textKindOf(std::string_view textSizeType);  // the first one if it is unknown

// A page is a list of rows from top to bottom. A row lists its elements in z-order from the bottom up, or its
// frames from left to right. `arr` and `frame` have the same pages and rows. Indices start at 0; numbers that
// are shown or stored start at 1.
template <class Part>
using Pages = std::vector<std::vector<std::vector<Part>>>;
inline Pages<projectObject> arr;
inline Pages<projectFrame> frame;

void squeezeProject(Pages<projectObject>& pages = arr);  // removes empty slots and renumbers the elements

// The details of a book, such as its title. They are saved in the file <projectName>.xml (files.h).
struct BookDetails {
  std::string ActualProjectName;  // the title
  std::string penName = "none";   // "none": not given, the user's own name is used
  std::string bookDescription, bookLanguage, bookCategory;
  std::string bookType;
  std::string grade = "NA", feedback = "NA";
  std::string creatorEndDate = "none";  // the deadline of its contest
  bool isBookPublished = false;         // submitted to the store's editors, or to a teacher
  bool forCompetition = false;

  // For reviews and grading: data of the book's author, and the editor's settings for the store.
  std::string authorFullName, bookPlatform = "NA", bookAppName = "NA";
  bool isFreeValue = true, isFeaturedValue = false;
};
// The categories of the store's books.
inline const std::vector<std::string> publishCategories{
    "AnimalTales", "FairyTales", "MoralTales", "HumorTales",       "MythologyTales",
    "FolkTales",   "Jokes",      "Quotes",     "Riddles",          "Math",
    "Science",     "Language",   "Sci-Fi",     "Action/Adventure", "Others"};

// The details of the open project. Its folder is `toplevelPath` + `projectName`. The screens take the type of
// the book from the variable `bookType` in globals.h, not from here.
inline BookDetails book;

// A whole project as a value, so that copies and other people's books can be saved, too.
struct Project {
  Pages<projectObject> arr;
  Pages<projectFrame> frame;
  BookDetails book;
  std::string plot;         // chosen in the story machine; if it is empty, the default `firstPlot` is saved
  Json categories, grades;  // the criteria for grading, and the stars for each
};
Project openProject();

// Returns the folders of packs ("Assets/Farm") that a book needs for its pictures and characters, and that
// are missing on this device.
std::set<std::string> missingPacks(const Pages<projectObject>& pages);

inline bool isItANewProject = true;  // just created: a comic's workspace first offers the page layouts

// The types of books that children make, one row each. editor/workspaces.h describes how their workspaces
// differ, and preview/forms.h how their previews differ.
struct BookType {
  const char *type, *label;                        // in files, and on the screen
  const char *workspace, *preview;                 // the screens that open it
  std::vector<std::vector<projectFrame>> newPage;  // its rows; the first frame's height identifies the type
  bool hasStoryIdeas = false;                      // the plot generator is available
};
const std::vector<BookType>& bookTypes();
// Return the row of a type, or of the type whose pages begin with a frame of this height. The last row is the
// default for unknown types and heights.
const BookType& bookTypeOf(std::string_view bookType);
const BookType& typeOfFrames(double height);

}  // namespace app::creator
