// A question as its quiz tells it, what the child has answered, and what of that is right. A question's first
// child asks, the second holds the answers; what each type reads there stands with the type (types/).
#pragma once

#include "app/fields.h"

namespace app::Quiz {

struct Answer {
  bool attempted = false;  // once a question was answered, this stays
  // The chosen options, by number; or, for each thing that can be moved or chosen for, its slot, place or
  // entry, and 0 for none.
  std::vector<int> numbers{};
  std::vector<std::string> texts{};  // typed, for each row
};

struct Score {
  int right = 0, of = 1;
  bool isAll() const { return right == of && of > 0; }
};

struct Type;
struct Sheet;

// What a book's page does for one type of questions, and not for another.
struct PageRules {
  bool isAnsweredAtOnce = false;  // by a touch on an option or a tile; the others have a button to submit
  bool isRewarded = false;        // with a page effect
  bool hasTwoWrongSounds = false;
  bool placesGround = false;     // the book says where the question's background stands
  bool isOverRows = false;       // the question's text stands above its rows, and not where the book says
  double answersY = 205;         // there they begin, and a long text of the question ends
  double textBesideImage = 800;  // as wide as that is the question's text where it has a picture
};

struct Question {
  xmlNode element;
  bool isOnPage = false;  // of a book; else in the classroom. Both ask alike, with their own places and rules
  Answer answer{};

  const xmlNode& asked() const;
  const xmlNode& answers() const;
  const std::vector<xmlNode>& options() const { return answers().child; }

  const Type* type() const;  // null: there is no such type
  PageRules pageRules() const;
  bool isAnsweredAtOnce() const { return isOnPage && pageRules().isAnsweredAtOnce; }
  Score score() const;
  double marksAlloted() const;
  double marksObtained() const;  // may hold a fraction
};

struct Type {
  std::string_view name;     // in the quiz
  std::string_view logLine;  // printed whenever the classroom draws one
  void (*draw)(const Sheet&);
  Score (*score)(const Question&);
  double textY = 139;  // of the question's text in the classroom
  PageRules onPage{};
};

// An element's child, counted from 0; an empty one when it is missing.
const xmlNode& childOf(const xmlNode& element, std::size_t number);

double numberIn(const xmlNode& element, std::string_view name, double otherwise = 0);

// The number of an option or a slot, which count from 1. 0: it names none.
int ordinal(const std::string& text);

// What a child reads of marks that may hold a fraction: rounded up, but never more than there were.
double shownMarks(double obtained, double alloted);

}  // namespace app::Quiz
