// Shows the topics of a course, or the items of a topic, as tiles on one or more pages. The pictures come
// from the course's pack, which the app has downloaded.
#pragma once

#include "app/course/pack.h"

namespace app::course {

// The positions of tiles and the sizes of their parts, in canvas units.
struct GridLayout {
  const char* background;                          // a picture of the pack
  std::array<std::pair<double, double>, 8> spots;  // relative to the centre of the screen
  double picture;
  // The title plate is below the picture. `neighbourPlateWidth`: its width on the previous and the next page,
  // which are drawn in advance so that they can slide in.
  double plateWidth, neighbourPlateWidth, plateDown;
  double titleWidth;
  bool isFramed;  // a frame around the picture
};
inline constexpr GridLayout topicGrid{.background = "contentlayout.png",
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
                                      .neighbourPlateWidth = 160,
                                      .plateDown = 80,
                                      .titleWidth = 150,
                                      .isFramed = false};
inline constexpr GridLayout itemGrid{.background = "topiclayout.png",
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
                                     .neighbourPlateWidth = 200,
                                     .plateDown = 95,
                                     .titleWidth = 190,
                                     .isFramed = true};

inline const std::string damaged = "The files of this course are missing or damaged.";

struct Tile {
  std::string icon, title;
  std::function<void()> open;
  bool showsLoading = false;           // touching it hides all tiles and shows "Loading"
  std::function<void()> openStatus{};  // called by a touch on the icon in its corner; empty: no icon
};

// Opens a grid, and closes the previous one. `offset`: the first tile shown, counted from 1. `back`: the
// screen that the back button opens. `tiles`: nullopt if the pack can't be read. Then the pack is downloaded
// again if possible, and otherwise the user gets a message.
void openGrid(const GridLayout& layout, int& offset, std::optional<std::vector<Tile>> tiles,
              const char* back);
void closeGrid();

}  // namespace app::course
