#include "app/controls/overlay.h"

#include <algorithm>
#include <cctype>

#include "app/look.h"
#include "app/progress.h"
#include "app/toast.h"

namespace app {
namespace {

std::vector<Group> openOverlays;

void collect(const Group& group, std::vector<Object>& parts) {
  for (auto& child : group.children()) {
    parts.push_back(child);
    collect(child, parts);
  }
}

// Tab moves the focus to the next field, Shift+Tab to the previous one.
bool moveFocus(const Group& group, bool back) {
  std::vector<Object> parts;
  collect(group, parts);
  if (back) std::ranges::reverse(parts);
  auto focused = std::ranges::find_if(parts, [](Field part) { return part.focused(); });
  if (focused != parts.end()) std::rotate(parts.begin(), focused + 1, parts.end());
  return std::ranges::any_of(parts, [](Field part) { return part.focus().focused(); });
}

}  // namespace

Object Overlay::open(const Path& panel, double shade) {
  remove();
  group_ = engine::group().floating();
  std::erase_if(openOverlays, [](auto& group) { return !group.exists(); });
  openOverlays.push_back(group_);
  closeAction_ = nullptr;
  isBackDown_ = false;
  keys_ = onKey([this](const Key& key) { return handleKey(key); });
  look::shade(shade).into(group_);
  return panel_ = picture(panel, centreX, centreY);
}

Object Overlay::openPoster(const Path& file) {
  const Object poster = open(file);
  if (poster.loaded()) {
    poster.scale(std::min({1., 980 / poster.width(), 640 / poster.height()}));
    closeButton("creator/close.png", 5, 5);
  } else {
    remove();
  }
  return poster;
}

// If the overlay has a close action, the back key runs it. The key is then consumed, so that the screen below
// doesn't ask whether to quit the app.
bool Overlay::handleKey(const Key& key) {
  if (!shown() || progressDialogShown()) return false;
  if (key.name == "tab") return key.down && moveFocus(group_, key.shift);
  const bool isBack = key.name == "back" || key.name == "escape";  // "escape" in the desktop build
  if (!closeAction_ || !isBack) return false;
  if (std::exchange(isBackDown_, key.down) && !key.down) {
    const auto close = closeAction_;  // copied, since the call may replace `closeAction_`
    close();
  }
  return true;
}

void Overlay::remove() {
  keys_.remove();
  group_.remove();
}

Object Overlay::picture(const Path& file, double x, double y) {
  return engine::picture(file).at(x, y).into(group_);
}

Object Overlay::button(const Path& file, double x, double y, std::function<void()> act) {
  return picture(file, x, y).onRelease(std::move(act), lift_);
}

Object Overlay::closeButton(const Path& file, double fromRight, double fromTop, std::function<void()> act) {
  Box panel = panel_.bounds();
  if (!act) act = [this] { remove(); };
  closeAction_ = act;
  return button(file, panel.right - fromRight, panel.top + fromTop, std::move(act));
}

Text Overlay::text(const std::string& words, double x, double y, TextStyle style) {
  return engine::text(words, std::move(style)).at(x, y).into(group_);
}

Field Overlay::field(double x, double y, FieldStyle style) {
  Field field = engine::field(std::move(style)).at(x, y).into(group_);
  field.onInput([field](Input input) {
    if (input == Input::submitted) endTyping();  // Return only hides the keyboard
  });
  return field;
}

DropDown Overlay::dropDown(const DropDownStyle& style, const std::string& first,
                           const std::vector<std::string>& rows, std::function<void(int row)> chosen) {
  DropDown list = app::dropDown(style, first, rows, std::move(chosen));
  list.into(group_);
  return list;
}

void closeOverlays() {
  for (auto& group : std::exchange(openOverlays, {})) group.remove();
}

FieldStyle fieldStyle(const std::string& placeholder, double width, std::size_t maxLength) {
  bool large = platform().name == "Android";
  return {.width = width,
          .height = large ? 60.0 : 40.0,
          .size = large ? 21.0 : 25.0,
          .placeholder = placeholder,
          .maxLength = maxLength};
}

bool validate(std::initializer_list<FieldCheck> checks, Ms time) {
  for (auto& check : checks) {
    if (check.passed) continue;
    toast->show(check.message, time);
    return false;
  }
  return true;
}

void explainAge() {
  alert(
      "Why do we need age of your child?",
      "Your child's age will help us to appropriately review the book that you have submitted for publishing "
      "(i.e. based on the age group of the author).",
      {"OK"});
}

std::string withoutPrefix(const std::string& username) {
  return username.starts_with("global.") ? username.substr(7) : username;
}

std::string trimmed(std::string_view text) {
  const auto first = std::min(text.find_first_not_of(' '), text.size());
  return std::string(text.substr(first, text.find_last_not_of(' ') + 1 - first));
}

std::string emailIn(std::string_view text) {
  auto alnum = [&](std::size_t i) {
    return i < text.size() && std::isalnum(static_cast<unsigned char>(text[i]));
  };
  auto part = [&](std::size_t i) {
    return alnum(i) || (i < text.size() && std::string_view(".%+-").find(text[i]) != std::string_view::npos);
  };
  // Returns the whole address around the "@" at this position, including characters that `part` rejects.
  auto around = [&](std::size_t at) {
    constexpr std::string_view ends = " \t\r\n@<>()[],;:\"";
    const auto before = text.find_last_of(ends, at - 1),
               behind = std::min(text.find_first_of(ends, at + 1), text.size());
    std::string address(text.substr(before + 1, behind - before - 1));
    while (!std::isalnum(static_cast<unsigned char>(address.back()))) address.pop_back();
    return address;
  };
  for (auto at = text.find('@', 1); at != text.npos; at = text.find('@', at + 1)) {
    if (!part(at - 1)) continue;
    for (auto i = at + 1; part(i); ++i)
      if (i > at + 1 && text[i] == '.' && alnum(i + 1) && alnum(i + 2)) return around(at);
  }
  return "";
}

}  // namespace app
