// The pages of a pack's screens: tiles on the pack's own ground, the way back, and which page this is.
#pragma once

#include "app/course/pack.h"

namespace app::course {

// Where tiles stand and how large their parts are, in canvas units.
struct GridLook {
  const char* ground;                              // a picture of the pack
  std::array<std::pair<double, double>, 8> spots;  // from the middle of the screen
  double picture;
  double plateWidth, plateWidthBeside, plateDown;  // below the picture; beside: on pages that slide in later
  double titleWidth;
  bool isFramed;  // a frame around the picture
};
inline constexpr GridLook topicsLook{.ground = "contentlayout.png",
                                     .spots = {{{-425, -50},
                                                {-290, 140},
                                                {-240, -180},
                                                {-80, -10},
                                                {100, 30},
                                                {220, -190},
                                                {270, 110},
                                                {430, -80}}},
                                     .picture = 100,
                                     .plateWidth = 160,
                                     .plateWidthBeside = 160,
                                     .plateDown = 80,
                                     .titleWidth = 150,
                                     .isFramed = false};
inline constexpr GridLook itemsLook{.ground = "topiclayout.png",
                                    .spots = {{{-340, -120},
                                               {-120, -120},
                                               {100, -120},
                                               {320, -120},
                                               {-340, 130},
                                               {-120, 130},
                                               {100, 130},
                                               {320, 130}}},
                                    .picture = 120,
                                    .plateWidth = 210,
                                    .plateWidthBeside = 200,
                                    .plateDown = 95,
                                    .titleWidth = 190,
                                    .isFramed = true};

inline const std::string damaged = "The files of this course are missing or damaged.";

struct Tile {
  std::string icon, title;
  std::function<void()> open;
  bool clears = false;                 // a finger on it clears the page, on which "Loading" shows
  std::function<void()> openStatus{};  // from an icon in its corner; none: it has no such icon
};

// One grid is open at a time. `offset`: the first tile shown, counted from 1. Without tiles the pack can't be
// read: a class's is fetched again, and the user knows.
void openGrid(const GridLook& look, int& offset, std::optional<std::vector<Tile>> tiles, const char* back);
void closeGrid();

}  // namespace app::course
