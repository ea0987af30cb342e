#include "app/creator/reviewer_creator/letters.h"

#include "app/parse/review.h"

namespace app::creator {

std::vector<std::string> bookApprovalMsgs() { return {congratulation(false), congratulation(true)}; }

std::vector<std::string> bookRejectedMsgs() {
  std::vector<std::string> letters{
      "Thank you for submitting your book. Unfortunately we cannot publish this version of book, as the book "
      "seems incomplete - empty panels. Please complete the book and re-submit the book again.",
      "Thank you for submitting your book. Unfortunately we cannot publish this version of book, as it is "
      "missing a story-line. Please add more plot, visuals, text and pages to better illustrate your story. "
      "Please complete the story and re-submit the book again.",
      "Thank you for submitting your book. Unfortunately we cannot publish this version of book, as the book "
      "seems incomplete. Please add more plot, visuals, text and pages to better illustrate your story. "
      "Please complete the story and re-submit the book again.",
      "Thank you for submitting your book. Unfortunately we cannot publish this version of book, as previous "
      "version of this book is already published and this version looks the same.",
      "Thank you for submitting your book. Unfortunately we cannot publish this version of book, as it is "
      "same as your other book that has been published. ",
      "Thank you for submitting your book. Unfortunately we cannot publish this version of book, as it is "
      "same as demo book. ",
      "Thank you for submitting your book. You have started a great book. You are very close to publishing "
      "your book. Please adjust text to same size and with narration boxes to make it visually appealing. "
      "Please re-submit the book after these changes.",
      "Thank you for submitting your book. You have started a great book. You are very close to publishing "
      "your book. The story seems to have abrupt ending - please add some plot to make it more interesting. "
      "Please re-submit the book after these changes.",
      "Thank you for submitting your book. You have started a great book. You are very close to publishing "
      "your book. The story seems to be too small - please add some plot to make it more interesting. Please "
      "re-submit the book after these changes.",
      "Thank you for submitting your book. You have started a great book. You are very close to publishing "
      "your book. The story seems to be too common - please add some innovative plot to make it more "
      "interesting. Please re-submit the book after these changes.",
      "Thank you for submitting your book. You have started a great book. You are very close to publishing "
      "your book, but story doesn't have sufficient text for the readers to understand the story. Please add "
      "text and speech bubbles using Abc asset pack to explain the story you are trying to illustrate. "
      "Please re-submit the book after these changes.",
      "Thank you for submitting your book. You have started a great book. You are very close to publishing "
      "your book. Please add more examples to better explain the topic. Please re-submit the book after "
      "these changes.",
      "Thank you for submitting your book. You have started a great book. You are very close to publishing "
      "your book. Please add more visuals (background, character) and text to make it visually appealing. "
      "Please re-submit the book after these changes.",
      "Thank you for submitting your book. You have started a good book. Unfortunately we cannot publish "
      "this version of book, as it is not child friendly - strong violence or inappropriate language. Please "
      "change the story and re-submit the book again.",
      "Thank you for submitting your book. You have started a good book. Unfortunately we cannot publish "
      "this version of book, as it is personal and is not meant for general readers. Please change the book "
      "- add a story and re-submit the book again. ",
      "We did not receive your book due to some technical error. Please resubmit the book. Very sorry for "
      "the inconvenience."};
  for (auto& letter : letters) letter = "Dear Author,/n" + letter + "/nRegards,/nJubra N Grow Team";
  return letters;
}

}  // namespace app::creator
