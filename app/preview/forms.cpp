#include "app/preview/forms.h"

namespace app::preview {
namespace {

constexpr Box onSquare{210, 29, 842, 661}, onWide{0, 165, canvasWidth, 678}, onPage{171, 8, 840, 678};

}  // namespace

const Form comic{.workspace = editor::comic,
                 .whole = {-70, -85, 1.12, onPage, {736, 647, 0.7}},
                 .frames = {{-240, -150, 2.1, onSquare, {472, 364, 0.35}},
                            {-865, -150, 2.1, onSquare, {767, 364, 0.35}},
                            {-240, -772, 2.1, onSquare, {472, 660, 0.35}},
                            {-865, -772, 2.1, onSquare, {767, 660, 0.35}},
                            {-363, 20, 1.706, onWide, {766, 364, 0.35}},
                            {-363, -486, 1.706, onWide, {766, 660, 0.35}}},
                 .savingPhoto = "Please wait saving the image to gallery ...",
                 .savedPhoto = "This image is saved in the gallery."};

const Form smallPanel{.workspace = editor::smallPanel, .whole = {-70, -85, 1.12, onPage, {736, 647, 0.7}}};

const Form singlePage{.workspace = editor::singlePage,
                      .whole = {-70, -85, 1.12, onPage, {736, 649, 0.7}},
                      .blocksButtons = false,
                      .photographsAll = false,
                      .homeButton = "creator/edit.png"};

}  // namespace app::preview
