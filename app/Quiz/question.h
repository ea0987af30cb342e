// A question from a quiz file, the child's answer, and the score. In the file, each question is an XML
// element. The first element in it contains the question's text, the second one the possible answers. The
// attributes of both depend on the type of the question (types/). On a book's page, further elements can
// specify the effects that an answer starts.
#pragma once

#include "app/globals.h"

namespace app::Quiz {

struct Answer {
  bool attempted = false;  // stays true once the question has been answered
  // The numbers of the chosen options, from 1 on. For a type with movable items: the slot or place of each
  // item. For a type with drop-down lists: the number of the chosen entry in each list, or 0 for none.
  std::vector<int> numbers{};
  std::vector<std::string> texts{};  // the typed text of each row
};

struct Score {
  int right = 0, maximum = 1;  // the points, and how many are possible
  bool isPerfect() const { return right == maximum && maximum > 0; }
};

struct Type;
struct Sheet;

// How questions of one type look and behave on a page of a book.
struct PageRules {
  bool submitsOnTouch = false;         // touching an option submits it; otherwise there is a button
  bool isRewarded = false;             // the answer starts a page effect
  bool hasTwoWrongSounds = false;      // with three tiles, each of the two wrong ones can have its own sound
  bool hasBackgroundPosition = false;  // the book sets the position of the question's background
  bool hasTextAboveRows = false;       // the question's text is above the rows; the book can't place it
  // These two are used unless the book places the question's text.
  double answersY = 205;         // top of the answers; the question's text ends above it
  double textBesideImage = 800;  // width of the text if the question has a picture
};

struct Question {
  xmlNode element;
  bool isOnPage = false;  // true: on a page of a book; false: in the classroom's quiz
  Answer answer{};

  const xmlNode& prompt() const;
  const xmlNode& answers() const;
  const std::vector<xmlNode>& options() const { return answers().child; }

  const Type* type() const;  // null if it is unknown
  PageRules pageRules() const;
  bool submitsOnTouch() const { return isOnPage && pageRules().submitsOnTouch; }
  Score score() const;
  double marksAlloted() const;
  double marksObtained() const;  // may be a fraction
};

struct Type {
  std::string_view name;     // in the quiz file
  std::string_view logLine;  // logged when the classroom's quiz draws a question
  void (*draw)(const Sheet&);
  Score (*score)(const Question&);
  double textY = 139;  // the y at which the classroom's quiz centres the question's text
  PageRules onPage{};
};

// Returns the child with this index, which starts at 0, or an empty element if there is none.
const xmlNode& childOf(const xmlNode& element, std::size_t index);

double numberIn(const xmlNode& element, std::string_view name, double otherwise = 0);

// Parses the number of an option or a slot, from 1 to 99. Returns 0 if the text is anything else.
int ordinal(const std::string& text);

// Returns the marks that are displayed: rounded up, but never more than `alloted`.
double shownMarks(double obtained, double alloted);

}  // namespace app::Quiz
