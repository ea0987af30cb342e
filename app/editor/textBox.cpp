/*
 * Connects the toolbar's text field and the colour picker with the selected text. Typing goes from
 * the field through `applyTypedText` to the record and its picture; `showInTextBox` copies the
 * other way and clears `hasWritten`, so that the next input counts as the first.
 */
#include "app/editor/textBox.h"

#include "app/controls/colorPicker.h"
#include "app/creator/dialogs.h"
#include "app/creator/files.h"
#include "app/editor/clipboard.h"
#include "app/editor/tools.h"

namespace app::editor {
namespace {

// Applies the typed text to the selected element, whose upper left corner stays in place.
void applyTypedText() {
  auto* element = selectedRecord();
  if (!element || element->kind() != Kind::text) return;
  std::string typed = textBox.text();
  // Enter alone on an untouched new text isn't writing: the field is restored and `hasWritten`
  // stays false.
  if (!hasWritten && typed == std::string(firstWords) + "\n") return void(textBox.text(element->textstr));
  const bool isFirst = !std::exchange(hasWritten, true);
  // The first input replaces the initial words: "Text.H" becomes "H".
  if (isFirst && element->textstr == firstWords && typed.starts_with(firstWords))
    typed.erase(0, firstWords.size());
  if (typed.ends_with('\n')) typed.back() = ' ';
  if (typed != textBox.text()) textBox.text(typed);
  const Text shown = selectedView()->shown;
  const double width = shown.width(), height = shown.height();
  element->textstr = creator::removeExtraChar(typed);  // as the book will store it
  shown.text(element->textstr);
  // The position is the text's centre, so it moves by half of the growth. From a width of 100 to
  // 120 at scale 1, x grows by 10 and the left edge stays.
  element->x += (shown.width() - width) / 2 * element->xScale;
  element->y += (shown.height() - height) / 2;
  element->width = shown.width() * element->xScale;
  element->height = shown.height() * element->yScale;
  showChange();
  showSelectionBox();
}

}  // namespace

void buildTextBox(const Group& bar) {
  const bool hasLines = workspace->textHasLines, isDesktop = deviceName == "Win32";
  textBox = field({.width = 300,
                   .height = hasLines ? 130.0 : 80.0,
                   .size = !isDesktop ? 25.0
                           : hasLines ? 20
                                      : 22,
                   .multiLine = hasLines,
                   .bold = isDesktop && !hasLines});
  textBox.at(300, hasLines ? 90 : 88).into(bar);
  textBox.onInput([](Input phase) {
    if (phase == Input::editing) applyTypedText();
  });
}

void showInTextBox(const projectObject* text) {
  hasWritten = false;
  const std::string words = text ? text->textstr : "";
  // Writing the same text again would move the cursor to the end.
  if (textBox.text() != words) textBox.text(words);
  if (deviceName == "Win32" && workspace->hasKeys) text ? void(textBox.focus()) : endTyping();
}

void chooseTextColour() {
  endTyping();
  creator::isKeyBoardBlocked = true;
  const Text shown = selectedView()->shown;
  const auto show = workspace->hasAllColours ? creator::colorPicker::show : creator::colorPick::show;
  const auto& element = *selectedRecord();
  show(
      [=](Colour chosen) {
        creator::isKeyBoardBlocked = false;
        currentTextColor = chosen;
        // The picker answers later, when the text may have another slot or be gone. It is
        // therefore found by its picture, and a text that is gone only leaves its colour for new
        // texts.
        if (const int slot = slotOf(shown); slot != noElement) {
          auto& element = rowElements()[slot];
          element.r = chosen.r;
          element.g = chosen.g;
          element.b = chosen.b;
          shown.colour(chosen);
        }
        refreshToolState();
      },
      {element.r, element.g, element.b});
}

}  // namespace app::editor
