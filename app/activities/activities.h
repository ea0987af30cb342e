// The learning activities that the pages of books start by name. Each begins afresh above the page, and its
// `removeItems` takes it away again, whatever is going on.
#pragma once

#include "app/Reader/effect.h"

namespace app::activities {

using Reader::Effect;

// "Trace": write a letter or a number, or follow a shape, with a finger.
namespace sketchKitHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace sketchKitHandler

// "MemoryGame": find the pairs under covered tiles.
namespace MemoryGameHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace MemoryGameHandler

// "spellGamePlay": touch the letters that bounce about, and learn how a word is spelled.
namespace learnWordHandler {
void init(const Effect& effect);
void removeItems();
}  // namespace learnWordHandler

}  // namespace app::activities
